import { X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Select } from '../../../components/ui/Select.tsx';
import './SlotPicker.css';

/** A dataset as a circle's picker offers it. */
export interface SlotOption {
  id: string;
  name: string;
  /** What else there is to know of it. */
  note: string;
}

export interface SlotPickerProps {
  letter: string;
  value: string;
  /** Without those in the other circles. */
  options: readonly SlotOption[];
  onChange: (id: string) => void;
  /** Without it, the circle stays. */
  onRemove?: (() => void) | undefined;
}

/** Chooses the dataset of one circle. */
export function SlotPicker({ letter, value, options, onChange, onRemove }: SlotPickerProps) {
  const { t } = useTranslation();
  const chosen = options.find(({ id }) => id === value);
  return (
    <div className="vr-slot-picker">
      <span aria-hidden className="vr-slot-letter">
        {letter}
      </span>
      <Select value={value} aria-label={letter} title={chosen?.name} onChange={(event) => onChange(event.target.value)}>
        {options.map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </Select>
      {onRemove && (
        <button
          type="button"
          data-capture-hide
          title={t('exploration.charts.overlap.removeSlot', { letter })}
          aria-label={t('exploration.charts.overlap.removeSlotAria', { letter })}
          onClick={onRemove}
        >
          <X aria-hidden />
        </button>
      )}
      <small className="vr-cut" title={chosen?.note}>
        {chosen?.note}
      </small>
    </div>
  );
}
