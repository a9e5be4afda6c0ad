/*
 * Runs the secret store on real files in the app data folder, with a test keyring that can be
 * closed or given another key. The keyring is one object shared by all tests; before each of them
 * it is opened with its first key again and both files are removed.
 */
import { existsSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, it } from 'vitest';
import { testKeyring } from '../../../test/test-keyring.ts';
import { appDataDir } from '../app-data-dir.ts';
import { provideDesktop } from '../desktop.ts';
import type { Shell } from '../shell/shell.ts';
import { deleteSecret, readSecret, SecretStoreUnavailableError, writeSecret } from './secret-store.ts';

const storeFile = join(appDataDir, 'external-credentials.enc');
const asideFile = `${storeFile}.broken`;

const keyring = testKeyring();
provideDesktop({ secrets: keyring } as unknown as Shell);

beforeEach(() => {
  Object.assign(keyring, { isOpen: true, key: 'first' });
  for (const file of [storeFile, asideFile]) rmSync(file, { force: true });
});

it('keeps what is written at the same time, for this user alone', async () => {
  expect(await readSecret('a')).toBeUndefined();
  expect(existsSync(storeFile)).toBe(false);
  // Each call reads the whole file and writes it back, so without taking turns they would
  // overwrite each other's secrets. The order of the calls counts too: `b` is deleted after it was
  // written.
  await Promise.all([writeSecret('a', '1'), writeSecret('b', '2'), writeSecret('c', '3'), deleteSecret('b')]);
  expect([await readSecret('a'), await readSecret('b'), await readSecret('c')]).toEqual(['1', undefined, '3']);
  // The mask leaves only the permission bits; Windows has no such owner-only mode to compare.
  if (process.platform !== 'win32') expect(statSync(storeFile).mode & 0o777).toBe(0o600);
});

it('reads as empty while the keyring is closed, and has everything again once it opens', async () => {
  await writeSecret('a', '1');
  const before = readFileSync(storeFile);
  keyring.isOpen = false;
  expect(await readSecret('a')).toBeUndefined();
  // Resolves although nothing could be removed, while the write below has to reject.
  await deleteSecret('a');
  const refused = await writeSecret('b', '2').catch((error) => error);
  expect(refused).toBeInstanceOf(SecretStoreUnavailableError);
  expect(refused.message).toMatch(/^no OS-backed encryption is available.*, so credentials cannot be stored securely$/);
  expect(readFileSync(storeFile)).toEqual(before);
  // A closed keyring says nothing about the file, so it must not be set aside as broken.
  expect(existsSync(asideFile)).toBe(false);
  keyring.isOpen = true;
  expect(await readSecret('a')).toBe('1');
});

it('sets a file aside that the open keyring can’t decrypt, in place of the one before', async () => {
  writeFileSync(asideFile, 'older');
  await writeSecret('a', '1');
  const lost = readFileSync(storeFile);
  keyring.key = 'second';
  // Writing reads the store first. That read fails with the new key, moves the file aside over the
  // older one and starts from nothing, which is why only `b` is left.
  await writeSecret('b', '2');
  expect(readFileSync(asideFile)).toEqual(lost);
  expect([await readSecret('a'), await readSecret('b')]).toEqual([undefined, '2']);
});
