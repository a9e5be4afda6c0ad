/*
 * Lets the reviewer set the two thresholds for keeping and rejecting, each from a fixed list of
 * values. Both are shares shown as percentages, and a change reports only the threshold it
 * concerns.
 */
import { useTranslation } from 'react-i18next';
import { Field } from '../../../../components/ui/Field.tsx';
import { Panel } from '../../../../components/ui/Panel.tsx';
import { Select } from '../../../../components/ui/Select.tsx';
import { useFormatters } from '../../../../providers/LocaleProvider.tsx';
import type { AssessmentThresholds } from './assessment/decide-parts.ts';
import { KEEP_AT, REJECT_AT } from './settings.ts';
import './ThresholdsCard.css';

/** How clear the AI service has to be. */
export function ThresholdsCard({
  thresholds: { keepAt, rejectAt },
  onChange,
}: {
  /**
   * The caller may pass all its settings, since only these two values are read.
   */
  thresholds: AssessmentThresholds;
  onChange: (change: Partial<AssessmentThresholds>) => void;
}) {
  const { t } = useTranslation();
  const text = (key: string) => t(`review.auto.threshold.${key}`);
  return (
    <Panel padding="none">
      <section className="vr-thresholds">
        <div className="vr-card-title">
          <h2 className="vr-overline">{text('title')}</h2>
          <p>{text('description')}</p>
        </div>
        <ThresholdSelect
          label={text('keepLabel')}
          value={keepAt}
          options={KEEP_AT}
          onChange={(value) => onChange({ keepAt: value })}
        />
        <ThresholdSelect
          label={text('rejectLabel')}
          value={rejectAt}
          options={REJECT_AT}
          onChange={(value) => onChange({ rejectAt: value })}
        />
      </section>
    </Panel>
  );
}

/**
 * Works on plain numbers, so the same select serves both thresholds.
 */
function ThresholdSelect({
  label,
  value,
  options,
  onChange,
}: {
  label: string;
  /**
   * Should be one of the options, as the list has no entry for another value.
   */
  value: number;
  options: readonly number[];
  onChange: (value: number) => void;
}) {
  // An option's value comes back from the page as text, so Number turns it into a number again:
  // 0.9 is shown as 90 %, read as "0.9" and reported as 0.9.
  const { formatNumber } = useFormatters();
  return (
    <Field label={label}>
      <Select value={value} onChange={({ target }) => onChange(Number(target.value))}>
        {options.map((option) => (
          <option key={option} value={option}>
            {formatNumber(option, { style: 'percent' })}
          </option>
        ))}
      </Select>
    </Field>
  );
}
