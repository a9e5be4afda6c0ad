import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import type { BatchHistoryEntry } from '../../shared/ipc-contracts/batches.ts';
import { appDataDir } from '../app-data-dir.ts';
import { persistence } from '../persistence/index.ts';
import { absoluteFolder, openDataFolder, removeProfileFolders } from './data-folder.ts';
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

it.each([
  ['~', homedir()],
  ['~/data', join(homedir(), 'data')],
  ['data', join(homedir(), 'data')],
  ['~anna', join(homedir(), '~anna')],
  ['/data/../people/', '/people'],
])('reads %j as a folder that never hangs on where the program starts', (typed, folder) => {
  expect(absoluteFolder(typed)).toBe(folder);
});

const root = () => mkdtempSync(join(appDataDir, 'data-folder-'));

/** As the engine does once it has started there. */
async function use(dataDir: string, id = 'p'): Promise<string> {
  const folder = await openDataFolder({ id, dataDir });
  writeFileSync(join(folder, 'engine.db'), '');
  return folder;
}
const remove = (dataDir: string, others: { id: string; dataDir?: string }[] = []) =>
  removeProfileFolders({ id: 'p', dataDir }, others);

it('refuses to begin anew where a folder that held records is gone', async () => {
  const drive = join(root(), 'drive');
  const folder = await use(join(drive, 'data'), 'unplugged');
  renameSync(drive, `${drive} away`);
  await expect(use(folder, 'unplugged')).rejects.toThrow(`records is gone: ${join(folder, 'engine.db')}`);
  expect(existsSync(drive)).toBe(false);
  renameSync(`${drive} away`, drive);
  expect(await use(folder, 'unplugged')).toBe(folder);
});

it.each([
  ['its own folder', undefined],
  ['where a drive was mounted', root()],
])('refuses to begin anew without the file of listed records: %s', async (id, dataDir) => {
  const profile = { id: id.replaceAll(' ', '-'), ...(dataDir && { dataDir }) };
  const folder = await openDataFolder(profile);
  persistence.saveBatch({ id: 'b', profileId: profile.id, totalRecords: 3 } as BatchHistoryEntry);
  const file = join(folder, 'engine.db');
  writeFileSync(file, 'records');
  await openDataFolder(profile);

  writeFileSync(file, '');
  await expect(openDataFolder(profile)).rejects.toThrow(`records is gone: ${file}`);
  for (const name of readdirSync(folder)) rmSync(join(folder, name));
  await expect(openDataFolder(profile)).rejects.toThrow(`records is gone: ${file}`);
  writeFileSync(file, 'records');
  await openDataFolder(profile);
});

it('deletes what the engine wrote to every folder that the profile had, with its own folder', async () => {
  const [made, empty, documents] = [join(root(), 'new', 'data'), root(), root()];
  writeFileSync(join(documents, 'letter.txt'), '');
  for (const folder of [made, empty, documents, made]) await use(folder);
  expect(await remove(made)).toEqual([]);
  expect([made, empty, defaultDataDir('p')].filter(existsSync)).toEqual([]);
  expect(readdirSync(documents)).toEqual(['letter.txt']);
});

it('never deletes data that was there before the profile', async () => {
  const taken = root();
  writeFileSync(join(taken, 'engine.db'), '');
  await use(taken);
  expect(await remove(taken)).toEqual([expect.stringContaining(`${taken} was kept`)]);
  expect(readdirSync(taken)).toEqual(['engine.db']);
});

it('never deletes what another profile uses', async () => {
  const folder = await use(join(root(), 'data'));
  const link = join(root(), 'link');
  symlinkSync(folder, link);
  for (const dataDir of [folder, link]) expect(await remove(folder, [{ id: 'other', dataDir }])).toHaveLength(1);
  const inner = await use(join(defaultDataDir('p'), 'inner'), 'other');
  expect(await remove(folder, [{ id: 'other', dataDir: inner }])).toHaveLength(1);
  expect(existsSync(join(inner, 'engine.db'))).toBe(true);
});

it('never deletes the folder that all profiles share', async () => {
  const profiles = join(defaultDataDir('p'), '..');
  await use(profiles);
  mkdirSync(externalInstanceDir('abcdefgh'), { recursive: true });
  await remove(profiles);
  expect(existsSync(externalInstanceDir('abcdefgh'))).toBe(true);
});
