/*
 * Writes entity lists and source overlaps to the instance's folder on disk and reads them back
 * through the stored lists. All tests share that folder. The last one makes no folder itself,
 * while the earlier ones do so for each list they prepare.
 */
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, it } from 'vitest';
import { downloadPath, type NewList, readOverlap, StoredLists } from './stored-lists.ts';

const ID = 'claimsdb';
const { signal } = new AbortController();

/** Each of its entities has as many records as there are entities. */
function listOf(totalCount: number): NewList {
  const path = downloadPath(ID);
  mkdirSync(dirname(path), { recursive: true });
  // A list of 2 gets a header and two rows of "e","2", so a page mixed from two lists shows sizes
  // that differ from its length.
  writeFileSync(path, `"entity_id","record_count"\n${`"e","${totalCount}"\n`.repeat(totalCount)}`);
  const meta = { totalCount, resultTime: null, statement: '', sourceField: null, completedAt: '' };
  return { path, meta, checkpoints: [], overlap: undefined };
}

it('replaces a list by one after the other, and lets nobody read in between', async () => {
  const lists = new StoredLists();
  const read = async () => {
    const rows = await lists.read(ID, ({ reader }) => reader.page(0, 100, 'desc'));
    expect(rows!.map(({ size }) => size)).toEqual(rows!.map(() => rows!.length));
  };
  await lists.replace(ID, listOf(1), signal);
  // All three files are written before the first replacement ends, so each needs a download path
  // of its own.
  const replaced = [2, 3, 4].map((count) => lists.replace(ID, listOf(count), signal));
  for (const replacement of replaced) await Promise.all([read(), replacement, read()]);
  expect((await lists.read(ID, async ({ meta }) => meta))!.totalCount).toBe(4);
});

it('has no list once its file is gone', async () => {
  await new StoredLists().replace(ID, listOf(1), signal);
  // The metadata stays behind and would still parse.
  rmSync(join(dirname(downloadPath(ID)), 'entities.csv'));
  expect(await new StoredLists().read(ID, async ({ meta }) => meta)).toBeUndefined();
});

it.each([
  ['whole, whatever the sources are called', { truncated: false }, true],
  ['not at all when something is missing', {}, false],
])('reads the overlap of sources %s', async (_case, rest, isRead) => {
  // In an object literal this key would set the prototype instead of becoming an entry.
  const counts = Object.fromEntries([['__proto__', 2]]);
  const overlap = {
    combos: [{ sources: ['__proto__'], count: 1 }],
    sourceSizes: counts,
    sourceRecords: counts,
    ...rest,
  };
  writeFileSync(join(dirname(downloadPath(ID)), 'source-overlap.json'), JSON.stringify(overlap));
  // Compared as text, so the order of the keys counts too.
  expect(JSON.stringify(await readOverlap(ID))).toBe(isRead ? JSON.stringify(overlap) : 'null');
});
