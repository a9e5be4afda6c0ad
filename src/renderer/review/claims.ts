import type { ReviewLockRecord } from '../../shared/ipc-contracts/preferences.ts';
import { pause } from '../../shared/pause.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { track } from '../lib/track.ts';
import type { LinkVerdict, ReviewActor, ReviewEngine } from './engine.ts';
import { forgetLock, recordedLock, unrecordedClaims } from './lock-records.ts';
import { notifyReviewChanged } from './queue.ts';
import { isClaimLost, isEntityBusy } from './refusals.ts';
import { giveBackClaim } from './releases.ts';

const BUSY_CLAIM_RETRY_DELAYS_MS = [500, 1000, 2000, 4000];

/** The case's entities stayed locked for as long as the claim was tried. */
export class ReviewCaseBusyError extends Error {
  override readonly name = 'ReviewCaseBusyError';
  readonly caseId: string;
  constructor(caseId: string, options?: ErrorOptions) {
    super(
      `The entities of case ${caseId} are locked by another operation: an ingest, the decision just applied to a case of the same entity, or the claim of another reviewer. Try again in a moment, or take another case.`,
      options,
    );
    this.caseId = caseId;
  }
}

export interface ClaimResult {
  claimed: boolean;
  /** Nothing was left to decide: the case is gone from the queue, and nothing is locked. */
  stale: boolean;
  entityId: string;
  candidateEntityIds: string[];
  lock: string;
}

/**
 * Claims a case and locks its entities. Its links may have changed since it was listed: read it again among the claimed
 * ones before it is shown.
 */
export async function claimReviewCase(request: {
  engine: ReviewEngine;
  caseId: string;
  actor: ReviewActor;
  retryDelaysMs?: readonly number[];
  signal?: AbortSignal;
  /**
   * For jobs of many cases, which count themselves as a whole. On the local engine they leave no records of their locks:
   * to write one to the disk takes longer than to decide a case.
   */
  untracked?: boolean;
}): Promise<ClaimResult> {
  const { engine, caseId, untracked } = request;
  const isRecorded = !untracked || engine.kind === 'external';
  let staysClaimed = false;
  unrecordedClaims.add(caseId);
  try {
    const result = await claimAndRecord(request, isRecorded);
    staysClaimed = result.claimed;
    return result;
  } finally {
    if (isRecorded || !staysClaimed) unrecordedClaims.delete(caseId);
  }
}

async function claimAndRecord(
  request: Parameters<typeof claimReviewCase>[0],
  isRecorded: boolean,
): Promise<ClaimResult> {
  const { engine, caseId, actor, untracked } = request;
  const answer = await claimOnceFree(request);
  if (!answer) throw new Error('Claiming the case returned no answer.');
  const { entityID: entityId, candidateEntityIDs: candidateEntityIds, lock, stale } = answer;
  const result = { claimed: !stale, stale, entityId, candidateEntityIds: candidateEntityIds ?? [], lock };
  if (stale) return result;

  if (isRecorded) {
    const locked = { entityId, ...(candidateEntityIds?.length && { candidateEntityIds }) };
    await recordLock(engine, { caseId, ...locked, lock, actorId: actor.id });
  }
  if (!untracked) track('Review Case Claimed', { actor: actor.kind });
  notifyReviewChanged();
  return result;
}

async function recordLock(engine: ReviewEngine, record: ReviewLockRecord): Promise<void> {
  try {
    await vandrelBridge().review.addLock(engine.storageKey, record);
  } catch (error) {
    // Without the record nobody could free the lock any more, and imports would wait for it forever.
    await giveBackClaim({ ...record, engine, untracked: true }, '[review] could not release an unrecorded claim:');
    throw error;
  }
}

async function claimOnceFree({
  engine,
  caseId,
  actor,
  retryDelaysMs = BUSY_CLAIM_RETRY_DELAYS_MS,
  signal,
}: Parameters<typeof claimReviewCase>[0]) {
  for (let attempt = 0; ; attempt++) {
    try {
      return await engine.claimCase({ id: caseId, actor });
    } catch (error) {
      if (!isEntityBusy(error)) throw error;
      const delayMs = retryDelaysMs[attempt];
      if (delayMs !== undefined) await pause(delayMs, signal);
      if (delayMs === undefined || signal?.aborted) throw new ReviewCaseBusyError(caseId, { cause: error });
    }
  }
}

/**
 * Decides a case that the same actor has claimed here. Every link of it needs a verdict; other pairs of its entities may
 * have one.
 */
export async function resolveReviewCase(request: {
  engine: ReviewEngine;
  caseId: string;
  verdicts: readonly LinkVerdict[];
  actor: ReviewActor;
  reason: string;
  /** Of the claim, if the caller knows it still. */
  lock?: string;
  untracked?: boolean;
}): Promise<{ triggered: boolean }> {
  const { engine, caseId, verdicts, actor, reason, untracked } = request;
  const lock = request.lock ?? (await lockOf(actor, engine, caseId));
  const notClaimed = (cause?: unknown) =>
    new Error('This case is not claimed here. Claim it again before deciding it.', { cause });
  if (!lock) throw notClaimed();
  const answer = await engine.resolveCase({ id: caseId, verdicts, actor, reason, lock }).catch((error) => {
    throw isClaimLost(error) ? notClaimed(error) : error;
  });
  // Nobody has to wait for the disk: the case is closed.
  if (!unrecordedClaims.delete(caseId)) void forgetLock(engine, caseId);
  if (!untracked) {
    const kept = verdicts.filter(({ keep }) => keep).length;
    const rejected = verdicts.length - kept;
    track('Review Case Resolved', { links: verdicts.length, kept, rejected, actor: actor.kind });
  }
  notifyReviewChanged();
  return { triggered: answer?.triggered ?? false };
}

/** Null for a case that somebody else has claimed here. */
async function lockOf({ id }: ReviewActor, engine: ReviewEngine, caseId: string): Promise<string | null> {
  const record = await recordedLock(engine, caseId);
  return record && (record.actorId ?? id) === id ? record.lock : null;
}
