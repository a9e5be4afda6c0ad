import type { ReviewDecision } from '../engine.ts';
import { bareRecordId } from '../impact.ts';

/** One decided link. */
export interface HistoryRow {
  key: string;
  decisionId: string;
  decidedAt: string;
  actorName: string;
  reason: string;
  /** Both empty for a decision that changed nothing. */
  a: string;
  b: string;
  keep: boolean | null;
}

/** In the order of the decisions: a further page comes at the end, and the rows on screen stay where they are. */
export function historyRows(decisions: readonly ReviewDecision[]): HistoryRow[] {
  return decisions.flatMap(({ id, decidedAt, reason, actor, verdicts }): HistoryRow[] => {
    const shared = { decisionId: id, decidedAt, actorName: actor.name || actor.id, reason: reason ?? '' };
    if (verdicts.length === 0) return [{ ...shared, key: `${id}|none`, a: '', b: '', keep: null }];
    return verdicts.map((verdict) => {
      const [a, b] = [bareRecordId(verdict.a), bareRecordId(verdict.b)];
      return { ...shared, key: [id, a, b].join('|'), a, b, keep: verdict.keep };
    });
  });
}
