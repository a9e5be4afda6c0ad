import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Store } from './store.ts';

let dir: string;
beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'store-'));
});
afterEach(() => rmSync(dir, { recursive: true }));

it.each<[string, (dataDir: string) => unknown, RegExp]>([
  ['is a file', (dataDir) => writeFileSync(dataDir, ''), /can't be used: /],
  [
    'holds a damaged file',
    (dataDir) => {
      mkdirSync(dataDir);
      writeFileSync(join(dataDir, 'engine.db'), 'no database'.repeat(99));
    },
    /can't be used: file is not a database/,
  ],
  ['another engine holds', (dataDir) => Store.open(dataDir, 'person'), /is held by another engine/],
  [
    'is of the other use case',
    async (dataDir) => (await Store.open(dataDir, 'company')).close(),
    /company, not person/,
  ],
  [
    'is of a newer format',
    async (dataDir) => {
      (await Store.open(dataDir, 'person')).close();
      const db = new DatabaseSync(join(dataDir, 'engine.db'));
      db.exec('PRAGMA user_version = 99');
      db.close();
    },
    /written by a newer version/,
  ],
])('refuses a data folder that %s, and says so', async (_state, prepare, reason) => {
  const dataDir = join(dir, 'data');
  const held = await prepare(dataDir);
  const opening = Store.open(dataDir, 'person');
  await expect(opening).rejects.toThrow(reason);
  await expect(opening).rejects.toThrow(dataDir);
  if (held instanceof Store) held.close();
});

it('takes the folder over as soon as the engine before lets it go', async () => {
  const before = await Store.open(dir, 'person');
  setTimeout(() => before.close(), 100);
  (await Store.open(dir, 'person')).close();
});

it('says that records may be lost when something has emptied its file', async () => {
  writeFileSync(join(dir, 'engine.db'), '');
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  for (let start = 0; start < 2; start++) (await Store.open(dir, 'person')).close();
  expect(log).toHaveBeenCalledExactlyOnceWith(expect.stringContaining(dir));
  log.mockRestore();
});
