import type { ReviewLockRecord } from '../../shared/ipc-contracts/preferences.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { track } from '../lib/track.ts';
import type { ReleaseInput, ReviewActor, ReviewEngine } from './engine.ts';
import { forgetLock, recordedLock, unrecordedClaims } from './lock-records.ts';
import { LOOKUP_PAGE_SIZE, listReviewCases, notifyReviewChanged } from './queue.ts';

// How claimed cases are handed back, also those that nobody works on any more: their entities would stay locked.

type Claim = Pick<ReviewLockRecord, 'caseId'> & Partial<ReviewLockRecord>;

function releaseInput({ caseId, entityId, candidateEntityIds, lock }: Claim): ReleaseInput {
  return {
    id: caseId,
    ...(entityId && { entityID: entityId }),
    ...(candidateEntityIds?.length && { candidateEntityIDs: candidateEntityIds }),
    ...(lock && { lock }),
  };
}

type Release = Claim & { engine: ReviewEngine; untracked?: boolean };

/** Hands a claim back. What was locked is needed only where the engine may not know the case any more. */
export async function releaseReviewCase(request: Release): Promise<{ released: boolean }> {
  const { engine, caseId, lock, untracked } = request;
  const isRecorded = !unrecordedClaims.delete(caseId);
  const answer = await engine.releaseCase(releaseInput(request));
  if (isRecorded) await forgetLock(engine, caseId, lock);
  if (!untracked) track('Review Case Released');
  notifyReviewChanged();
  return { released: answer?.released ?? false };
}

/** What nobody works on any more, while the engine hasn't taken it back: it was gone, say, or the disk full. */
const unreturnedClaims = new Set<Omit<Release, 'engine'> & { storageKey: string }>();

/** Hands back a claim that nobody works on any more: now or, after a failure that is only logged, later. */
export async function giveBackClaim({ engine, ...claim }: Release, failure: string): Promise<void> {
  try {
    await releaseReviewCase({ ...claim, engine });
  } catch (error) {
    console.error(failure, error);
    unreturnedClaims.add({ ...claim, storageKey: engine.storageKey });
  }
}

/** Tries again what the engine didn't take back. A case that was claimed anew since then has another lock. */
export async function returnClaims(engine: ReviewEngine): Promise<void> {
  for (const unreturned of [...unreturnedClaims]) {
    const { storageKey, ...claim } = unreturned;
    if (storageKey !== engine.storageKey) continue;
    unreturnedClaims.delete(unreturned);
    await giveBackClaim({ ...claim, engine }, '[review] could not release a claim yet:');
  }
}

/** Releases what an earlier run of the program left claimed. */
export async function releaseLeftLocks(engine: ReviewEngine, signal: AbortSignal): Promise<void> {
  for (const record of await vandrelBridge().review.listLocks(engine.storageKey)) {
    if (signal.aborted) return;
    // Meanwhile the user may have claimed the case again.
    if ((await recordedLock(engine, record.caseId))?.lock !== record.lock) continue;
    await giveBackClaim({ engine, ...record }, 'Failed to release a stale review lock:');
  }
}

/**
 * Releases what the engine holds in this name without a record: the program or the engine ended just as it was claimed, or
 * while many cases were decided.
 * An account may review the same instance from other computers; the local engine, only from here.
 */
export async function releaseUnrecordedClaims(
  engine: ReviewEngine,
  actor: ReviewActor,
  signal: AbortSignal,
): Promise<void> {
  if (engine.kind !== 'local') return;
  const { cases } = await listReviewCases(engine, { status: 'CLAIMED', limit: LOOKUP_PAGE_SIZE }).catch((error) => {
    if (signal.aborted) return { cases: [] }; // an engine that still loads refuses it when its profile is left
    throw error;
  });
  for (const { id, claimedBy } of cases) {
    const isOwn = claimedBy?.id === actor.id || claimedBy?.id.endsWith(`/${actor.id}`); // or an assistant's for this person
    if (!isOwn || unrecordedClaims.has(id) || (await recordedLock(engine, id))) continue;
    if (signal.aborted) return;
    await releaseReviewCase({ engine, caseId: id });
  }
}
