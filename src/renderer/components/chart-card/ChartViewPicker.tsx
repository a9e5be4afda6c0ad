import { Settings } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { track } from '../../lib/track.ts';
import type { DiagramViewItem } from '../menu/ChoiceMenu.tsx';
import { OptionPicker } from '../OptionPicker.tsx';

export type ChartViewPickerProps = {
  items: DiagramViewItem[];
  value: string;
  /** Told each pick, also of the view on screen. */
  onChange: (id: string) => void;
  headLabel?: string;
  title?: string;
  /** The place that the card is on, as usage events name it. */
  surface?: string;
};

export function ChartViewPicker({ items, value, onChange, headLabel, title, surface = '' }: ChartViewPickerProps) {
  const { t } = useTranslation();
  return (
    <OptionPicker
      items={items}
      value={value}
      onChange={(mode) => {
        if (mode !== value) track('Diagram Changed', { surface, mode });
        onChange(mode);
      }}
      headLabel={headLabel}
      icon={Settings}
      title={title ?? t('exploration.chartCard.changeChartView')}
      wrapperProps={{ 'data-capture-hide': '' }}
    />
  );
}
