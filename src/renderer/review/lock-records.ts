import type { ReviewLockRecord } from '../../shared/ipc-contracts/preferences.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import type { ReviewEngine } from './engine.ts';

// The main process keeps the lock of each claimed case, so that the next run of the program can free what this one leaves.

/** The cases that are claimed here without a record, or not yet with one: nobody has left them behind. */
export const unrecordedClaims = new Set<string>();

export async function recordedLock(engine: ReviewEngine, caseId: string): Promise<ReviewLockRecord | undefined> {
  const records = await vandrelBridge().review.listLocks(engine.storageKey);
  return records.find((record) => record.caseId === caseId);
}

/** A claim made since then under another lock keeps its record. */
export async function forgetLock(engine: ReviewEngine, caseId: string, lock?: string): Promise<void> {
  try {
    if (lock && (await recordedLock(engine, caseId))?.lock !== lock) return;
    await vandrelBridge().review.removeLock(engine.storageKey, caseId);
  } catch (error) {
    // The engine has freed the case all the same, and refuses the old lock when it is released again.
    console.error('[review] could not forget a lock:', error);
  }
}
