/*
 * Runs exports against profiles and batch files that are really stored, and checks the files, the
 * text and the progress that come out. `beforeAll` sets up three profiles, and `start` launches an
 * export into a folder of its own and hands back the pending result. The tests share state:
 * `events` collects the broadcasts of all runs, `runs` numbers the folders, and one test adds a
 * damaged profile. Their order therefore matters in places, above all for the first one, which
 * looks at the very first events.
 */
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { autoMap } from '../../../shared/auto-map.ts';
import type { DataExportProgress } from '../../../shared/data-export.ts';
import type { BatchHistoryEntry } from '../../../shared/ipc-contracts/batches.ts';
import { type DataExportOptions, dataExportRequestSchema } from '../../../shared/ipc-contracts/export.ts';
import type { Profile } from '../../../shared/ipc-contracts/profiles.ts';
import { getUseCaseConfig } from '../../../shared/use-cases.ts';
import { SliceReader } from '../../../shared/wire/value-slices.ts';
import { broadcastTo } from '../../broadcast.ts';
import { fileReader } from '../../file-reader/file-reader.ts';
import { persistence } from '../../persistence/index.ts';
import { writeReconciled, writeRecords } from '../../vandrel/datasets/batch-files.ts';
import { batchDir } from '../../vandrel/profile-dirs.ts';
import { StringSink } from './export-sinks.ts';
import { cancelDataExport, startDataExport } from './file-export.ts';
import { exportAllDatasetsCsv, planDataExport, runDataExport, subjectForProfileId } from './run-data-export.ts';

// What the threads log passes by the console, which tests keep to themselves.
const threadLog = vi.spyOn(process.stderr, 'write').mockReturnValue(true);
afterAll(() => threadLog.mockRestore());

/**
 * The test setup has to provide this variable, since `join` throws on undefined.
 */
const folder = join(process.env.VANDREL_USER_DATA!, 'exports');

/**
 * Stores a dataset the way an import leaves it: first the records, then the history entry that
 * points to them. `entry` comes last in the spread, so it can override any default, such as the
 * use case or the file name.
 */
async function importPeople(
  profileId: string,
  id: string,
  firstNames: string[],
  entry: Partial<BatchHistoryEntry> = {},
) {
  // Ids are the dataset id and the position, so 'a' with three names gives a0, a1 and a2.
  // `_entityId` and `normalized` are there to show what an export does with such fields: the first
  // may be replaced, the second must not come out.
  const records = firstNames.map((firstName, n) => ({
    id: `${id}${n}`,
    source: 'crm',
    firstName,
    address: { city: 'Bern, CH' },
    _entityId: 'own',
    normalized: { firstName: firstName.toLowerCase() },
  }));
  await writeRecords(profileId, id, records);
  persistence.saveBatch({
    id,
    profileId,
    useCaseId: 'person',
    fileName: `${id}.csv`,
    totalRecords: records.length,
    ...entry,
  } as BatchHistoryEntry);
}

beforeAll(async () => {
  persistence.saveProfiles(['small', 'large', 'empty'].map((id) => ({ id, name: id, useCaseId: 'person' }) as Profile));
  // Three records were imported but two are left, so with the one of 'b' the profile counts 3.
  await importPeople('small', 'a', ['Ada', 'Bob', 'Cy'], { currentRecords: 2 });
  // Without a file name the dataset goes by its id, which the CSV test expects as `b`.
  await importPeople('small', 'b', ['Ada'], { fileName: '' });
  // The profile is for persons, so this dataset must appear in no export and in no count.
  await importPeople('small', 'firms', ['Acme'], { useCaseId: 'company' });
  // Bob was removed from the engine, and the entities of the second dataset aren't known yet.
  await writeReconciled('small', 'a', [
    ['a0', 'E1'],
    ['a2', 'E1'],
  ]);
  // Large enough to fill two files of 10,000 and part of a third, and to run into a limit set one
  // below the total.
  await importPeople(
    'large',
    'many',
    Array.from({ length: 25_000 }, (_, n) => `Ada ${n}`),
  );
});

const events: DataExportProgress[] = [];
// Registers one receiver that keeps each payload instead of showing it. The list is never emptied,
// so later tests look at its end or match the run id.
broadcastTo(() => [{ send: (_event, payload) => events.push(payload as DataExportProgress) }]);

let runs = 0;
/**
 * The export is deliberately not awaited here, so that a test can cancel it or start another while
 * it runs. Each call gets a new folder and run id, which keeps the files of one test out of the
 * next.
 */
function start(profileId: string, options: Partial<DataExportOptions> = {}) {
  const targetDir = join(folder, String(++runs));
  const result = startDataExport({
    runId: `run ${runs}`,
    subject: subjectForProfileId(profileId),
    targetDir,
    baseName: 'people.txt',
    options: { format: 'jsonl', enrichEntityId: true, limit: null, recordsPerFile: null, ...options },
  });
  return { targetDir, runId: `run ${runs}`, result };
}

it('writes JSON Lines that hold the records as they came', async () => {
  const { targetDir, result } = start('small');
  const file = join(targetDir, 'people.txt');
  expect(await result).toEqual({ files: [file], recordsWritten: 3, truncated: false, skippedRecords: 0 });
  const content = readFileSync(file, 'utf8');
  expect(content.endsWith('}\n')).toBe(true);
  // Sorted, so that the test doesn't depend on the order in which records are read. `a0` and `a2`
  // get the entity from the reconciled file in place of their own value, while `b0` has no known
  // entity and keeps 'own'.
  expect(content.trim().split('\n').toSorted()).toEqual([
    '{"id":"a0","source":"crm","firstName":"Ada","address":{"city":"Bern, CH"},"_entityId":"E1"}',
    '{"id":"a2","source":"crm","firstName":"Cy","address":{"city":"Bern, CH"},"_entityId":"E1"}',
    '{"id":"b0","source":"crm","firstName":"Ada","address":{"city":"Bern, CH"},"_entityId":"own"}',
  ]);
  // Holds as long as no earlier test starts an export, because index 0 is the first broadcast of
  // the whole run.
  expect(events.at(0)).toMatchObject({ phase: 'preparing', recordsWritten: 0, totalRecords: null });
  expect(events.at(1)).toMatchObject({ phase: 'writing', recordsWritten: 1, totalRecords: 3, currentFile: file });
  expect(events.at(-1)).toMatchObject({ phase: 'done', recordsWritten: 3, totalRecords: 3, files: [file] });
});

it('writes JSON Lines that give the same records when they are imported again', async () => {
  const { targetDir, result } = start('small');
  const file = join(targetDir, 'people.jsonl');
  // The export was named .txt, and gets the usual ending of JSON Lines before the reader opens it.
  renameSync((await result).files[0]!, file);
  const { columns } = await fileReader.ask('profileFile', file);
  const { records } = await fileReader.ask('parseRecords', file, autoMap(columns, getUseCaseConfig('person')));
  const content = { source: 'crm', address: { city: 'Bern, CH' } };
  expect(records.map(({ firstName }) => firstName).toSorted()).toEqual(['Ada', 'Ada', 'Cy']);
  // With id and first name taken off, the rest must match exactly, so a leftover `_entityId` or
  // `normalized` would fail here.
  for (const { id: _, firstName: __, ...others } of records) expect(others).toEqual(content);
});

it('gives all datasets as one CSV text, with their entities', async () => {
  const reader = new SliceReader();
  for await (const slice of (await exportAllDatasetsCsv('small')).slices) await reader.add(slice);
  const [header, ...lines] = String(reader.value).split('\n');
  expect(header).toMatch(/^dataset,entity,entitySize,id,source,first_name,last_name,.*,city,/);
  // E1 has two records, hence the 2 in both of its rows. The record of `b` has empty cells for
  // entity and size, as its own `_entityId` doesn't count as a known entity.
  expect(lines.toSorted()).toEqual([
    expect.stringMatching(/^a\.csv,E1,2,a0,crm,Ada,,.*,"Bern, CH",/),
    expect.stringMatching(/^a\.csv,E1,2,a2,crm,Cy,/),
    expect.stringMatching(/^b,,,b0,crm,Ada,/),
  ]);
});

it('splits the records into files that each have the header', async () => {
  // The limit equals the number of records, so nothing is cut off and `truncated` has to stay
  // false.
  const { targetDir, result } = start('large', { format: 'csv', recordsPerFile: 10_000, limit: 25_000 });
  const { files, truncated } = await result;
  expect(files).toEqual([1, 2, 3].map((part) => join(targetDir, `people-part-00${part}.txt`)));
  expect(truncated).toBe(false);
  const parts = files.map((file) => readFileSync(file, 'utf8').trimEnd().split('\n'));
  // Each count includes the header: 10,000 + 1 twice, then the remaining 5,000 + 1.
  expect(parts.map((lines) => lines.length)).toEqual([10_001, 10_001, 5_001]);
  expect(new Set(parts.map(([header]) => header)).size).toBe(1);
});

// Even without a record a file has to appear: the bare header line for CSV, and an empty file for
// JSON Lines, which has no header.
it.each([
  ['csv', /^dataset,entity,id,[^\n]*\n$/],
  ['jsonl', /^$/],
] as const)('writes a file for a profile without datasets: %s', async (format, content) => {
  const { files } = await start('empty', { format }).result;
  expect(readFileSync(files[0]!, 'utf8')).toMatch(content);
});

it('stops at the limit, and says so when more would have come', async () => {
  expect(await start('large', { limit: 24_999 }).result).toMatchObject({ recordsWritten: 24_999, truncated: true });
});

it('keeps the finished files of a cancelled export, and lets no second one begin beside it', async () => {
  // Ten records a file would make 2,500 files, which leaves time to cancel in the middle.
  const { targetDir, runId, result } = start('large', { recordsPerFile: 10 });
  await expect(start('small').result).rejects.toThrow('Another export is already running.');
  // A foreign id must leave the run alone. If it stopped the export, the loop below could wait
  // forever for the second file.
  cancelDataExport('another run');
  const second = join(targetDir, 'people-part-002.txt');
  // Yields to the event loop on each turn; a plain loop would block the very work it is waiting
  // for.
  while (!existsSync(second)) await new Promise(setImmediate);
  cancelDataExport(runId);
  await expect(result).rejects.toMatchObject({ code: 'canceled', message: 'The export was canceled.' });
  const left = readdirSync(targetDir).map((name) => join(targetDir, name));
  expect(left).toContain(second);
  // The file that was being written when the export stopped must be gone, and the finished ones
  // must remain.
  expect(left.filter((file) => file.endsWith('.part'))).toEqual([]);
  expect(events.at(-1)).toMatchObject({ runId, phase: 'canceled', files: left, error: { code: 'canceled' } });
});

// `runDataExport` is called directly, past the check in `startDataExport`, so the refusal must
// come from further down. The second path is spelled differently but means the same folder, and
// once the first run ends the folder is free again.
it('writes no file in two exports at the same time', async () => {
  const options = { format: 'csv', enrichEntityId: true, limit: null, recordsPerFile: null } as const;
  const run = { signal: new AbortController().signal, onState: () => {}, onProgress: () => {} };
  const exportInto = (targetDir: string) =>
    runDataExport({ subject: subjectForProfileId('small'), targetDir, baseName: 'people.csv', options }, run);
  const first = exportInto(join(folder, 'shared'));
  await expect(exportInto(`${folder}/./shared/`)).rejects.toThrow('Another export is already running.');
  await first;
  expect(await exportInto(join(folder, 'shared'))).toMatchObject({ recordsWritten: 3 });
});

it('says why nothing was written', async () => {
  // The next `start` takes the number `runs + 1`, so its folder is already occupied by a file and
  // can't be created.
  writeFileSync(join(folder, String(runs + 1)), 'a file where the folder should be');
  await expect(start('small').result).rejects.toThrow('EEXIST');
  expect(events.at(-1)).toMatchObject({ phase: 'failed', error: { code: 'unknown' } });
  await expect(start('gone').result).rejects.toThrow('Profile gone not found.');

  const sink = new StringSink();
  // Each line counts its length plus one for the line end, so 50 of them make exactly 50 × 2^20
  // characters, which is still allowed. The empty line after them adds one more and goes over.
  for (let i = 0; i < 50; i++) await sink.writeLine('x'.repeat(2 ** 20 - 1));
  await expect(sink.writeLine('')).rejects.toThrow('This export is larger than 50 MB.');
});

it('exports what can be read, and counts what is lost or damaged', async () => {
  // The existing profiles are handed over again so that the new one joins them.
  persistence.saveProfiles([...persistence.listProfiles(), { id: 'hurt', name: 'Hurt', useCaseId: 'person' }]);
  for (const id of ['whole', 'lost', 'damaged']) await importPeople('hurt', id, ['Ada', 'Bob']);
  const fileOf = (id: string) => join(batchDir('hurt', id), 'records.json');
  rmSync(fileOf('lost'));
  truncateSync(fileOf('damaged'), 100);
  // The whole dataset gives 2 records. The deleted file and the one cut off after 100 bytes stand
  // for 2 each, so 4 are skipped and the export still succeeds.
  expect(await start('hurt').result).toMatchObject({ recordsWritten: 2, skippedRecords: 4 });
  await expect(exportAllDatasetsCsv('hurt')).rejects.toThrow('4 records are lost or damaged.');
});

it('plans an export', async () => {
  expect(await planDataExport(subjectForProfileId('small'))).toEqual({
    available: true,
    recordCount: 3,
    datasetCount: 2,
  });
  // Neither id was saved as a profile, yet planning answers with a reason instead of throwing.
  expect(await planDataExport(subjectForProfileId('abcdefgh'))).toEqual({ available: false, reason: 'not-connected' });
  expect(await planDataExport(subjectForProfileId('u0123456789ab'))).toEqual({ available: false, reason: 'unmanaged' });
});

// The request schema is tested by itself here, so no export starts. The backslash is refused on
// every platform, not just where it separates folders.
it.each(['../people.csv', '/people.csv', '..', 'a\\b'])(
  'refuses to write %s, which would leave the folder',
  (baseName) => {
    const options = { format: 'csv', enrichEntityId: false, limit: null, recordsPerFile: null };
    const request = { runId: 'r', subject: subjectForProfileId('small'), targetDir: folder, baseName, options };
    expect(dataExportRequestSchema.safeParse(request).success).toBe(false);
  },
);
