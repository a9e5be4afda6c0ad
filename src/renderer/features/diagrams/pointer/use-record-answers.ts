import { useTranslation } from 'react-i18next';
import { useMatchExplainerSelection } from '../MatchExplainer/context.ts';
import { toggleLinkedFilter, toggleRecordsFilter } from './record-filters.ts';
import type { MarkAnswer } from './use-pointer.ts';

/** How marks of records answer: a click filters the records table, or chooses records while the match explainer is on. */
export function useRecordAnswers(entityId: string) {
  const { t } = useTranslation();
  const { enabled, selectNode, selectEdge } = useMatchExplainerSelection();
  const text = (key: string, ids: object) => t(`exploration.charts.common.${key}`, { ...ids });
  const explained = (id: string) => ({ tip: text('pickRecordTitle', { id }), click: () => selectNode(id) });
  return {
    record(id: string): MarkAnswer {
      if (enabled) return explained(id);
      return { tip: text('recordFilterTitle', { id }), click: () => toggleRecordsFilter(entityId, id) };
    },
    /** Filters to the records that it is linked to. `isCut`: it holds the entity together, which its tip tells instead. */
    linkedRecord(id: string, isCut: boolean): MarkAnswer {
      const answer = enabled
        ? explained(id)
        : { tip: text('linkedFilterTitle', { id }), click: () => toggleLinkedFilter(entityId, id) };
      return isCut ? { ...answer, tip: t('exploration.clusterHealth.nodeCutVertex', { id }) } : answer;
    },
    pair(a: string, b: string): MarkAnswer {
      if (enabled) return { tip: text('explainPairTitle', { a, b }), click: () => selectEdge(a, b) };
      return { tip: text('pairFilterTitle', { a, b }), click: () => toggleRecordsFilter(entityId, a, b) };
    },
  };
}
