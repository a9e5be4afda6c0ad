/*
 * Checks how a profile's entity count is found: from the record index on disk if that yields one,
 * otherwise from the stored list of ids. Also covers the reuse of a count while the index file is
 * unchanged, and the reading of a large index.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { expect, it, vi } from 'vitest';
import { persistence } from '../persistence/index.ts';
import { settingsStore } from '../store.ts';
import { readRecordIndex, recordIndexPath } from '../vandrel/record-index-file.ts';
import { countOnDisk, emptyEntityIdLists, profileStatsOf } from './profile-stats.ts';

/**
 * A string is written as it is, which allows for broken JSON.
 */
function writeIndex(profileId: string, content: object | string): void {
  const file = recordIndexPath(profileId);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, typeof content === 'string' ? content : JSON.stringify(content));
}

const time = '2026-12-30T04:29:04.123Z';

it('counts entities by the record index, and by the older list where there is none', async () => {
  // Gives 2: "e1" counts once for its two records, "e2" once, and the malformed entries d and e
  // not at all.
  writeIndex('counted', { a: ['e1', time], b: ['e1', time], c: ['e2', time], d: [3, time], e: 'e3' });
  writeIndex('empty', {});
  writeIndex('broken', '{"a": ["e1"');
  const older = { records: 9, entityIds: ['x', 'y', 'z'] };
  settingsStore().set('profileStats', { counted: older, empty: older, broken: older, none: older });
  const counts = () =>
    Promise.all(['counted', 'empty', 'broken', 'none', '..'].map(async (id) => (await profileStatsOf(id)).entities));
  // An index with 0 entities or an unreadable one falls back to the 3 listed ids, just like a
  // missing one.
  expect(await counts()).toEqual([2, 3, 3, 3, 0]);

  await emptyEntityIdLists();
  // Only this list is emptied, as only this profile has a usable index; the record count stays.
  expect(persistence.getProfileStats('counted')).toEqual({ records: 9, entityIds: [] });
  expect(await counts()).toEqual([2, 3, 3, 3, 0]);
});

it('reads an index again only when it has changed', async () => {
  writeIndex('cached', { a: ['e1', time] });
  expect(await countOnDisk('cached')).toBe(1);
  const parse = vi.spyOn(JSON, 'parse');
  expect(await countOnDisk('cached')).toBe(1);
  expect(parse).not.toHaveBeenCalled();
  // The added entry changes the file's size, so the cached count is dropped even if the
  // modification time were the same.
  writeIndex('cached', { a: ['e1', time], b: ['e2', time] });
  expect(await countOnDisk('cached')).toBe(2);
});

it('reads a large index in parts, whatever its ids look like', async () => {
  // Holds quotes, brackets and a backslash, which would mislead a reader that looks for the ends
  // of entries without regard to JSON strings.
  const id = (n: number) => `${n}"],"{\\`;
  const entries = Array.from({ length: 10_000 }, (_, n) => [id(n), [id(n), time]]);
  writeIndex('large', Object.fromEntries(entries));
  const index = await readRecordIndex('large');
  expect(index.size).toBe(10_000);
  expect(index.get(id(9_999))).toMatchObject({ entityId: id(9_999), ts: time });
});
