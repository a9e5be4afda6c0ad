import { useTranslation } from 'react-i18next';
import { AttributePicker } from '../../../components/chart-card/AttributePicker.tsx';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import type { AttributeChoice } from '../diagram-input.ts';

export interface GroupingPickerProps {
  /** The diagram, as usage events name it. */
  surface: string;
  grouping: AttributeChoice;
  heading?: string;
  title?: string;
}

/** Chooses the field by which a diagram groups the records. */
export function GroupingPicker({ surface, grouping, heading, title }: GroupingPickerProps) {
  const { t } = useTranslation();
  return (
    <AttributePicker
      options={[...grouping.options]}
      value={grouping.value}
      onChange={grouping.onChange}
      surface={surface}
      attributeRole="group"
      heading={heading ?? t('exploration.charts.common.groupRecordsBy')}
      title={title ?? t('exploration.charts.common.groupRecordsByTitle')}
    />
  );
}

/** The chosen field as sentences name it. */
export function useAttributeNoun({ value, options }: AttributeChoice): string {
  const { locale } = useFormatters();
  const label = options.find(({ id }) => id === value)?.label;
  return label === undefined || locale !== 'en' ? (label ?? value) : label.toLowerCase();
}
