/*
 * The controls for comparing two rows: a button that turns comparing on and off, and a bar that
 * leads the user through picking. Neither keeps state; the bar derives its text, its slots and
 * whether it can run from the list of picked names.
 */
import { GitCompareArrows } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { CompareSlot } from '../CompareSlot.tsx';
import { Button } from '../ui/Button.tsx';
import './CompareControls.css';

export function CompareToggle({ on, hint, onToggle }: { on: boolean; hint: string; onToggle: () => void }) {
  const { t } = useTranslation();
  return (
    <Button size="sm" variant="outline" title={hint} aria-pressed={on} onClick={onToggle}>
      <GitCompareArrows aria-hidden />
      {t('ui.richTable.compare.toggle')}
    </Button>
  );
}

export interface CompareBarProps {
  /** The names of the ticked rows, in the order ticked. */
  picked: readonly string[];
  onCompare: () => void;
  onCancel: () => void;
}

export function CompareBar({ picked, onCompare, onCancel }: CompareBarProps) {
  const { t } = useTranslation();
  // The number of names is the index: none asks for two, one asks for one more, two is ready.
  const state = (['pickTwo', 'pickOne', 'ready'] as const)[picked.length] ?? 'ready';
  return (
    <div className="vr-compare-bar">
      <p role="status">{t(`ui.richTable.compare.${state}`)}</p>
      {picked.map((name, i) => {
        // Sides follow the order of ticking, so when the first is unticked, B becomes A. The side
        // is also the key, which allows two names at most.
        const side = i === 0 ? 'A' : 'B';
        return (
          <span key={side} className="vr-compare-pick" title={name}>
            <CompareSlot side={side} size="small" />
            <span className="vr-cut">{name}</span>
          </span>
        );
      })}
      <div>
        <Button size="sm" variant="outline" onClick={onCancel}>
          {t('ui.richTable.compare.cancel')}
        </Button>
        <Button size="sm" disabled={picked.length !== 2} onClick={onCompare}>
          <GitCompareArrows aria-hidden />
          {t('ui.richTable.compare.run')}
        </Button>
      </div>
    </div>
  );
}
