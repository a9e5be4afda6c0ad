import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { appDataDir } from './app-data-dir.ts';
import { rememberFile, startPath } from './dialog-folder.ts';

it('opens a dialog where the last one was', async () => {
  const folder = join(appDataDir, 'lists');
  expect(await startPath()).toBeUndefined();
  mkdirSync(folder);
  rememberFile(join(folder, 'customers.csv'));
  expect(await startPath()).toBe(folder);
  expect(await startPath('export.csv')).toBe(join(folder, 'export.csv'));
  expect(await startPath(appDataDir)).toBe(appDataDir);

  rmSync(folder, { recursive: true });
  expect(await startPath('export.csv')).toBe('export.csv');
  expect(await startPath()).toBeUndefined();
});
