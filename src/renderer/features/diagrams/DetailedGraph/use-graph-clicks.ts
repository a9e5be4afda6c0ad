/*
 * Splits the graph's behaviour into handlers that act on a click and functions that only return
 * the text of a tip. Both sides branch on the same review and explainer flags, but in separate
 * code, so a change to the order of cases on one side has to be weighed against the other.
 */
import { useTranslation } from 'react-i18next';
import { type AdjacencyPair, pairKey } from '../../../lib/entity-graph.ts';
import { linkOfPair } from '../../../review/decisions/actions.ts';
import { useReviewedLinks, useReviewFocus, useReviewSteps } from '../../../review/decisions/context.ts';
import { useMatchExplainerSelection } from '../MatchExplainer/context.ts';
import { toggleLinkedFilter, toggleRecordsFilter } from '../pointer/record-clicks.ts';
import { useMarkTips } from '../pointer/use-mark-tips.ts';

/** What clicks on records and links do, and what the tips say that they do. */
export function useGraphClicks(entityId: string, pairs: readonly AdjacencyPair[]) {
  const { t } = useTranslation();
  const explainer = useMatchExplainerSelection();
  const tips = useMarkTips();
  const { reviewing, linkStates } = useReviewedLinks();
  const { picking, linkedRecord } = useReviewFocus();
  const { pickRecord, toggleLinkedRecords, addLink } = useReviewSteps();
  const decides = reviewing && !explainer.enabled;
  const text = (key: string, options: object) => t(`exploration.charts.common.${key}`, { ...options });
  return {
    /** Only lines that stand for one link each are offered to the explainer and the review: both take two records. */
    takesSingleLinks: explainer.enabled || reviewing,
    onRecord(id: string) {
      // The order decides: picking wins over the explainer, the explainer over the review, and the
      // filter is what remains.
      if (picking) pickRecord(id);
      else if (explainer.enabled) explainer.selectNode(id);
      else if (decides) toggleLinkedRecords(id);
      else toggleLinkedFilter(entityId, id);
    },
    onLinks(recordIds: readonly string[]) {
      // The cast only satisfies the type checker. The first two ids are the ends of one link only
      // if the line stands for a single link, which takesSingleLinks is there to ensure; the
      // filter branch uses the whole list.
      const [a, b] = recordIds as [string, string];
      if (explainer.enabled) explainer.selectEdge(a, b);
      else if (decides) {
        const pair = pairs.find(({ key }) => key === pairKey(a, b));
        if (pair) addLink(linkOfPair(pair));
      } else toggleRecordsFilter(entityId, ...recordIds);
    },
    recordTip(id: string, isCut: boolean): string {
      if (picking) return t('review.draft.pickTitle', { id, slot: picking.toUpperCase() });
      // A cut record keeps this tip even in a review, though not while a record is being picked.
      if (isCut) return t('exploration.clusterHealth.nodeCutVertex', { id });
      if (decides) return text(linkedRecord === id ? 'reviewLinkedHideTitle' : 'reviewLinkedTitle', { id });
      return tips.linkedRecords(id);
    },
    linkTip(a: string, b: string): string {
      // False when not deciding and undefined for a link without a state both fall through, so a
      // recorded state shows only while deciding.
      const state = decides && linkStates.get(pairKey(a, b));
      if (state) return text('reviewOpenTitle', { a, b, state: text(`reviewState.${state}`, {}) });
      return decides ? text('reviewAddTitle', { a, b }) : tips.pair(a, b);
    },
  };
}
