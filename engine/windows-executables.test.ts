/*
 * Checks that buildWindowsExecutables puts a program into a copy of an executable and flips the
 * switch in it, and what it leaves behind when that fails. Each test has a fresh temporary folder,
 * which holds the small executable to copy and also receives the output, so a listing of it shows
 * whatever a build left there.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { NtExecutable, NtExecutableResource } from 'resedit';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { buildWindowsExecutables } from './windows-executables.ts';

const SWITCH = 'NODE_SEA_FUSE_fce680ab2cc467b6e072b8b5df1996b2';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'windows-executables-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

/** An executable of a few hundred bytes with this text in it, in the place of a Node.js of 91 MB. */
function windowsProgram(text: string): string {
  const executable = NtExecutable.createEmpty(false, false);
  executable.setExtraData(Buffer.from(text));
  const file = join(folder, 'node.exe');
  writeFileSync(file, Buffer.from(executable.generate()));
  return file;
}

it('puts the program that loads the engine into a copy of Node.js, and makes Node.js look for it', async () => {
  await buildWindowsExecutables(folder, 'start.cjs', windowsProgram(`${SWITCH}:0`));
  const person = readFileSync(join(folder, 'vandrel-person.exe'));
  const { entries } = NtExecutableResource.from(NtExecutable.from(person));
  expect(entries).toMatchObject([{ type: 10, id: 'NODE_SEA_BLOB' }]);
  expect(Buffer.from(entries[0]!.bin).toString()).toContain("('./start.cjs')");
  expect(person.toString('latin1')).toContain(`${SWITCH}:1`);
  expect(readFileSync(join(folder, 'vandrel-company.exe')).equals(person)).toBe(true);

  // An engine that runs keeps its file from being replaced: only what was taken away is made again.
  rmSync(join(folder, 'node.exe'));
  // With node.exe gone, a full build would fail on reading it. This one succeeds because
  // vandrel-person.exe is still there and vandrel-node.txt still matches, so the missing name is
  // linked or copied from the other.
  rmSync(join(folder, 'vandrel-company.exe'));
  await buildWindowsExecutables(folder, 'start.cjs', join(folder, 'node.exe'));
  expect(readFileSync(join(folder, 'vandrel-company.exe')).equals(person)).toBe(true);
});

it('leaves nothing behind when Node.js takes no program', async () => {
  const node = windowsProgram('another program');
  await expect(buildWindowsExecutables(folder, 'start.cjs', node)).rejects.toThrow('takes no program');
  // The missing switch is noticed before the draft is written, and vandrel-node.txt comes last, so
  // neither may show up here.
  expect(readdirSync(folder)).toEqual(['node.exe']);
});
