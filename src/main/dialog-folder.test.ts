/*
 * Checks that dialogs open in the folder used last, and that failing to save that folder doesn't
 * disturb the choice of a file. The first test expects that nothing has been remembered before it.
 */
import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { appDataDir } from './app-data-dir.ts';
import { rememberFile, startPath } from './dialog-folder.ts';
import { persistence } from './persistence/index.ts';

it('opens a dialog where the last one was', async () => {
  const folder = join(appDataDir, 'lists');
  expect(await startPath()).toBeUndefined();
  mkdirSync(folder);
  rememberFile(join(folder, 'customers.csv'));
  expect(await startPath()).toBe(folder);
  expect(await startPath('export.csv')).toBe(join(folder, 'export.csv'));
  expect(await startPath(appDataDir)).toBe(appDataDir);

  // The folder is still remembered but no longer exists, so the proposal comes back as it was
  // given.
  rmSync(folder, { recursive: true });
  expect(await startPath('export.csv')).toBe('export.csv');
  expect(await startPath()).toBeUndefined();
});

it('lets a file be chosen when no setting can be saved', () => {
  vi.spyOn(persistence, 'setLastDialogFolder').mockImplementation(() => {
    throw new Error('no space left on device');
  });
  expect(() => rememberFile(join(appDataDir, 'customers.csv'))).not.toThrow();
});
