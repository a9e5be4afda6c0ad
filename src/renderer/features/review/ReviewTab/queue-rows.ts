import type { ReviewCaseFacts } from '../../../review/case-facts.ts';
import type { ReviewCase } from '../../../review/engine.ts';

/** A case as the queue shows it; without its facts as long as its entity is read. */
export interface QueueRow extends Omit<ReviewCaseFacts, 'label' | 'linkCount'> {
  reviewCase: ReviewCase;
  ageMs: number;
  /** Someone has claimed it. */
  held: boolean;
  pending: boolean;
  name: string;
}

const UNKNOWN = {
  stale: false,
  size: 0,
  email: '',
  golden: null,
  model: null,
  tier: 'strong',
  impact: null,
} as const;

export function queueRow(reviewCase: ReviewCase, facts: ReviewCaseFacts | undefined, now: number): QueueRow {
  const { label, linkCount: _, ...known } = facts ?? { ...UNKNOWN, label: '', linkCount: 0 };
  return {
    ...known,
    reviewCase,
    ageMs: Math.max(now - Date.parse(reviewCase.createdAt), 0),
    held: reviewCase.status === 'CLAIMED',
    pending: !facts,
    name: label || reviewCase.entityID,
  };
}
