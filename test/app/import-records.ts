/*
 * Puts datasets into the program without going through its import screens. One function does the
 * whole round: it reserves the ids, submits the records to the engine, waits for assembly, then
 * saves and projects the batch. The other only creates a profile and saves a dataset, for tests
 * that need no entities. Calls to the bridge run inside the page, while the engine is addressed
 * from the test process.
 */
import type { Page } from 'playwright-core';
import { openBulkEngine } from '../../src/renderer/connection/bulk-engine.ts';
import { submitRecord, waitForAssemblyReady } from '../../src/renderer/connection/vandrel-graphql.ts';
import type { BatchHistoryEntry } from '../../src/shared/ipc-contracts/batches.ts';
import { mapWithPool } from '../../src/shared/pool.ts';
import type { RecordInput } from '../../src/shared/vandrel-adapters.ts';

/** Brings records into the active profile as an import does, without a file and its mapping. */
export async function importRecords(
  page: Page,
  fileName: string,
  records: readonly RecordInput[],
): Promise<BatchHistoryEntry> {
  const { profileId, endpointUrl } = await page.evaluate(async () => {
    const state = await window.vandrel!.runtime.status();
    // Only a ready engine has an address to submit to, so other states end the import here with
    // their name in the error.
    if (state.status !== 'ready') throw new Error(`The engine is ${state.status}`);
    return state;
  });
  const id = crypto.randomUUID();
  const recordIds = records.map((record) => record.id);
  // The ids are reserved before the engine receives the first record, under the same batch id that
  // the entry is saved with below.
  await page.evaluate(([profile, batch, ids]) => window.vandrel!.batches.reserve(profile, batch, ids), [
    profileId,
    id,
    recordIds,
  ] as const);
  const engine = openBulkEngine(endpointUrl);
  try {
    await mapWithPool(records, 16, (record) => submitRecord(engine, 'person', record));
    // Submitting alone doesn't mean that the entities are complete, so the batch is saved only
    // once assembly has caught up.
    await waitForAssemblyReady(engine);
  } finally {
    engine.close();
  }
  // The counts claim full success. That holds because a submission that throws leaves the function
  // before this point.
  const entry: BatchHistoryEntry = {
    id,
    profileId,
    useCaseId: 'person',
    fileName,
    fileExtension: '.csv',
    fileSize: 0,
    columnMapping: {},
    startedAt: Date.now(),
    completedAt: Date.now(),
    totalRecords: records.length,
    recordsAdded: records.length,
    recordsFailed: 0,
    duplicateGroups: 0,
    singletons: 0,
  };
  return page.evaluate(
    async ([saved, held]) => {
      const { batches } = window.vandrel!;
      // Saving comes first, since the projection names the batch only by its profile and id. The
      // spread turns the readonly list into the mutable array that the call expects.
      await batches.save({ entry: saved, sourceFilePath: saved.fileName, records: [...held] });
      await batches.project(saved.profileId, saved.id);
      return saved;
    },
    [entry, records] as const,
  );
}

/** A new profile with the dataset "people.csv", whose engine never gets to see the records. */
export const fillProfile = (
  page: Page,
  name: string,
  count: number,
  records: readonly RecordInput[] = [],
): Promise<BatchHistoryEntry> =>
  page.evaluate(
    async ([name, count, records]) => {
      const { profiles, batches } = window.vandrel!;
      const { id: profileId } = await profiles.upsert({ name, useCaseId: 'person' });
      // The count is taken as given and not compared with the records: a caller may claim 1000 and
      // pass none.
      const counts = { totalRecords: count, recordsAdded: count, recordsFailed: 0, duplicateGroups: 0, singletons: 0 };
      const file = { fileName: 'people.csv', fileExtension: '.csv', fileSize: 1, columnMapping: {} };
      // The batch id is fixed, so each profile can hold just one dataset made this way.
      const about = { id: 'b', profileId, useCaseId: 'person', startedAt: 1, completedAt: 2 } as const;
      const entry = { ...about, ...file, ...counts };
      await batches.save({ entry, sourceFilePath: file.fileName, records: [...records] });
      return entry;
    },
    [name, count, records] as const,
  );
