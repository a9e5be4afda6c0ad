/*
 * Lets a page pick files and folders, find out which files exist, show one in its folder, and read
 * data through the file reader. Both dialogs start at startPath and hand their result to
 * rememberFile or rememberFolder, so the next dialog opens where the last one ended.
 */
import { existsSync } from 'node:fs';
import { isAbsolute, join } from 'node:path';
import type { ExistingFiles } from '../../shared/ipc-contracts/files.ts';
import { Turns } from '../../shared/turns.ts';
import { desktop } from '../desktop.ts';
import { rememberFile, rememberFolder, startPath } from '../dialog-folder.ts';
import { fileReader } from '../file-reader/file-reader.ts';
import { t } from '../i18n.ts';
import type { Registry } from './registry.ts';

async function pickFile(): Promise<string | null> {
  // The name is a key below main.fileFilter, not the shown text: dataFiles becomes "Data Files" in
  // English.
  const filter = (name: string, ...extensions: string[]) => ({ name: t(`main.fileFilter.${name}`), extensions });
  const picked = await desktop().dialogs.open({
    startPath: await startPath(),
    filters: [
      filter('dataFiles', 'csv', 'tsv', 'xlsx', 'xls', 'json', 'jsonl'),
      filter('csvFiles', 'csv', 'tsv'),
      filter('excelFiles', 'xlsx', 'xls'),
      filter('jsonFiles', 'json', 'jsonl'),
    ],
  });
  // A cancelled dialog gives null, read here as an empty list. Only the first picked file counts.
  const [file] = picked ?? [];
  if (file === undefined) return null;
  rememberFile(file);
  return file;
}

async function pickDirectory(proposed?: string): Promise<string | null> {
  const title = t('main.dialog.chooseExportFolder');
  const folder = await desktop().dialogs.folder({ title, startPath: await startPath(proposed) });
  // A cancelled dialog leaves the remembered folder as it was.
  if (folder !== null) rememberFolder(folder);
  return folder;
}

/** An export may be split into a file for every record. */
async function existingFiles({ dir, names }: ExistingFiles): Promise<string[]> {
  // Found names keep the order in which they were given, and a name given twice is answered twice.
  const existing: string[] = [];
  const turns = new Turns();
  for (const name of names) {
    // Each existsSync call blocks the thread, so a long list is split into turns with an await
    // between them.
    if (turns.isOver) await turns.next();
    if (existsSync(join(dir, name))) existing.push(name);
  }
  return existing;
}

async function showItemInFolder(path: string): Promise<null> {
  // A relative path would depend on the working directory, so it is skipped just like a missing
  // file. The page gets null either way.
  if (isAbsolute(path) && existsSync(path)) await desktop().showItemInFolder(path);
  return null;
}

export function registerFsHandlers({ handle }: Registry): void {
  handle('fs.pickFile', pickFile);
  handle('fs.pickDirectory', pickDirectory);
  handle('fs.existingFiles', existingFiles);
  handle('fs.showItemInFolder', showItemInFolder);
  handle('fs.readFileHeader', (filePath) => fileReader.forPage('readFileHeader', filePath));
  handle('fs.profileFile', (...request) => fileReader.forPage('profileFile', ...request));
  handle('fs.previewRows', (...request) => fileReader.forPage('previewRows', ...request));
  handle('fs.parseRecords', (...request) => fileReader.forPage('parseRecords', ...request));
}
