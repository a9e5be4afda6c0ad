import { useTranslation } from 'react-i18next';
import { useMatchExplainerSelection } from '../MatchExplainer/context.ts';

/** What a click on a mark does, which the match explainer changes while it is on. */
export function useMarkTips() {
  const { t } = useTranslation();
  const { enabled } = useMatchExplainerSelection();
  const text = (key: string, ids: object) => t(`exploration.charts.common.${key}`, { ...ids });
  return {
    record: (id: string) => text(enabled ? 'pickRecordTitle' : 'recordFilterTitle', { id }),
    linkedRecords: (id: string) => text(enabled ? 'pickRecordTitle' : 'linkedFilterTitle', { id }),
    pair: (a: string, b: string) => text(enabled ? 'explainPairTitle' : 'pairFilterTitle', { a, b }),
  };
}
