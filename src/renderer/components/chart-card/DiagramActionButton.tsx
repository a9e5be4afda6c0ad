import { ChevronDown, type LucideIcon } from 'lucide-react';
import type { ComponentProps, Ref } from 'react';
import './DiagramActionButton.css';

export type DiagramActionButtonProps = Omit<ComponentProps<'button'>, 'ref' | 'className' | 'children'> & {
  icon: LucideIcon;
  label: string;
  active?: boolean;
  /** Keeps the label open, which else shows under the pointer and in focus only. */
  expanded?: boolean;
  chevron?: boolean;
  triggerRef?: Ref<HTMLButtonElement>;
};

/** One of the square buttons in a diagram's corner. Its label opens over the drawing and moves no other button. */
export function DiagramActionButton({
  icon: Icon,
  label,
  active = false,
  expanded = false,
  chevron = false,
  triggerRef,
  ...props
}: DiagramActionButtonProps) {
  return (
    <button
      type="button"
      {...props}
      ref={triggerRef}
      className="vr-diagram-action"
      data-active={active || undefined}
      data-expanded={expanded || undefined}
    >
      <Icon aria-hidden />
      <span className="vr-diagram-action-label">
        <span>
          {label}
          {chevron && <ChevronDown aria-hidden />}
        </span>
      </span>
    </button>
  );
}
