import { existsSync } from 'node:fs';
import { copyFile, rename, stat, truncate, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Record as StoredRecord } from '../../../shared/record-fields.ts';
import { log } from '../../logger.ts';
import { replaceAtomic, writeAtomic } from '../../write-atomic.ts';
import { jsonParts, jsonPieces, mapMembers } from '../json-parts.ts';
import { batchDir } from '../profile-dirs.ts';

// A dataset's folder: `records.json` holds its records as they came, `reconciled.json` the entities that they belong to.

const recordsPath = (profileId: string, batchId: string) => join(batchDir(profileId, batchId), 'records.json');
const reconciledPath = (profileId: string, batchId: string) => join(batchDir(profileId, batchId), 'reconciled.json');

/** False before the import that the dataset comes from sends anything, and when the file is lost. */
export function hasRecords(profileId: string, batchId: string): boolean {
  return existsSync(recordsPath(profileId, batchId));
}

/** For a damaged file: the dataset holds nothing from then on. */
export async function setRecordsAside(profileId: string, batchId: string): Promise<void> {
  const file = recordsPath(profileId, batchId);
  await rename(file, `${file}.damaged`);
}

async function* unlessMissing<T>(parts: AsyncIterable<T>): AsyncGenerator<T> {
  try {
    yield* parts;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
  }
}

/** A part at a time, in the order in which they were submitted; nothing when there is no file. */
export async function* storedRecords(profileId: string, batchId: string): AsyncGenerator<StoredRecord[]> {
  for await (const part of unlessMissing(jsonParts<StoredRecord[]>(recordsPath(profileId, batchId)))) {
    yield part.filter((record) => typeof record?.id === 'string');
  }
}

export async function readStoredRecords(profileId: string, batchId: string): Promise<StoredRecord[]> {
  const records: StoredRecord[] = [];
  for await (const part of storedRecords(profileId, batchId)) for (const record of part) records.push(record);
  return records;
}

export async function readRecordIds(profileId: string, batchId: string): Promise<string[]> {
  const ids: string[] = [];
  for await (const part of storedRecords(profileId, batchId)) for (const { id } of part) ids.push(id);
  return ids;
}

const asJson = (records: readonly object[]) => records.values().map((record) => JSON.stringify(record));

export function writeRecords(profileId: string, batchId: string, records: readonly object[]): Promise<void> {
  return writeNewRecords(profileId, batchId, jsonPieces('[', asJson(records), ']'));
}

/**
 * Records that are to be written once all of them are there. As objects, or as text, a hundred thousand of them would hold
 * up the process each time that it tidies its memory.
 */
export class GatheredRecords {
  readonly ids: string[] = [];
  readonly #parts: Buffer[] = [];

  add(records: readonly { id?: unknown }[]): void {
    if (records.length === 0) return;
    for (const { id } of records) if (typeof id === 'string') this.ids.push(id);
    const start = this.#parts.length === 0 ? '[' : ',';
    this.#parts.push(Buffer.from(start + JSON.stringify(records).slice(1, -1)));
  }

  write(profileId: string, batchId: string): Promise<void> {
    return writeNewRecords(profileId, batchId, this.#parts.length === 0 ? ['[]'] : [...this.#parts, ']']);
  }
}

async function writeNewRecords(profileId: string, batchId: string, json: Iterable<string | Buffer>): Promise<void> {
  // Nothing else holds them as they came: they have to survive a power cut, too.
  await replaceAtomic(recordsPath(profileId, batchId), (temporary) => writeFile(temporary, json, { flush: true }));
}

/** Adds to what `writeRecords` wrote, of which nothing is read: a day's file may be long and grow every few seconds. */
export async function appendRecords(profileId: string, batchId: string, records: readonly object[]): Promise<void> {
  const file = recordsPath(profileId, batchId);
  await replaceAtomic(file, async (temporary) => {
    await copyFile(file, temporary);
    await truncate(temporary, (await stat(temporary)).size - ']'.length);
    await writeFile(temporary, jsonPieces(',', asJson(records), ']'), { flag: 'a', flush: true });
  });
}

interface Reconciled {
  /** How often the dataset has been grouped. */
  generation: number;
  reconciledAt: number;
  recordToEntity: { [recordId: string]: string };
}

const reconciledParts = (profileId: string, batchId: string) =>
  unlessMissing(jsonParts<Partial<Reconciled> | null>(reconciledPath(profileId, batchId), { depth: 2 }));

/** The entity of each record; null as long as they have not been looked up, or when the file is damaged. */
export async function readReconciledMap(profileId: string, batchId: string): Promise<Map<string, string> | null> {
  const recordToEntity = new Map<string, string>();
  const isKnown = await eachReconciled(profileId, batchId, (recordId, entityId) => {
    recordToEntity.set(recordId, entityId);
  });
  return isKnown ? recordToEntity : null;
}

/** How many records of each entity the dataset holds: counted as they are read, which takes half as long as a map. */
export async function countReconciled(profileId: string, batchId: string): Promise<{ [entityId: string]: number }> {
  // Without the names that every object inherits: "__proto__" may be anybody's id.
  const counts: { [entityId: string]: number } = Object.create(null);
  const isKnown = await eachReconciled(profileId, batchId, (_, entityId) => {
    counts[entityId] = (counts[entityId] ?? 0) + 1;
  });
  return isKnown ? counts : {};
}

async function eachReconciled(
  profileId: string,
  batchId: string,
  take: (recordId: string, entityId: string) => void,
): Promise<boolean> {
  if (!existsSync(reconciledPath(profileId, batchId))) return false;
  try {
    for await (const part of reconciledParts(profileId, batchId)) {
      for (const [recordId, entityId] of Object.entries(part?.recordToEntity ?? {})) take(recordId, entityId);
    }
    return true;
  } catch (error) {
    // The next event of its records, or the next start of the engine, replaces it.
    log.warn(`[batches] the entities of dataset ${batchId} can't be read`, error);
    return false;
  }
}

async function readGeneration(profileId: string, batchId: string): Promise<number> {
  try {
    for await (const part of reconciledParts(profileId, batchId)) return part?.generation ?? 0;
  } catch {
    // About to be replaced whole: refusing to would leave the dataset without its records for good.
  }
  return 0;
}

export async function writeReconciled(
  profileId: string,
  batchId: string,
  recordToEntity: Iterable<readonly [recordId: string, entityId: string]>,
): Promise<void> {
  const generation = (await readGeneration(profileId, batchId)) + 1;
  const start = `{"generation":${generation},"reconciledAt":${Date.now()},"recordToEntity":{`;
  await writeAtomic(reconciledPath(profileId, batchId), jsonPieces(start, mapMembers(recordToEntity), '}}'));
}
