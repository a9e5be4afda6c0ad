import { glob, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { type BatchHistoryEntry, batchHistoryEntrySchema } from '../../../shared/ipc-contracts/batches.ts';
import { appDataDir } from '../../app-data-dir.ts';
import { log } from '../../logger.ts';
import { persistence } from '../../persistence/index.ts';
import { writeAtomic } from '../../write-atomic.ts';
import { batchDir } from '../profile-dirs.ts';
import { hasRecords } from './batch-files.ts';

// The records of a dataset lie in its folder, its entry in the settings. While only one of them is there, the entry lies
// in the folder, too: a program that is killed in between would leave records that nobody can see or delete.

const FILE_NAME = 'entry.json';

/** Lists a dataset as soon as its records are written. */
export async function listWithRecords(
  entry: BatchHistoryEntry,
  writeRecords: () => Promise<void>,
): Promise<BatchHistoryEntry> {
  const file = join(batchDir(entry.profileId, entry.id), FILE_NAME);
  await writeAtomic(file, JSON.stringify(entry));
  await writeRecords();
  const saved = persistence.saveBatch(entry);
  // It is listed now, whatever becomes of the file: the next start removes it, too.
  await rm(file, { force: true }).catch(() => {});
  return saved;
}

/** Finishes what an earlier run of the program could not. To be called before anything else may save datasets. */
export async function listCutOffDatasets(): Promise<void> {
  await listFromFolders();
  persistence.cutOffImports(Infinity);
}

async function listFromFolders(): Promise<void> {
  const profileIds = new Set(persistence.listProfiles().map(({ id }) => id));
  for await (const path of glob(`profiles/*/batches/*/${FILE_NAME}`, { cwd: appDataDir })) {
    const file = join(appDataDir, path);
    try {
      const entry = batchHistoryEntrySchema.parse(JSON.parse(await readFile(file, 'utf8')));
      const { id, profileId } = entry;
      if (!profileIds.has(profileId)) continue;
      const listed = persistence.listBatches(profileId).find((other) => other.id === id);
      if (!listed && !hasRecords(profileId, id)) {
        await rm(batchDir(profileId, id), { recursive: true, force: true, maxRetries: 3 });
        continue;
      }
      // That its import had come to its end may stand here alone.
      if (!listed || listed.importState) persistence.saveBatch(entry);
      await rm(file, { force: true });
    } catch (error) {
      log.warn(`[batches] could not list the dataset of ${file}`, error);
    }
  }
}
