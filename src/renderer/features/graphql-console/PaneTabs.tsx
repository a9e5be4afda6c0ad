/*
 * Draws a row of tabs and holds no state: the caller passes the open value and gets the pressed
 * one back through onSelect. The Tab key stops at the open tab only, and the arrow keys lead to
 * the others.
 */
import type { LucideIcon } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import { Badge } from '../../components/ui/Badge.tsx';

export type PaneTab<Value extends string> = { value: Value; label: string; icon?: LucideIcon; badge?: number };

/** The tabs in the head of a pane. Also a press on the open one is told. */
export function PaneTabs<Value extends string>({
  tabs,
  value,
  onSelect,
}: {
  tabs: readonly PaneTab<Value>[];
  value: Value;
  onSelect: (value: Value) => void;
}) {
  const onKeyDown = ({ key, currentTarget }: KeyboardEvent<HTMLElement>) => {
    const step = { ArrowLeft: 'previousElementSibling', ArrowRight: 'nextElementSibling' } as const;
    if (key !== 'ArrowLeft' && key !== 'ArrowRight') return;
    // Relies on the tab buttons being direct siblings with nothing between them. At either end the
    // neighbour is null and nothing happens; the focus does not wrap around.
    const neighbour = currentTarget[step[key]] as HTMLElement | null;
    neighbour?.focus();
    // Goes through the neighbour's own onClick, so an arrow key selects just as a press does.
    neighbour?.click();
  };
  return (
    <div role="tablist" className="gql-tabs">
      {tabs.map(({ value: own, label, icon: Icon, badge }) => (
        <button
          key={own}
          type="button"
          role="tab"
          aria-selected={own === value}
          tabIndex={own === value ? 0 : -1}
          title={label}
          onClick={() => onSelect(own)}
          onKeyDown={onKeyDown}
        >
          {Icon && <Icon aria-hidden />}
          <span>{label}</span>
          {badge !== undefined && <Badge variant="secondary">{badge}</Badge>}
        </button>
      ))}
    </div>
  );
}
