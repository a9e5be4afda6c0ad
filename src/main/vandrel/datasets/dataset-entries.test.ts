/*
 * Simulates a program that is killed at different points of listWithRecords by throwing inside it,
 * then runs listCutOffDatasets as the next start would and checks what is listed. A throw leaves
 * the folder and the settings just as they were at that moment. Both tests share one profile and
 * one persistence, so the second has to clear the list first.
 */
import { existsSync } from 'node:fs';
import { expect, it, vi } from 'vitest';
import type { BatchHistoryEntry } from '../../../shared/ipc-contracts/batches.ts';
import { persistence } from '../../persistence/index.ts';
import { batchDir } from '../profile-dirs.ts';
import { readRecordIds, writeRecords } from './batch-files.ts';
import { listCutOffDatasets, listWithRecords } from './dataset-entries.ts';

const entryOf = (id: string): BatchHistoryEntry => ({
  id,
  profileId: 'p',
  useCaseId: 'person',
  fileName: 'people.csv',
  fileExtension: '.csv',
  fileSize: 7,
  columnMapping: {},
  startedAt: 1,
  completedAt: 2,
  totalRecords: 1,
  recordsAdded: 1,
  recordsFailed: 0,
  duplicateGroups: 0,
  singletons: 0,
});

it('lists a dataset whose program was killed before it could, and deletes one that got no records', async () => {
  persistence.saveProfiles([{ id: 'p', name: 'People', useCaseId: 'person' }]);
  const killed = () => {
    throw new Error('killed');
  };
  await expect(listWithRecords(entryOf('early'), killed)).rejects.toThrow('killed');
  // Fails once: the records of "late" are written but its entry isn't saved, and the later save by
  // listCutOffDatasets reaches the real method again.
  vi.spyOn(persistence, 'saveBatch').mockImplementationOnce(killed);
  await expect(listWithRecords(entryOf('late'), () => writeRecords('p', 'late', [{ id: 'r1' }]))).rejects.toThrow();

  await listCutOffDatasets();
  expect(persistence.listBatches('p')).toEqual([entryOf('late')]);
  expect(await readRecordIds('p', 'late')).toEqual(['r1']);
  expect(existsSync(batchDir('p', 'early'))).toBe(false);
});

it('tells an import that was killed in its middle from one that was killed as it was saved', async () => {
  persistence.saveProfiles([{ id: 'p', name: 'People', useCaseId: 'person' }]);
  persistence.clearBatches('p');
  const write = (id: string) => () => writeRecords('p', id, [{ id: 'r1' }]);
  // Both are now listed as running, and their entry files are gone again.
  for (const id of ['middle', 'end']) await listWithRecords({ ...entryOf(id), importState: 'running' }, write(id));
  vi.spyOn(persistence, 'saveBatch').mockImplementationOnce(() => {
    throw new Error('killed');
  });
  // The entry without importState gets no further than the folder of "end", while the settings
  // still say running. That file alone sets "end" apart from "middle", which cutOffImports then
  // marks.
  await expect(listWithRecords(entryOf('end'), write('end'))).rejects.toThrow();

  await listCutOffDatasets();
  expect(persistence.listBatches('p')).toEqual([entryOf('end'), { ...entryOf('middle'), importState: 'cut-off' }]);
});
