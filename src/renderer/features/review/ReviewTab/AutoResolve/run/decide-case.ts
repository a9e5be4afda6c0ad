/*
 * Applies verdicts that were found without a claim. Once the claim is held, the case and its
 * entity are read again and compared with the earlier reading by signatures, and only a match
 * leads to the resolution. In the other cases the outcome says why nothing was decided, so that
 * the run can count it and go on.
 */
import { engineErrorMessage } from '../../../../../lib/ipc-error-message.ts';
import { loadReviewEntity, type ReviewEntity } from '../../../../../review/case-entities.ts';
import {
  type ClaimResult,
  claimReviewCase,
  ReviewCaseBusyError,
  resolveReviewCase,
} from '../../../../../review/claims.ts';
import type { LinkVerdict, ReviewActor, ReviewCase, ReviewEngine } from '../../../../../review/engine.ts';
import { entitySignature } from '../../../../../review/evidence.ts';
import { findReviewCase } from '../../../../../review/queue.ts';
import { refusedJoin } from '../../../../../review/refusals.ts';
import { giveBackClaim } from '../../../../../review/releases.ts';
import type { CaseOutcome } from './report.ts';

/**
 * Claims the case and decides it, unless it is another one by now: the verdicts were found on what was read before, when
 * imports could still change it. Null when that was aborted. Whatever happens, the claim ends here.
 */
export async function decideCase({
  engine,
  reviewCase,
  entity,
  verdicts,
  actor,
  reason,
  signal,
}: {
  engine: ReviewEngine;
  reviewCase: ReviewCase;
  entity: ReviewEntity;
  verdicts: readonly LinkVerdict[];
  actor: ReviewActor;
  reason: string;
  signal: AbortSignal;
}): Promise<{ outcome: CaseOutcome; detail?: string } | null> {
  const caseId = reviewCase.id;
  // Declared outside the `try` so that the `catch` can tell whether a claim was obtained and has
  // to be given back.
  let claim: ClaimResult | undefined;
  const giveBack = () =>
    giveBackClaim({ ...claim, engine, caseId, untracked: true }, `[review] could not release case ${caseId}`);
  try {
    claim = await claimReviewCase({ engine, caseId, actor, signal, untracked: true });
    if (claim.stale) return { outcome: 'stale' };
    // The signal is checked before the reads to spare them, and again after them because an abort
    // may arrive meanwhile. Once the resolution has begun, the signal is not consulted here any
    // more.
    if (!signal.aborted && (await isUnchanged(engine, reviewCase, entity)) && !signal.aborted) {
      await resolveReviewCase({ engine, caseId, verdicts, actor, reason, lock: claim.lock, untracked: true });
      return { outcome: outcomeOf(verdicts) };
    }
    await giveBack();
    return signal.aborted ? null : { outcome: 'changed' };
  } catch (error) {
    // A busy case is no failure: reported as "changed", it counts as skipped and not towards the
    // errors in a row.
    if (error instanceof ReviewCaseBusyError) return signal.aborted ? null : { outcome: 'changed' };
    if (claim) await giveBack();
    if (refusedJoin(error)) return { outcome: 'left', detail: 'excluded' };
    return { outcome: 'error', detail: engineErrorMessage(error) };
  }
}

/**
 * Verdicts of true and false give "mixed", two of false "rejected". An empty list gives "kept",
 * since `every` holds for it.
 */
function outcomeOf(verdicts: readonly LinkVerdict[]): CaseOutcome {
  if (verdicts.every(({ keep }) => keep)) return 'kept';
  return verdicts.some(({ keep }) => keep) ? 'mixed' : 'rejected';
}

/** Asked under the claim, which keeps things as they are from then on. */
async function isUnchanged(engine: ReviewEngine, reviewCase: ReviewCase, entity: ReviewEntity): Promise<boolean> {
  const [caseNow, entityNow] = await Promise.all([
    findReviewCase(engine, reviewCase.id, ['CLAIMED']),
    loadReviewEntity(engine, reviewCase),
  ]);
  if (!caseNow || !entityNow || linksSignature(caseNow) !== linksSignature(reviewCase)) return false;
  return entitySignature(entityNow) === entitySignature(entity) && valuesOf(entityNow) === valuesOf(entity);
}

/**
 * Sorted, so the order of candidates and links doesn't matter. A link from r1 to r2 becomes "r1 r2
 * false"; if its candidate is deferred later, the line ends in "true" and the case counts as
 * changed.
 */
function linksSignature({ candidates }: ReviewCase): string {
  const links = candidates.flatMap(({ deferred = false, links }) =>
    links.map(({ a, b }) => [a, b, deferred].join(' ')),
  );
  return links.sort().join('\n');
}

/** A corrected record may keep its id and its links. */
function valuesOf({ records }: ReviewEntity): string {
  return records
    .map((record) => JSON.stringify(record))
    .sort()
    .join('\n');
}
