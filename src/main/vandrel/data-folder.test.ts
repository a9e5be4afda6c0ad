/*
 * Plays through the life of profile folders on the real disk. `use` opens a folder, writes
 * `engine.db` in place of an engine and then calls `keepDataFolder`, in the order of a real start.
 * `remove` deletes what profile `p` may delete and gives a list of what it left, so an empty list
 * means that nothing stayed behind, and `isKept` checks that on the disk. Two rules are held
 * throughout: a folder whose records have vanished isn't begun anew, and records that somebody
 * else may still need stay.
 */
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import type { BatchHistoryEntry } from '../../shared/ipc-contracts/batches.ts';
import { appDataDir } from '../app-data-dir.ts';
import { persistence } from '../persistence/index.ts';
import { absoluteFolder, keepDataFolder, openDataFolder, removeProfileFolders } from './data-folder.ts';
import { usedFoldersPath } from './folder-keepers.ts';
import { batchDir, defaultDataDir, externalInstanceDir } from './profile-dirs.ts';
import { writeRecordIndex } from './record-index-file.ts';

it.each(['', '.', '..', 'a/b', 'a\\b', 'C:', 'a.b', 'a\0', '../x', 'ä'])('makes no folder of the id %j', (id) => {
  expect(() => defaultDataDir(id)).toThrow('not a folder name');
  expect(() => batchDir('p', id)).toThrow('not a folder name');
});

it('keeps the folders of local profiles and of external instances apart', () => {
  expect(() => defaultDataDir('ext-abcdefgh')).toThrow('not a local profile id: "ext-abcdefgh"');
  expect(() => externalInstanceDir('../p')).toThrow('not an external profile id: "../p"');
  // Both kinds share one parent folder, and the prefix tells them apart: the `p` at the end of the
  // path gives way to `ext-abcdefgh`.
  expect(externalInstanceDir('abcdefgh')).toBe(defaultDataDir('p').replace(/p$/, 'ext-abcdefgh'));
});

// A relative path counts from the home folder. `~anna` is a plain name there, not another user's
// home, and `/data/../people/` loses both the detour and the last slash.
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
  writeFileSync(join(folder, 'engine.db'), 'records');
  await keepDataFolder({ id, dataDir });
  return folder;
}
const remove = (dataDir: string, others: { id: string; dataDir?: string }[] = []) =>
  removeProfileFolders({ id: 'p', dataDir }, others);

it('refuses to begin anew where a folder that held records is gone', async () => {
  const drive = join(root(), 'drive');
  const folder = await use(join(drive, 'data'), 'unplugged');
  renameSync(drive, `${drive} away`);
  await expect(use(folder, 'unplugged')).rejects.toThrow(`records is gone: ${join(folder, 'engine.db')}`);
  // The refusal must not create the missing path either: a folder made there would stand where the
  // drive belongs.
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
  await keepDataFolder(profile);
  await openDataFolder(profile);

  // An empty file counts as lost records, since the saved batch lists three.
  writeFileSync(file, '');
  await expect(openDataFolder(profile)).rejects.toThrow(`records is gone: ${file}`);
  // Whatever marks the folder goes, too, so the refusal can't rest on anything inside it.
  for (const name of readdirSync(folder)) rmSync(join(folder, name));
  await expect(openDataFolder(profile)).rejects.toThrow(`records is gone: ${file}`);
  writeFileSync(file, 'records');
  await openDataFolder(profile);
});

it('deletes what the engine wrote to every folder that the profile had, with its own folder', async () => {
  const [made, empty, documents] = [join(root(), 'new', 'data'), root(), root()];
  writeFileSync(join(documents, 'letter.txt'), '');
  // `made` comes twice, as for a profile that returns to an earlier folder. `documents` outlives
  // the removal because of the letter, which isn't the engine's.
  for (const folder of [made, empty, documents, made]) await use(folder);
  expect(await remove(made)).toEqual([]);
  expect([made, empty, defaultDataDir('p')].filter(existsSync)).toEqual([]);
  expect(readdirSync(documents)).toEqual(['letter.txt']);
});

/** As older versions left it beside the records. */
const NAMELESS = 'Vandrel Amblet keeps the data of a profile here, and deletes it together with that profile.\n';
const isKept = (folder: string) => existsSync(join(folder, 'engine.db'));

it('never deletes data that was there before the profile', async () => {
  const taken = root();
  // The file is there before the first opening, so it isn't the profile's, even though `use`
  // writes over it and the marker beside it names nobody.
  writeFileSync(join(taken, 'engine.db'), '');
  writeFileSync(join(taken, '.vandrel-data'), NAMELESS);
  await use(taken);
  expect(await remove(taken)).toEqual([expect.objectContaining({ folder: taken })]);
  expect(isKept(taken)).toBe(true);
});

it('deletes what two profiles have used with the last of them', async () => {
  const folder = await use(join(root(), 'data'));
  // A second path to the same folder: the other profile has to be recognised through it, although
  // the two strings differ.
  const link = join(root(), 'link');
  symlinkSync(folder, link);
  // Its engine has never started there.
  expect(await remove(folder, [{ id: 'other', dataDir: link }])).toHaveLength(1);
  expect(isKept(folder)).toBe(true);
  expect(await removeProfileFolders({ id: 'other', dataDir: link }, [])).toEqual([]);
  expect(isKept(folder)).toBe(false);
});

it('never deletes the records of profiles that other settings list', async () => {
  const folder = await use(join(root(), 'data'), 'theirs');
  // Refused there, as by another engine that holds the folder.
  await openDataFolder({ id: 'p', dataDir: folder });
  // Opening alone gives `p` no right to the records. The later `use` makes it a keeper beside
  // `theirs`, and the last of the two to go deletes them.
  expect(await remove(folder)).toHaveLength(1);
  expect(isKept(folder)).toBe(true);

  await use(folder);
  expect(await removeProfileFolders({ id: 'theirs', dataDir: folder }, [])).toHaveLength(1);
  expect(isKept(folder)).toBe(true);
  expect(await remove(folder)).toEqual([]);
  expect(isKept(folder)).toBe(false);
});

it('never deletes the records of the profile whose settings were copied', async () => {
  const folder = await use(join(root(), 'data'));
  const own = defaultDataDir('p');
  const original = `${own}-original`;
  renameSync(own, original);
  // The copy has the same content and modification times as the original, so neither can tell the
  // two apart.
  cpSync(original, own, { recursive: true, preserveTimestamps: true });
  expect(await remove(folder)).toHaveLength(1);
  expect(isKept(folder)).toBe(true);
  // This works only if the first removal has cleared the copy away, since a folder can't be moved
  // onto one that isn't empty.
  renameSync(original, own);
  expect(await remove(folder)).toEqual([]);
  expect(isKept(folder)).toBe(false);
});

it("never deletes a profile's own folder while another one has its records there", async () => {
  const inner = await use(join(defaultDataDir('outer'), 'inner'), 'other');
  expect(await removeProfileFolders({ id: 'outer' }, [{ id: 'other', dataDir: inner }])).toHaveLength(1);
  expect(isKept(inner)).toBe(true);

  // Here the profile's own folder is the shared one. `theirs` leaves it to `default`, whose second
  // removal finds nobody else and leaves nothing.
  const own = await openDataFolder({ id: 'default' });
  writeFileSync(join(own, 'engine.db'), 'records');
  await use(own, 'theirs');
  expect(await removeProfileFolders({ id: 'default' }, [])).toHaveLength(1);
  expect(await removeProfileFolders({ id: 'theirs', dataDir: own }, [])).toHaveLength(1);
  expect(isKept(own)).toBe(true);
  expect(await removeProfileFolders({ id: 'default' }, [])).toEqual([]);
});

it('follows records that were moved', async () => {
  const [before, after] = [await use(join(root(), 'data')), join(root(), 'data')];
  renameSync(before, after);
  await use(after);
  expect(await remove(after)).toEqual([]);
  expect(existsSync(after)).toBe(false);
});

it.each([
  ['deletes', 'began the folder and worked there', { startedMsLater: 0, hasWorked: true }],
  ['keeps', 'never worked', { startedMsLater: 0, hasWorked: false }],
  ['keeps', 'came later', { startedMsLater: 60_000, hasWorked: true }],
])('%s records whose folder names nobody for a profile that %s', async (does, _case, { startedMsLater, hasWorked }) => {
  const folder = await use(join(root(), 'data'));
  const file = join(folder, '.vandrel-data');
  writeFileSync(file, NAMELESS);
  // With 60,000 the marker is dated a minute before the profile's own list of folders was created,
  // so the profile came later; with 0 the two times agree.
  const markedAt = new Date(statSync(usedFoldersPath('p')).birthtimeMs - startedMsLater);
  // Has to follow the write above, which would set the time anew.
  utimesSync(file, markedAt, markedAt);
  if (hasWorked) await writeRecordIndex('p', new Map());
  expect(await remove(folder)).toHaveLength(does === 'keeps' ? 1 : 0);
  expect(isKept(folder)).toBe(does === 'keeps');
});

it('never deletes the folder that all profiles share', async () => {
  const profiles = join(defaultDataDir('p'), '..');
  await use(profiles);
  mkdirSync(externalInstanceDir('abcdefgh'), { recursive: true });
  // The result isn't looked at: what counts is that the folder of another instance beside `p`
  // survives.
  await remove(profiles);
  expect(existsSync(externalInstanceDir('abcdefgh'))).toBe(true);
});
