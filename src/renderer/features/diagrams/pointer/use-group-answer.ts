import { useTranslation } from 'react-i18next';
import type { DiagramInput } from '../diagram-input.ts';
import { useAttributeNoun } from '../drawing/GroupingPicker.tsx';
import { toggleGroupFilter } from './record-filters.ts';
import type { MarkAnswer } from './use-pointer.ts';

/** How the mark of a group answers: a click filters the records table to its records. */
export function useGroupAnswer({ entity, config, grouping }: Pick<DiagramInput, 'entity' | 'config' | 'grouping'>) {
  const { t } = useTranslation();
  const attribute = useAttributeNoun(grouping);
  return ({ id, label }: { id: string; label: string }): MarkAnswer => ({
    tip: t('exploration.charts.common.groupTitle', { label, attribute }),
    click: () => toggleGroupFilter(entity, config, grouping.value, [id]),
  });
}
