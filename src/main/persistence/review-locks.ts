/*
 * Keeps a list of claimed cases for each connection, with at most one lock added per case. Both
 * changes start from the list without the case in question.
 */
import type { ReviewLockRecord } from '../../shared/ipc-contracts/preferences.ts';
import type { SettingsStore } from '../store.ts';
import { connectionLists } from './connection-lists.ts';

/** The cases that this installation has claimed with each connection. */
export const reviewLockSettings = (store: () => SettingsStore) => {
  const locks = connectionLists(store, 'reviewLocks');
  const without = (key: string, caseId: string) => locks.list(key).filter((lock) => lock.caseId !== caseId);
  return {
    listReviewLocks: locks.list,
    // A repeated claim replaces the earlier lock and moves to the end.
    addReviewLock: (key: string, lock: ReviewLockRecord) => locks.save(key, [...without(key, lock.caseId), lock]),
    removeReviewLock: (key: string, caseId: string) => locks.save(key, without(key, caseId)),
  };
};
