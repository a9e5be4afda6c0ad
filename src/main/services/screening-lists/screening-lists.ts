/*
 * Creates, lists, compares, changes and deletes screening lists, each a folder that holds a
 * list.json and a copy of the screened file. Changes to an existing list take their turn in a
 * queue for its folder and start from list.json as read within that turn, so that none overwrites
 * another. A new list needs no turn, since it grows in a temporary folder and gets its final name
 * last. Copying and comparing files is left to the file thread, whose answers supply the columns
 * that the checks here rely on.
 */
import { mkdir, readdir, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { ScreeningListCreate } from '../../../shared/ipc-contracts/screening.ts';
import {
  keyColumnEditable,
  missingColumns,
  type ScreeningList,
  type ScreeningListUpdatePreview,
  type ScreeningListVersion,
  screeningExpiresAt,
} from '../../../shared/screening-list.ts';
import { fileReader } from '../../file-reader/file-reader.ts';
import { log } from '../../logger.ts';
import { persistence } from '../../persistence/index.ts';
import { temporaryPath } from '../../write-atomic.ts';
import type { screeningFileCalls } from '../batch-search/file-calls.ts';
import {
  changeList,
  inTurn,
  isListId,
  keepOnly,
  latestVersion,
  listFolder,
  readList,
  removeFolder,
  renewColumnNames,
  runningLists,
  ScreeningListError,
  screeningFolder,
  versionPath,
  writeList,
} from './stored-lists.ts';

const filesThread = fileReader.knowing<typeof screeningFileCalls>();

export async function listsIn(screening: string): Promise<ScreeningList[]> {
  const retentionDays = persistence.getScreeningRetentionDays();
  // A list without an expiry date stays; one whose time is up at this very millisecond already
  // counts as expired.
  const isExpired = (list: ScreeningList) => {
    const expiresAt = screeningExpiresAt(list, retentionDays);
    return expiresAt !== null && expiresAt.getTime() <= Date.now();
  };
  // A folder that can't be read, such as one that doesn't exist yet, counts as holding no lists.
  const names = await readdir(screening).catch(() => []);
  const lists = await Promise.all(
    names.filter(isListId).map((id) => {
      const folder = join(screening, id);
      // Read and deleted within one turn, so a change still being written is finished first and
      // expiry is judged by its result.
      return inTurn(folder, async () => {
        const list = await readList(folder).catch(() => null);
        // An unreadable list becomes null and is filtered out below. An expired one that is being
        // searched is still returned, because the run needs its file.
        if (!list || !isExpired(list) || runningLists.has(folder)) return list;
        try {
          await removeFolder(folder);
          return null;
        } catch (error) {
          log.warn(`[screening] could not delete the expired list ${list.id}:`, error);
          // Still on disk, so it is still shown; the next listing tries again.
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

/**
 * Copies the file into the folder but leaves list.json alone: the caller has to record the
 * returned version, or clear the copy away when something fails.
 */
async function addVersion(folder: string, filePath: string): Promise<ScreeningListVersion> {
  const versionId = crypto.randomUUID();
  // Only the extension of the name is used, so a full path will do: "/data/clients.csv" becomes
  // versions/<versionId>.csv. Later calls work the path out again from the stored fileName, which
  // therefore needs the same extension.
  const path = versionPath(folder, { versionId, fileName: filePath });
  await mkdir(dirname(path), { recursive: true });
  const { fileName, sha256, sizeBytes, rows, columns } = await filesThread.ask('copyFile', filePath, path);
  return { versionId, fileName, sha256, sizeBytes, importedAt: new Date().toISOString(), rows, columns };
}

/** Refuses a mapping or a filter that was made for another file. */
export function requireColumns(
  columns: readonly string[],
  wanted: Pick<ScreeningList, 'columnMapping' | 'rowFilter'>,
): void {
  const missing = missingColumns(columns, wanted);
  if (missing.length === 0) return;
  const quoted = (names: readonly string[]) => names.map((name) => `"${name}"`).join(', ');
  // With "City" missing from a file of "Name" and "Country", this reads: The file has no column
  // "City". It has "Name", "Country".
  const message = `The file has no column ${quoted(missing)}. It has ${quoted(columns)}.`;
  throw new ScreeningListError('columns-missing', message);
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
    // The copy comes before the checks because the columns are known only from its result.
    const version = await addVersion(growing, filePath);
    if (keyColumn !== null && !version.columns.includes(keyColumn)) {
      const message = `The file has no column "${keyColumn}" to identify its rows by.`;
      throw new ScreeningListError('key-column-missing', message);
    }
    requireColumns(version.columns, { columnMapping, rowFilter });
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
    // The list appears under its id only now, when both the copy and list.json are in place.
    await rename(growing, folder);
    return list;
  } catch (error) {
    // A failed cleanup is swallowed so that the caller gets the error that stopped the creation.
    await rm(growing, { recursive: true, force: true }).catch(() => {});
    throw error;
  }
}

/**
 * Compares with the latest stored version and throws no-version if there is none. It takes no turn
 * itself, so it can be called inside one, as updateScreeningList does.
 */
export async function compareWithFile(folder: string, list: ScreeningList, filePath: string) {
  const version = latestVersion(list);
  return filesThread.ask('compareFiles', versionPath(folder, version), version.columns, filePath, list);
}

/** What a newer file would change; nothing is stored. */
export async function previewScreeningListUpdate(
  listId: string,
  filePath: string,
): Promise<ScreeningListUpdatePreview> {
  const folder = listFolder(listId);
  await renewColumnNames(folder);
  return compareWithFile(folder, await readList(folder), filePath);
}

/** Replaces the file of a list by a newer version of it. */
export async function updateScreeningList(listId: string, filePath: string): Promise<ScreeningList> {
  const folder = listFolder(listId);
  // Has to come before the turn: it may queue a change for the same folder, which would wait for a
  // turn that is itself waiting for it. Outdated column names would otherwise make a fitting file
  // look like one with other columns.
  await renewColumnNames(folder);
  return inTurn(folder, async () => {
    const list = await readList(folder);
    // The version whose file survives the cleanup in the finally block.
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
      // Earlier versions stay in the list as entries, though only the last one still has its file.
      const updated = { ...list, versions: [...list.versions, version], updatedAt: version.importedAt };
      await writeList(folder, updated);
      // Moves on only once list.json names the new version. With A stored and B added, a failed
      // write leaves kept at A and B's copy is deleted; after a successful one A's file goes. Set
      // any earlier, a failed write would cost the file that list.json still points to.
      kept = version;
      return updated;
    } finally {
      // Either the file before goes or, when something failed, the new one.
      await keepOnly([versionPath(folder, kept)]);
    }
  });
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
  // Leaves updatedAt alone, so pinning doesn't move the list in the sorted order.
  return changeList(listFolder(listId), (list) => ({ ...list, permanent }));
}

/**
 * Null takes the key away. Both checks run inside the turn on the list just read, and an error
 * thrown there leaves list.json untouched, since changeList writes only afterwards.
 */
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
    // Read only to fail with not-found for an unknown list; removeFolder would pass over a missing
    // folder without a word.
    await readList(folder);
    await removeFolder(folder);
  });
}
