/*
 * Runs the deletion, and the gathering of record ids before it, against a fake engine whose
 * scripted answers decide the path. The main process is a stubbed `window.vandrel`, whose mocks
 * show whether the dataset itself was removed. Where the code pauses, a test starts the call
 * without awaiting it, runs the fake timers, and only then awaits the result; awaiting first would
 * hang.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { BulkEngine } from '../connection/bulk-engine.ts';
import {
  BatchDeleteError,
  type DeletionProgress,
  deleteBatchRecords,
  loadBatchRecordIDs,
} from './delete-batch-records.ts';

/** Gives its answers one after the other, and then `true`: whether there was a record to remove. */
function engineWith(...answers: (boolean | Error)[]) {
  const removed: string[] = [];
  const ask = async (_query: string, variables: { input: { recordIDs: string[] } }) => {
    // `??` lets a scripted `false` through; only a script that is used up gives `true`.
    const triggered = answers.shift() ?? true;
    if (triggered instanceof Error) throw triggered;
    // Reached for `false` too, so this lists each id whose request didn't throw.
    removed.push(...variables.input.recordIDs);
    return { disassemble: { triggered } };
  };
  return { engine: { ask, close() {} } as unknown as BulkEngine, removed };
}

const remove = vi.fn(async () => {});
/**
 * "waiting" has an id but no record: the engine hasn't linked it yet.
 */
const loadDetail = async () => ({ recordIds: ['linked', 'waiting'], records: [{ id: 'linked' }] });
const list = vi.fn(async (): Promise<{ id: string; importState?: string }[]> => []);
/**
 * The empty id is skipped but keeps its place, so r2 is reported as index 2, not 1.
 */
const dataset = {
  profileId: 'p',
  batchId: 'b',
  meta: { user: 'Ida', reason: 'test' },
  recordIds: ['r1', '', 'r2', 'r3'],
};

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('window', { vandrel: { batches: { remove, loadDetail, list } } });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  remove.mockClear();
});

it('tries a refused record again after a while, and takes one that is gone for removed', async () => {
  const { engine, removed } = engineWith(false, new Error('busy'), new Error('busy'));
  const seen: DeletionProgress[] = [];
  const startedAt = Date.now();
  const done = deleteBatchRecords({ ...dataset, engine, onProgress: (progress) => seen.push(progress) });
  await vi.runAllTimersAsync();
  await done;
  // The pauses after the two refusals of r2, 500 + 1500 ms on the fake clock; the `false` for r1
  // costs none.
  expect(Date.now() - startedAt).toBe(2000);
  expect(removed).toEqual(['r1', 'r2', 'r3']);
  expect(seen.map(({ recordIndex, attempt }) => [recordIndex, attempt])).toEqual([
    [0, 1],
    [2, 1],
    [2, 2],
    [2, 3],
    [3, 1],
  ]);
  expect(remove).toHaveBeenCalledExactlyOnceWith('p', 'b');
});

it('keeps the dataset when a record stays, and goes on from there', async () => {
  const refusals = [1, 2, 3].map(() => new Error('vandrel.entity_busy: Eva reviews it'));
  const { engine, removed } = engineWith(true, ...refusals);
  // Caught before the timers run, or the rejection would come while nothing handles it.
  const failed = deleteBatchRecords({ ...dataset, engine }).catch((error) => error);
  await vi.runAllTimersAsync();
  const error: BatchDeleteError = await failed;
  expect(error).toBeInstanceOf(BatchDeleteError);
  expect(error).toMatchObject({ failedIndex: 2, message: 'Eva reviews it' });
  expect(remove).not.toHaveBeenCalled();

  // The script is used up, so r2 goes at its first attempt and no timer has to run.
  await deleteBatchRecords({ ...dataset, engine, startIndex: error.failedIndex });
  expect(removed).toEqual(['r1', 'r2', 'r3']);
  expect(remove).toHaveBeenCalledOnce();
});

/** Says one after the other how far it is, and then that it is ready. */
const engineAt = (...states: string[]) =>
  ({
    ask: async () => ({ metrics: { assemblyStatus: { state: states.shift() ?? 'READY' } } }),
    close() {},
  }) as unknown as BulkEngine;

it('removes records, too, that the engine has linked to nothing yet, once the copy that replaces them is resolved', async () => {
  const waits: string[] = [];
  const onWaiting = () => waits.push('waiting');
  // Only the first poll sees the copy running; the next gets the mock's default, an empty list.
  list.mockResolvedValueOnce([{ id: 'copy', importState: 'running' }, { id: 'b' }]);
  const engine = engineAt('IN_PROGRESS', 'IN_PROGRESS');
  const loaded = loadBatchRecordIDs(engine, 'p', { id: 'b', fileName: 'crm.csv' }, 'Ida', { onWaiting });
  loaded.then(() => waits.push('loaded'));
  await vi.runAllTimersAsync();
  expect((await loaded).recordIds).toEqual(['linked', 'waiting']);
  // One wait for the running copy and two for IN_PROGRESS; READY adds none.
  expect(waits).toEqual(['waiting', 'waiting', 'waiting', 'loaded']);
});

it('removes all records of an import that was cut off where a full disk lets nobody note which had arrived', async () => {
  const project = vi.fn().mockRejectedValue(new Error('The disk is full.'));
  vi.stubGlobal('window', { vandrel: { batches: { loadDetail, project, list } } });
  const loaded = loadBatchRecordIDs(engineAt(), 'p', { id: 'b', fileName: 'crm.csv', importState: 'cut-off' });
  await vi.runAllTimersAsync();
  expect((await loaded).recordIds).toEqual(['linked', 'waiting']);
  // The projection was tried first; its failure led to the full list.
  expect(project).toHaveBeenCalledOnce();
});
