import { readdir, readFile, rename, rm } from 'node:fs/promises';
import { dirname, extname, join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { z } from 'zod';
import { columnMappingSchema, countSchema } from '../../../shared/ipc-contracts/common.ts';
import { screeningRowFilterSchema } from '../../../shared/ipc-contracts/screening.ts';
import { type ScreeningList, type ScreeningListVersion, withColumnNames } from '../../../shared/screening-list.ts';
import { fileReader } from '../../file-reader/file-reader.ts';
import { log } from '../../logger.ts';
import { keyedQueue } from '../../serial-queue.ts';
import { defaultDataDir, externalInstanceDir } from '../../vandrel/profile-dirs.ts';
import { temporaryPath, writeAtomic } from '../../write-atomic.ts';
import { getActiveConnection } from '../connection.ts';

export class ScreeningListError extends Error {
  override readonly name = 'ScreeningListError';
  readonly code:
    | 'no-profile'
    | 'not-found'
    | 'no-version'
    | 'key-column-missing'
    | 'columns-missing'
    | 'columns-changed'
    | 'key-column-fixed';

  constructor(code: ScreeningListError['code'], message: string, options?: ErrorOptions) {
    super(message, options);
    this.code = code;
  }
}

/** Where the lists of what is connected lie. A long job asks once: what is connected may change meanwhile. */
export function screeningFolder(): string {
  const connection = getActiveConnection();
  if (connection.kind === 'local') return join(defaultDataDir(connection.profile.id), 'screening');
  if (connection.kind === 'external' && connection.instance) {
    return join(externalInstanceDir(connection.instance.instanceId), 'screening');
  }
  throw new ScreeningListError('no-profile', 'Activate a profile to use its screening lists.');
}

export const isListId = (id: string) => /^[0-9a-f-]{36}$/.test(id);

export function listFolder(listId: string): string {
  const folder = screeningFolder();
  if (!isListId(listId)) throw unknownList(listId);
  return join(folder, listId);
}

const unknownList = (listId: string, cause?: unknown) =>
  new ScreeningListError('not-found', `No screening list "${listId}".`, { cause });

export const versionPath = (
  folder: string,
  { versionId, fileName }: Pick<ScreeningListVersion, 'versionId' | 'fileName'>,
) => join(folder, 'versions', versionId + extname(fileName));

const time = z.iso.datetime();
const countNames = [
  'rows',
  'matched',
  'noHit',
  'skipped',
  'error',
  'notRun',
  'filtered',
  'hits',
  'uniqueEntities',
] as const;

/** One damaged list must not keep all the others from being shown. */
const storedListSchema: z.ZodType<ScreeningList> = z.looseObject({
  id: z.string(),
  name: z.string(),
  createdAt: time,
  updatedAt: time,
  keyColumn: z.string().nullable(),
  columnMapping: columnMappingSchema,
  searchRules: z.string(),
  rowFilter: screeningRowFilterSchema.nullable(),
  versions: z.array(
    z.looseObject({
      versionId: z.string(),
      fileName: z.string(),
      sha256: z.string(),
      sizeBytes: countSchema,
      importedAt: time,
      rows: countSchema,
      columns: z.array(z.string()),
    }),
  ),
  runs: z.array(
    z.looseObject({
      runId: z.string(),
      versionId: z.string(),
      startedAt: time,
      finishedAt: time,
      outcome: z.enum(['complete', 'canceled', 'failed']),
      counts: z.record(z.enum(countNames), countSchema),
      configSha256: z.string().nullable(),
    }),
  ),
  permanent: z.boolean().exactOptional(),
});

export async function readList(folder: string): Promise<ScreeningList> {
  try {
    return storedListSchema.parse(JSON.parse(await readFile(join(folder, 'list.json'), 'utf8')));
  } catch (error) {
    throw unknownList(folder.slice(dirname(folder).length + 1), error);
  }
}

export const writeList = (folder: string, list: ScreeningList) =>
  writeAtomic(join(folder, 'list.json'), JSON.stringify(list), { flush: true });

/** Each list is changed by one at a time, and always as it is on disk. */
export const inTurn = keyedQueue();

export function changeList(
  folder: string,
  change: (list: ScreeningList) => ScreeningList | Promise<ScreeningList>,
): Promise<ScreeningList> {
  return inTurn(folder, async () => {
    const changed = await change(await readList(folder));
    await writeList(folder, changed);
    return changed;
  });
}

/**
 * Earlier versions took the title above a table, or the first person of one without a heading, for the names of its
 * columns. Their lists could not be searched any more.
 */
export async function renewColumnNames(folder: string): Promise<void> {
  const { versions } = await readList(folder);
  const version = versions.at(-1);
  if (!version) return;
  // Whoever needs the file tells what is wrong with it.
  const header = await fileReader.ask('readFileHeader', versionPath(folder, version)).catch(() => null);
  if (!header || isDeepStrictEqual(header.columns, version.columns)) return;
  await changeList(folder, (list) =>
    list.versions.at(-1)?.versionId === version.versionId ? withColumnNames(list, header.columns) : list,
  );
}

/** A folder that is only half deleted when the program is killed goes with the next start. */
export async function removeFolder(folder: string): Promise<void> {
  const leaving = temporaryPath(folder);
  // Windows moves no folder in which a run is open.
  const left = await rename(folder, leaving).then(
    () => leaving,
    () => folder,
  );
  await rm(left, { recursive: true, force: true });
}

/** The folders that are needed until a run has ended, however long the list was meant to stay. */
export const runningLists = new Set<string>();

/**
 * Also deletes what was left behind when the program was killed in the middle of a change. What can't be deleted now
 * goes with the next one.
 */
export async function keepOnly(paths: readonly string[]): Promise<void> {
  const folder = dirname(paths[0]!);
  try {
    for (const name of await readdir(folder)) {
      const path = join(folder, name);
      if (!paths.includes(path)) await rm(path, { force: true });
    }
  } catch (error) {
    log.warn(`[screening] could not clear up ${folder}:`, error);
  }
}

export const noFile = ({ name }: ScreeningList) =>
  new ScreeningListError('no-version', `The list "${name}" has no file.`);

export function latestVersion(list: ScreeningList): ScreeningListVersion {
  const version = list.versions.at(-1);
  if (!version) throw noFile(list);
  return version;
}
