import { existsSync, mkdirSync, mkdtempSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { appDataDir } from '../app-data-dir.ts';
import { openDataFolder, removeProfileFolders } from './data-folder.ts';
import { batchDir, defaultDataDir, externalInstanceDir } from './profile-dirs.ts';

it.each(['', '.', '..', 'a/b', 'a\\b', 'C:', 'a.b', 'a\0', '../x', 'ä'])('makes no folder of the id %j', (id) => {
  expect(() => defaultDataDir(id)).toThrow('not a folder name');
  expect(() => batchDir('p', id)).toThrow('not a folder name');
});

it('keeps the folders of local profiles and of external instances apart', () => {
  expect(() => defaultDataDir('ext-abcdefgh')).toThrow('not a local profile id: "ext-abcdefgh"');
  expect(() => externalInstanceDir('../p')).toThrow('not an external profile id: "../p"');
  expect(externalInstanceDir('abcdefgh')).toBe(defaultDataDir('p').replace(/p$/, 'ext-abcdefgh'));
});

const root = () => mkdtempSync(join(appDataDir, 'data-folder-'));

async function remove(dataDir: string, others: { id: string; dataDir?: string }[] = []): Promise<boolean> {
  const problems = await removeProfileFolders({ id: 'p', dataDir }, others);
  expect(problems.length > 0).toBe(existsSync(dataDir));
  return !existsSync(dataDir);
}

it('deletes a chosen folder that it made or found empty, with the own folder of the profile', async () => {
  const made = join(root(), 'new', 'data');
  expect(await openDataFolder({ id: 'p', dataDir: made })).toBe(made);
  writeFileSync(join(made, 'engine.db'), '');
  await openDataFolder({ id: 'p', dataDir: made });
  mkdirSync(defaultDataDir('p'), { recursive: true });
  expect([await remove(made), existsSync(defaultDataDir('p'))]).toEqual([true, false]);

  const empty = root();
  await openDataFolder({ id: 'p', dataDir: empty });
  expect(await remove(empty)).toBe(true);
});

it('never deletes a chosen folder that held something', async () => {
  const documents = root();
  writeFileSync(join(documents, 'letter.txt'), '');
  await openDataFolder({ id: 'p', dataDir: documents });
  expect(await remove(documents)).toBe(false);
});

it('never deletes the folder of another profile, nor one around or inside it', async () => {
  const folder = join(root(), 'data');
  await openDataFolder({ id: 'p', dataDir: folder });
  const link = join(root(), 'link');
  symlinkSync(folder, link);
  for (const dataDir of [folder, join(folder, 'inner'), join(folder, '..'), link]) {
    expect(await remove(folder, [{ id: 'other', dataDir }])).toBe(false);
  }
  expect(await remove(folder, [{ id: 'other', dataDir: `${folder}-2` }])).toBe(true);
});

it('never deletes the folder that all profiles share', async () => {
  const profiles = join(defaultDataDir('p'), '..');
  await openDataFolder({ id: 'p', dataDir: profiles });
  mkdirSync(externalInstanceDir('abcdefgh'), { recursive: true });
  await removeProfileFolders({ id: 'p', dataDir: profiles }, []);
  expect(existsSync(externalInstanceDir('abcdefgh'))).toBe(true);
});
