import type { ReviewCaseFacts } from '../../../../../review/case-facts.ts';
import type { RecordLink } from '../../../../../review/impact.ts';
import type { AssessmentThresholds, PairCall, PairScore } from '../assessment/decide-parts.ts';

/** Two strategies decide alike for every link; "assess" asks an AI service about each case. */
export type AutoResolveStrategy = 'keep-all' | 'reject-all' | 'assess';

export interface AssessedLink extends RecordLink {
  /** Null when nothing was decided. */
  keep: boolean | null;
  basis: 'pair' | 'redundant' | 'strategy' | 'none';
  /** The letters of the parts that its records lie in, once the case was assessed. */
  parts?: readonly [string, string];
}

/** A part of an assessed case, as the note names it. */
export interface PartSummary {
  letter: string;
  records: number;
  /** A record to know it by. */
  example: string;
}

export interface ReportedPair extends Pick<PairScore, 'a' | 'b' | 'score' | 'confidence'> {
  call: PairCall;
}

/**
 * "left": for a person to decide. "stale" and "changed": the records moved on, or were locked. The others but "error" are
 * decisions.
 */
export type CaseOutcome = 'kept' | 'rejected' | 'mixed' | 'left' | 'stale' | 'changed' | 'error';

/** What was found out about a case on the way to its decision. */
export interface Assessment {
  links: readonly AssessedLink[];
  parts?: readonly PartSummary[];
  pairs?: readonly ReportedPair[];
  /** The AI service's, where it was asked. */
  model?: string;
  /** Its links are all within one part. */
  nothingComesApart?: boolean;
}

export interface AutoResolveResult extends Assessment {
  caseId: string;
  entityId: string;
  label: string;
  facts: ReviewCaseFacts;
  outcome: CaseOutcome;
  /** Why a case was left, as a code; of an error, its words. */
  detail?: string;
}

export interface AutoResolveCounts {
  /** Read from the queue, whether they match or not. */
  scanned: number;
  handled: number;
  kept: number;
  rejected: number;
  mixed: number;
  left: number;
  skipped: number;
  errors: number;
}

export type StopReason = 'unauthorized' | 'rate-limited' | 'errors';

export interface AutoResolveReport {
  results: readonly AutoResolveResult[];
  counts: AutoResolveCounts;
  outcome: 'complete' | 'canceled' | 'stopped';
  stopReason?: StopReason;
}

/** What the note of a decision tells. */
export type DecisionReasonInput = Assessment & Partial<AssessmentThresholds> & { strategy: AutoResolveStrategy };
