/*
 * Checks how upsertDirectRecords sorts records into one dataset per local day and use case, and
 * that it refuses to add to a damaged file. The index knows which ids are filed already,
 * persistence lists the datasets, and the records themselves are read back from disk.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { persistence } from '../../persistence/index.ts';
import { EntityIndex } from '../entity-index.ts';
import { batchDir } from '../profile-dirs.ts';
import { readRecordIds } from './batch-files.ts';
import { localDay, upsertDirectRecords } from './direct-batches.ts';

const group = (ms: number, ...ids: string[]) => ({
  day: localDay(ms),
  ms,
  records: ids.map((id) => ({ id, source: 'agent' })),
});
/**
 * One minute apart but on two calendar days. Both are built in local time, as localDay reads them,
 * and month 8 is September.
 */
const [evening, midnight] = [new Date(2026, 8, 28, 23, 59).getTime(), new Date(2026, 8, 29).getTime()];

it('keeps one dataset for each day and use case, which grows', async () => {
  const index = new EntityIndex('days');
  const passes = [
    upsertDirectRecords('person', index, [group(evening, 'r1'), group(midnight, 'r2')]),
    upsertDirectRecords('person', index, [group(midnight + 1, 'r3', 'r2')]),
    upsertDirectRecords('person', index, [group(midnight, 'r2')]),
    upsertDirectRecords('company', index, [group(midnight, 'r4')]),
  ];
  // The calls overlap and still count as if made in turn: two new datasets, then one that grows by
  // r3 as r2 is known, then nothing new, then one for the other use case.
  expect((await Promise.all(passes)).map(({ length }) => length)).toEqual([2, 1, 0, 1]);
  const batches = persistence.listBatches('days');
  expect(batches.map((batch) => [batch.fileName, batch.useCaseId, batch.startedAt, batch.totalRecords])).toEqual([
    ['Direct submissions — 2026-09-29', 'company', midnight, 1],
    ['Direct submissions — 2026-09-29', 'person', midnight, 2],
    ['Direct submissions — 2026-09-28', 'person', evening, 1],
  ]);
  expect(await readRecordIds('days', batches[1]!.id)).toEqual(['r2', 'r3']);
  expect(persistence.getProfileStats('days').records).toBe(4);
});

it('adds nothing to a file that could not be read', async () => {
  const [id] = await upsertDirectRecords('person', new EntityIndex('broken'), [group(midnight, 'r1')]);
  const file = join(batchDir('broken', id!), 'records.json');
  writeFileSync(file, '[{"id":');
  // A fresh index has no ids registered for the dataset, though its file exists. That combination
  // makes upsertOne throw before it writes.
  const afterRestart = new EntityIndex('broken');
  await expect(upsertDirectRecords('person', afterRestart, [group(midnight, 'r2')])).rejects.toThrow("can't be read");
});
