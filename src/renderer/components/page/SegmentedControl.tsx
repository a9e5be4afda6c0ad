import { classNames } from '../../lib/class-names.ts';
import './SegmentedControl.css';

export type SegmentedOption<Value extends string> = {
  value: Value;
  label: string;
  disabled?: boolean;
  title?: string;
};

export type SegmentedControlProps<Value extends string> = {
  value: Value;
  options: SegmentedOption<Value>[];
  /** Told each click, also on the option chosen already. */
  onChange: (value: Value) => void;
  /** A caption above it. */
  label?: string;
  ariaLabel?: string;
  className?: string;
};

export function SegmentedControl<Value extends string>({
  value,
  options,
  onChange,
  label,
  ariaLabel = label,
  className,
}: SegmentedControlProps<Value>) {
  return (
    <div className={classNames('vr-segments', className)}>
      {label && <span className="vr-overline">{label}</span>}
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out as a row in all places */}
      <div role="group" aria-label={ariaLabel} className="vr-segments-group">
        {options.map((option) => (
          <button
            key={option.value}
            type="button"
            aria-pressed={option.value === value}
            disabled={option.disabled}
            title={option.title}
            onClick={() => onChange(option.value)}
          >
            {option.label}
          </button>
        ))}
      </div>
    </div>
  );
}
