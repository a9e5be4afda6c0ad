/*
 * Pairs the tip of a mark in the graph with what a click on it does, so that both are decided in
 * one place. For a record, picking comes first, then the review, then the shared answers; a single
 * link knows only the last two. Nothing is stored here: the answers are rebuilt on every render
 * from the review and explainer contexts, and a click goes back to the review's steps or toggles a
 * filter.
 */
import { useTranslation } from 'react-i18next';
import { type AdjacencyPair, pairKey } from '../../../lib/entity-graph.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useCountText } from '../../../providers/use-count-text.ts';
import { linkOfPair } from '../../../review/decisions/actions.ts';
import { useReviewedLinks, useReviewFocus, useReviewSteps } from '../../../review/decisions/context.ts';
import { useMatchExplainerSelection } from '../MatchExplainer/context.ts';
import { toggleRecordsFilter } from '../pointer/record-filters.ts';
import type { MarkAnswer } from '../pointer/use-pointer.ts';
import { useRecordAnswers } from '../pointer/use-record-answers.ts';

/** How records and links answer: as in other diagrams, but in a review a click is a step of it. */
export function useGraphAnswers(entityId: string, pairs: readonly AdjacencyPair[]) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const countText = useCountText();
  const { enabled: explains } = useMatchExplainerSelection();
  const answers = useRecordAnswers(entityId);
  const { reviewing, linkStates } = useReviewedLinks();
  const { picking, linkedRecord } = useReviewFocus();
  const { pickRecord, toggleLinkedRecords, addLink } = useReviewSteps();
  // The explainer outranks the review: with both on, single links answer as they do outside a
  // review, and so do records unless one is being picked.
  const decides = reviewing && !explains;
  const text = (key: string, options: object = {}) => t(`exploration.charts.common.${key}`, { ...options });
  return {
    /** Only lines that stand for one link each are offered to the explainer and the review: both take two records. */
    takesSingleLinks: explains || reviewing,
    record(id: string, isCut: boolean): MarkAnswer {
      if (picking) {
        const tip = t('review.draft.pickTitle', { id, slot: picking.toUpperCase() });
        return { tip, click: () => pickRecord(id) };
      }
      // Only this path passes isCut on; while picking or deciding it has no effect on the tip.
      if (!decides) return answers.linkedRecord(id, isCut);
      const tip = text(linkedRecord === id ? 'reviewLinkedHideTitle' : 'reviewLinkedTitle', { id });
      return { tip, click: () => toggleLinkedRecords(id) };
    },
    link(a: string, b: string): MarkAnswer {
      if (!decides) return answers.pair(a, b);
      const state = linkStates.get(pairKey(a, b));
      return {
        tip: state
          ? text('reviewOpenTitle', { a, b, state: text(`reviewState.${state}`) })
          : text('reviewAddTitle', { a, b }),
        click() {
          // The link to add is built from the whole pair, so the two ids are looked up by key
          // again. Without a matching pair the click does nothing.
          const pair = pairs.find(({ key }) => key === pairKey(a, b));
          if (pair) addLink(linkOfPair(pair));
        },
      };
    },
    // A line that bundles several links toggles the filter even in a review, as a review step
    // takes one link.
    links: (count: number, recordIds: readonly string[]): MarkAnswer => ({
      tip: countText('exploration.charts.detailedGraph.bundleTitle', count, {
        records: formatNumber(recordIds.length),
      }),
      click: () => toggleRecordsFilter(entityId, ...recordIds),
    }),
    clique: (count: number): MarkAnswer => ({ tip: countText('exploration.charts.detailedGraph.cliqueTitle', count) }),
  };
}
