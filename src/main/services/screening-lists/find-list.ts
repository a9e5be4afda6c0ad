/*
 * Looks among the stored lists for one that a given file could be a newer version of. The file's
 * columns narrow the lists down to candidates here, and the file thread then looks for shared keys
 * in the candidates' stored files. The list it settles on is compared with the file in full, and
 * that comparison supplies the returned rows.
 */
import { join } from 'node:path';
import type { ScreeningListMatch } from '../../../shared/screening-list.ts';
import { fileReader } from '../../file-reader/file-reader.ts';
import type { screeningFileCalls } from '../batch-search/file-calls.ts';
import { compareWithFile, listsIn } from './screening-lists.ts';
import { screeningFolder, versionPath } from './stored-lists.ts';

const filesThread = fileReader.knowing<typeof screeningFileCalls>();

/** The newest list that a file is another version of: with the same columns, and some of the same keys. */
export async function findScreeningListForFile(filePath: string): Promise<ScreeningListMatch | null> {
  const screening = screeningFolder();
  const { columns } = await filesThread.ask('describeFile', filePath);
  const lists = await listsIn(screening);
  // Keeps the order of listsIn, the most recently updated first. A list without a version or a key
  // column can't be matched by keys and drops out.
  const candidates = lists.flatMap((list) => {
    const { id, keyColumn, versions } = list;
    const version = versions.at(-1);
    // Order doesn't count: a stored "Name, City" fits a file with "City, Name", but not one with a
    // third column.
    const hasSameColumns =
      version?.columns.length === columns.length && version.columns.every((column) => columns.includes(column));
    if (!version || !hasSameColumns || keyColumn === null || !columns.includes(keyColumn)) return [];
    return [{ listId: id, file: versionPath(join(screening, id), version), keyColumn }];
  });
  const match = await filesThread.ask('findSharedKeys', filePath, candidates);
  const list = lists.find(({ id }) => id === match?.listId);
  if (!match || !list) return null;
  const { rows } = await compareWithFile(join(screening, list.id), list, filePath);
  return { list, sharedKeys: match.sharedKeys, rows };
}
