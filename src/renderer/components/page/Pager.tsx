/*
 * Draws a row for stepping through a sequence: a button on either side of the translated position,
 * or both after it when a leading action is given. The caller owns the position; a click only
 * calls back, and the new `current` arrives as a prop. The steps are switched off at the two ends.
 */
import { ChevronLeft, ChevronRight, type LucideIcon } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../../shared/format.ts';
import './Pager.css';

export type PagerProps = {
  /** Counted from 1; below 1 there is no position. */
  current: number;
  total: number;
  onPrevious: () => void;
  onNext: () => void;
  previousLabel: string;
  nextLabel: string;
  /** A leading button, such as the way back to the list. */
  action?: { label: string; icon?: LucideIcon; onClick: () => void; disabled?: boolean };
  /**
   * Switches off the steps and the action alike, while the position stays readable.
   */
  disabled?: boolean;
};

export function Pager({
  current,
  total,
  onPrevious,
  onNext,
  previousLabel,
  nextLabel,
  action,
  disabled = false,
}: PagerProps) {
  const { t } = useTranslation();
  const hasPosition = current >= 1;
  // With `current` 0 and an action the row still stands and holds that button alone.
  if (!hasPosition && !action) return null;

  const previous = (
    <StepButton
      key="previous"
      icon={ChevronLeft}
      label={previousLabel}
      disabled={disabled || current <= 1}
      onClick={onPrevious}
    />
  );
  // At 3 of 3 this one is off and the previous one on; at 1 of 1 both are off.
  const next = (
    <StepButton
      key="next"
      icon={ChevronRight}
      label={nextLabel}
      disabled={disabled || current >= total}
      onClick={onNext}
    />
  );
  // Keyed like the two steps, because the three are rendered as an array whose order depends on
  // `action`.
  const position = (
    <span key="position" className="vr-pager-position">
      {t('ui.pager.position', { current: formatNumber(current), total: formatNumber(total) })}
    </span>
  );
  return (
    <div className="vr-pager">
      {action && (
        <button type="button" disabled={disabled || action.disabled} onClick={action.onClick}>
          {action.icon && <action.icon aria-hidden />}
          {action.label}
        </button>
      )}
      {hasPosition && (action ? [position, previous, next] : [previous, position, next])}
    </div>
  );
}

function StepButton({
  icon: Icon,
  label,
  disabled,
  onClick,
}: {
  icon: LucideIcon;
  label: string;
  disabled: boolean;
  onClick: () => void;
}) {
  return (
    <button
      type="button"
      className="vr-pager-step"
      aria-label={label}
      title={label}
      disabled={disabled}
      onClick={onClick}
    >
      <Icon aria-hidden />
    </button>
  );
}
