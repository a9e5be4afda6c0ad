import { existsSync } from 'node:fs';
import { isAbsolute, join } from 'node:path';
import { desktop } from '../desktop.ts';
import { rememberFile, rememberFolder, startPath } from '../dialog-folder.ts';
import { readForPage } from '../file-reader/file-reader.ts';
import { t } from '../i18n.ts';
import type { Registry } from './registry.ts';

async function pickFile(): Promise<string | null> {
  const filter = (name: string, ...extensions: string[]) => ({ name: t(`main.fileFilter.${name}`), extensions });
  const picked = await desktop().dialogs.open({
    startPath: await startPath(),
    filters: [
      filter('dataFiles', 'csv', 'xlsx', 'xls', 'json', 'jsonl'),
      filter('csvFiles', 'csv'),
      filter('excelFiles', 'xlsx', 'xls'),
      filter('jsonFiles', 'json', 'jsonl'),
    ],
  });
  const [file] = picked ?? [];
  if (file === undefined) return null;
  rememberFile(file);
  return file;
}

async function pickDirectory(proposed?: string): Promise<string | null> {
  const title = t('main.dialog.chooseExportFolder');
  const folder = await desktop().dialogs.folder({ title, startPath: await startPath(proposed) });
  if (folder !== null) rememberFolder(folder);
  return folder;
}

async function showItemInFolder(path: string): Promise<null> {
  if (isAbsolute(path) && existsSync(path)) await desktop().showItemInFolder(path);
  return null;
}

export function registerFsHandlers({ handle }: Registry): void {
  handle('fs.pickFile', pickFile);
  handle('fs.pickDirectory', pickDirectory);
  handle('fs.existingFiles', ({ dir, names }) => names.filter((name) => existsSync(join(dir, name))));
  handle('fs.showItemInFolder', showItemInFolder);
  handle('fs.readFileHeader', (filePath) => readForPage('readFileHeader', filePath));
  handle('fs.profileFile', (...request) => readForPage('profileFile', ...request));
  handle('fs.previewRows', (...request) => readForPage('previewRows', ...request));
  handle('fs.parseRecords', (...request) => readForPage('parseRecords', ...request));
}
