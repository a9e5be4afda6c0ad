/*
 * Draws a row of toggle buttons, one for the whole entity and then one for each part, and reports
 * a click through onChange. It keeps no state of its own: the button whose part equals value
 * appears pressed, so the caller has to pass the new value back.
 */
import { useTranslation } from 'react-i18next';
import { useCountText } from '../../../providers/use-count-text.ts';
import { PartBadge, partLabel } from '../../../review/split.tsx';
import './ReviewPartPicker.css';

/** Shows the whole entity, or one of the parts that it would fall into. */
export function ReviewPartPicker({
  parts,
  value,
  onChange,
}: {
  parts: readonly (readonly string[])[];
  /** The position of the part; null for the whole. */
  value: number | null;
  onChange: (part: number | null) => void;
}) {
  const { t } = useTranslation();
  const countText = useCountText();
  const text = (key: string) => t(`exploration.diagrams.parts.${key}`);
  // A part is known by its index, so 0 is the first part and must not be mixed up with null. Of
  // its members only the number is used, in the title.
  const choices = [
    { part: null, label: text('all'), title: text('allTitle') },
    ...parts.map(({ length: count }, part) => {
      const label = partLabel(part);
      return { part, label, title: countText('exploration.diagrams.parts.partTitle', count, { label }) };
    }),
  ];
  return (
    <fieldset className="vr-part-picker" aria-label={text('label')}>
      {choices.map(({ part, label, title }) => (
        <button
          key={label}
          type="button"
          title={title}
          aria-label={title}
          aria-pressed={part === value}
          onClick={() => onChange(part)}
        >
          <PartBadge label={label} on={part === value} />
        </button>
      ))}
    </fieldset>
  );
}
