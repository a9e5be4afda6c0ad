import { existsSync } from 'node:fs';
import { mkdir, readdir, readFile, rename, rm } from 'node:fs/promises';
import { dirname, extname, join } from 'node:path';
import { z } from 'zod';
import type { BatchSearchResult } from '../../shared/batch-search.ts';
import { messageOf } from '../../shared/error-message.ts';
import { columnMappingSchema, countSchema } from '../../shared/ipc-contracts/common.ts';
import { type ScreeningListCreate, screeningRowFilterSchema } from '../../shared/ipc-contracts/screening.ts';
import {
  keyColumnEditable,
  type RemovedRow,
  type ScreeningList,
  type ScreeningListMatch,
  type ScreeningListRun,
  type ScreeningListUpdatePreview,
  type ScreeningListVersion,
  type ScreeningRunDiff,
  screeningExpiresAt,
} from '../../shared/screening-list.ts';
import { readInThread } from '../file-reader/file-reader.ts';
import { log } from '../logger.ts';
import { persistence } from '../persistence/index.ts';
import { finishedBeforeQuit } from '../quit.ts';
import { keyedQueue } from '../serial-queue.ts';
import { defaultDataDir, externalInstanceDir } from '../vandrel/profile-dirs.ts';
import { temporaryPath, writeAtomic } from '../write-atomic.ts';
import {
  findBatchSearchResult,
  getBatchSearchResult,
  holdResult,
  holdRun,
  type RunHooks,
  searchFile,
  searchThread,
} from './batch-search/batch-search.ts';
import { getActiveConnection } from './connection.ts';

/** The runs that a list keeps. */
const MAX_RUNS = 3;

export class ScreeningListError extends Error {
  override readonly name = 'ScreeningListError';
  readonly code:
    | 'no-profile'
    | 'not-found'
    | 'no-version'
    | 'key-column-missing'
    | 'columns-changed'
    | 'key-column-fixed';

  constructor(code: ScreeningListError['code'], message: string, options?: ErrorOptions) {
    super(message, options);
    this.code = code;
  }
}

/** Where the lists of what is connected lie. A long job asks once: what is connected may change meanwhile. */
function screeningFolder(): string {
  const connection = getActiveConnection();
  if (connection.kind === 'local') return join(defaultDataDir(connection.profile.id), 'screening');
  if (connection.kind === 'external' && connection.instance) {
    return join(externalInstanceDir(connection.instance.instanceId), 'screening');
  }
  throw new ScreeningListError('no-profile', 'Activate a profile to use its screening lists.');
}

const isListId = (id: string) => /^[0-9a-f-]{36}$/.test(id);

function listFolder(listId: string): string {
  const folder = screeningFolder();
  if (!isListId(listId)) throw unknownList(listId);
  return join(folder, listId);
}

const unknownList = (listId: string, cause?: unknown) =>
  new ScreeningListError('not-found', `No screening list "${listId}".`, { cause });
const unknownRun = (runId: string, cause?: unknown) =>
  new ScreeningListError('not-found', `The list has no run ${runId}.`, { cause });

const versionPath = (folder: string, { versionId, fileName }: Pick<ScreeningListVersion, 'versionId' | 'fileName'>) =>
  join(folder, 'versions', versionId + extname(fileName));
const runPath = (folder: string, runId: string) => join(folder, 'runs', `${runId}.json`);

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

async function readList(folder: string): Promise<ScreeningList> {
  try {
    return storedListSchema.parse(JSON.parse(await readFile(join(folder, 'list.json'), 'utf8')));
  } catch (error) {
    throw unknownList(folder.slice(dirname(folder).length + 1), error);
  }
}

const writeList = (folder: string, list: ScreeningList) =>
  writeAtomic(join(folder, 'list.json'), JSON.stringify(list), { flush: true });

/** Each list is changed by one at a time, and always as it is on disk. */
const inTurn = keyedQueue();

function changeList(
  folder: string,
  change: (list: ScreeningList) => ScreeningList | Promise<ScreeningList>,
): Promise<ScreeningList> {
  return inTurn(folder, async () => {
    const changed = await change(await readList(folder));
    await writeList(folder, changed);
    return changed;
  });
}

/** A folder that is only half deleted when the program is killed goes with the next start. */
async function removeFolder(folder: string): Promise<void> {
  const leaving = temporaryPath(folder);
  // Windows moves no folder in which a run is open.
  const left = await rename(folder, leaving).then(
    () => leaving,
    () => folder,
  );
  await rm(left, { recursive: true, force: true });
}

/** Its folder is needed until its run has ended, however long the list was meant to stay. */
let runningList: string | undefined;

async function listsIn(screening: string): Promise<ScreeningList[]> {
  const retentionDays = persistence.getScreeningRetentionDays();
  const isExpired = (list: ScreeningList) => {
    const expiresAt = screeningExpiresAt(list, retentionDays);
    return expiresAt !== null && expiresAt.getTime() <= Date.now();
  };
  const names = await readdir(screening).catch(() => []);
  const lists = await Promise.all(
    names.filter(isListId).map((id) => {
      const folder = join(screening, id);
      return inTurn(folder, async () => {
        const list = await readList(folder).catch(() => null);
        if (!list || !isExpired(list) || folder === runningList) return list;
        try {
          await removeFolder(folder);
          return null;
        } catch (error) {
          log.warn(`[screening] could not delete the expired list ${list.id}:`, error);
          return list;
        }
      });
    }),
  );
  return lists
    .filter((list) => list !== null)
    .sort((a, b) => (a.updatedAt < b.updatedAt ? 1 : a.updatedAt > b.updatedAt ? -1 : 0));
}

/** The lists of what is connected, the newest first. Those whose time is over are deleted. */
export async function listScreeningLists(): Promise<ScreeningList[]> {
  return listsIn(screeningFolder());
}

export async function getScreeningList(listId: string): Promise<ScreeningList> {
  return readList(listFolder(listId));
}

async function addVersion(folder: string, filePath: string): Promise<ScreeningListVersion> {
  const versionId = crypto.randomUUID();
  const path = versionPath(folder, { versionId, fileName: filePath });
  await mkdir(dirname(path), { recursive: true });
  const { fileName, sha256, sizeBytes, rows, columns } = await readInThread('copyFile', filePath, path);
  return { versionId, fileName, sha256, sizeBytes, importedAt: new Date().toISOString(), rows, columns };
}

export async function createScreeningList({
  name,
  filePath,
  columnMapping,
  searchRules = 'default',
  keyColumn,
  rowFilter = null,
  permanent = true,
}: ScreeningListCreate): Promise<ScreeningList> {
  const id = crypto.randomUUID();
  const folder = join(screeningFolder(), id);
  // Complete or not at all: nobody would ever find, or delete, a file of personal data without its list.
  const growing = temporaryPath(folder);
  try {
    const version = await addVersion(growing, filePath);
    if (keyColumn !== null && !version.columns.includes(keyColumn)) {
      const message = `The file has no column "${keyColumn}" to identify its rows by.`;
      throw new ScreeningListError('key-column-missing', message);
    }
    const now = new Date().toISOString();
    const list: ScreeningList = {
      id,
      name: name.trim(),
      createdAt: now,
      updatedAt: now,
      keyColumn,
      columnMapping,
      searchRules,
      rowFilter,
      versions: [version],
      runs: [],
      permanent,
    };
    await writeList(growing, list);
    await rename(growing, folder);
    return list;
  } catch (error) {
    await rm(growing, { recursive: true, force: true }).catch(() => {});
    throw error;
  }
}

const noFile = ({ name }: ScreeningList) => new ScreeningListError('no-version', `The list "${name}" has no file.`);

function latestVersion(list: ScreeningList): ScreeningListVersion {
  const version = list.versions.at(-1);
  if (!version) throw noFile(list);
  return version;
}

async function compareWithFile(folder: string, list: ScreeningList, filePath: string) {
  const version = latestVersion(list);
  return readInThread('compareFiles', versionPath(folder, version), version.columns, filePath, list);
}

/** What a newer file would change; nothing is stored. */
export async function previewScreeningListUpdate(
  listId: string,
  filePath: string,
): Promise<ScreeningListUpdatePreview> {
  const folder = listFolder(listId);
  return compareWithFile(folder, await readList(folder), filePath);
}

/** Replaces the file of a list by a newer version of it. */
export async function updateScreeningList(listId: string, filePath: string): Promise<ScreeningList> {
  const folder = listFolder(listId);
  return inTurn(folder, async () => {
    const list = await readList(folder);
    let kept = latestVersion(list);
    try {
      const { columnsChanged } = await compareWithFile(folder, list, filePath);
      if (columnsChanged) {
        const message = `The file has other columns than "${list.name}", so it is not a newer version of it. Screen it as a file of its own instead.`;
        throw new ScreeningListError('columns-changed', message);
      }
      const version = await addVersion(folder, filePath);
      if (list.keyColumn !== null && !version.columns.includes(list.keyColumn)) {
        const message = `The new file has no column "${list.keyColumn}", which identifies this list's rows.`;
        throw new ScreeningListError('key-column-missing', message);
      }
      const updated = { ...list, versions: [...list.versions, version], updatedAt: version.importedAt };
      await writeList(folder, updated);
      kept = version;
      return updated;
    } finally {
      // Either the file before goes or, when something failed, the new one.
      await keepOnly([versionPath(folder, kept)]);
    }
  });
}

/**
 * Also deletes what was left behind when the program was killed in the middle of a change. What can't be deleted now
 * goes with the next one.
 */
async function keepOnly(paths: readonly string[]): Promise<void> {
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

export async function renameScreeningList(listId: string, name: string): Promise<ScreeningList> {
  return changeList(listFolder(listId), (list) => ({
    ...list,
    name: name.trim(),
    updatedAt: new Date().toISOString(),
  }));
}

/** Pins a list, or gives it back to the retention period. */
export async function setScreeningListPermanent(listId: string, permanent: boolean): Promise<ScreeningList> {
  return changeList(listFolder(listId), (list) => ({ ...list, permanent }));
}

export async function setScreeningListKey(listId: string, keyColumn: string | null): Promise<ScreeningList> {
  return changeList(listFolder(listId), (list) => {
    if (!keyColumnEditable(list)) {
      const message = `The row key of "${list.name}" is fixed: the list already has a newer file.`;
      throw new ScreeningListError('key-column-fixed', message);
    }
    if (keyColumn !== null && !latestVersion(list).columns.includes(keyColumn)) {
      throw new ScreeningListError('key-column-missing', `The file has no column "${keyColumn}".`);
    }
    return { ...list, keyColumn, updatedAt: new Date().toISOString() };
  });
}

export async function deleteScreeningList(listId: string): Promise<void> {
  const folder = listFolder(listId);
  await inTurn(folder, async () => {
    await readList(folder);
    await removeFolder(folder);
  });
}

/** Compares a run with an earlier one of its list, as long as that is there. */
async function compareRun(
  folder: string,
  list: ScreeningList,
  runId: string,
  previous: ScreeningListRun | undefined,
): Promise<ScreeningRunDiff | null> {
  if (!previous) return null;
  return searchThread.ask('compareRuns', runId, previous, runPath(folder, previous.runId), list);
}

/** What is different from the run before; null for a run that was compared with none, or that nobody looks at. */
export async function getScreeningRunDiff(runId: string): Promise<ScreeningRunDiff | null> {
  return findBatchSearchResult(runId) && searchThread.ask('diffOf', runId);
}

/** The rows of the run before that the file doesn't hold any more, for a run that is held. */
export async function removedScreeningRows(runId: string): Promise<RemovedRow[]> {
  getBatchSearchResult(runId);
  return searchThread.ask('removedRows', runId);
}

/** Screens the latest file of a list, compares with the run before, and keeps the run when it is complete. */
export async function runScreeningList(
  listId: string,
  runId: string,
  hooks: RunHooks = {},
): Promise<BatchSearchResult> {
  const folder = listFolder(listId);
  return holdRun(runId, hooks, async () => {
    runningList = folder;
    try {
      const list = await readList(folder);
      const version = latestVersion(list);
      const { columnMapping, searchRules, rowFilter, name } = list;
      const filePath = versionPath(folder, version);
      if (!existsSync(filePath)) throw noFile(list);
      await searchFile({ runId, filePath, columnMapping, searchRules, rowFilter });
      const diff = await compareRun(folder, list, runId, list.runs.at(-1));
      const result = await searchThread.ask('describeRun', runId, version.fileName, {
        listId,
        name,
        versionId: version.versionId,
        ...(diff && { previousRunId: diff.previousRunId }),
      });
      if (result.metadata.outcome !== 'complete') return result;
      try {
        await storeRun(folder, version.versionId, result);
        return result;
      } catch (error) {
        // On a full disk, say. What a long search has found can still be looked at and exported.
        log.error(`[screening] could not keep the run ${runId}:`, error);
        return { ...result, notKept: messageOf(error) };
      }
    } finally {
      runningList = undefined;
    }
  });
}

const storeRun = finishedBeforeQuit(async (folder: string, versionId: string, { metadata }: BatchSearchResult) => {
  const { runId, startedAt, finishedAt, outcome, counts, config } = metadata;
  // Outside the list's folder: the list may be deleted while its run is written.
  const written = temporaryPath(folder);
  try {
    await searchThread.ask('writeRunFile', written, runId);
    await inTurn(folder, async () => {
      // Much may have happened to the list since the run began.
      const list = await readList(folder).catch(() => null);
      if (!list) return;
      await mkdir(join(folder, 'runs'), { recursive: true });
      await rename(written, runPath(folder, runId));
      const run = { runId, versionId, startedAt, finishedAt, outcome, counts, configSha256: config?.sha256 ?? null };
      const runs = [...list.runs, run].slice(-MAX_RUNS);
      await writeList(folder, { ...list, runs, updatedAt: finishedAt });
      await keepOnly(runs.map((kept) => runPath(folder, kept.runId)));
    });
  } finally {
    await rm(written, { force: true });
  }
});

/** Reads a stored run back, to be looked at like one that has just ended. */
export async function openScreeningListRun(listId: string, runId: string): Promise<BatchSearchResult> {
  const folder = listFolder(listId);
  return holdResult(runId, async () => {
    const list = await readList(folder);
    const at = list.runs.findIndex((run) => run.runId === runId);
    if (at === -1) throw unknownRun(runId);
    // Another tab may show it, or write it into a file at this moment.
    const shown = findBatchSearchResult(runId);
    if (shown) return shown;
    const result = await searchThread.ask('openRunFile', runId, runPath(folder, runId)).catch((error) => {
      throw unknownRun(runId, error);
    });
    await compareRun(folder, list, runId, list.runs[at - 1]);
    return result;
  });
}

/** The newest list that a file is another version of: with the same columns, and some of the same keys. */
export async function findScreeningListForFile(filePath: string): Promise<ScreeningListMatch | null> {
  const screening = screeningFolder();
  const { columns } = await readInThread('describeFile', filePath);
  const lists = await listsIn(screening);
  const candidates = lists.flatMap((list) => {
    const { id, keyColumn, versions } = list;
    const version = versions.at(-1);
    const hasSameColumns =
      version?.columns.length === columns.length && version.columns.every((column) => columns.includes(column));
    if (!version || !hasSameColumns || keyColumn === null || !columns.includes(keyColumn)) return [];
    return [{ listId: id, file: versionPath(join(screening, id), version), keyColumn }];
  });
  const match = await readInThread('findSharedKeys', filePath, candidates);
  const list = lists.find(({ id }) => id === match?.listId);
  if (!match || !list) return null;
  const { rows } = await compareWithFile(join(screening, list.id), list, filePath);
  return { list, sharedKeys: match.sharedKeys, rows };
}
