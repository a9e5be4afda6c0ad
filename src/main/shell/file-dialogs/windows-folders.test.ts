/*
 * Reads folder paths from a registry export given as text, so it runs on any system.
 */
import { expect, it } from 'vitest';
import { exportedFolder } from './windows-folders.ts';

it('finds the folders that Windows has moved', () => {
  const exported = [
    'Windows Registry Editor Version 5.00',
    '',
    '[HKEY_CURRENT_USER\\Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders]',
    '"Desktop"="C:\\\\Users\\\\ida\\\\OneDrive - Müller GmbH\\\\Desktop"',
    '"Personal"="D:\\\\Documents"',
    '',
  ].join('\r\n');
  // The export has no line for the downloads folder, so the last result is undefined.
  const folders = (['DESKTOP', 'DOCUMENTS', 'DOWNLOAD'] as const).map((name) => exportedFolder(exported, name));
  expect(folders).toEqual(['C:\\Users\\ida\\OneDrive - Müller GmbH\\Desktop', 'D:\\Documents', undefined]);
});
