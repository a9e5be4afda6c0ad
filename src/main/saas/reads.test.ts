/*
 * Checks how many entries `allPages` returns, and after how many requests it stops, when a list is
 * cut into pages.
 */
import { expect, it, vi } from 'vitest';
import { allPages } from './reads.ts';

it.each([
  ['as many pages as it takes', { has: 45, total: 45 }, { read: 45, requests: 3 }],
  ['no further than the service gives', { has: 20, total: 60 }, { read: 20, requests: 2 }],
  ['500 entries at most', { has: 1000, total: 1000 }, { read: 500, requests: 25 }],
  ['nothing where there is nothing', { has: 0, total: 0 }, { read: 0, requests: 1 }],
])('reads %s', async (_case, { has, total }, { read, requests }) => {
  // `total` is only what the service claims: with 20 entries of 60, the second page comes back
  // empty and ends the reading.
  const readPage = vi.fn(async ({ page, pageSize }: { page: number; pageSize: number }) => ({
    entries: Array(has)
      .fill('entry')
      .slice((page - 1) * pageSize, page * pageSize),
    total,
  }));
  expect(await allPages('entries', readPage)).toHaveLength(read);
  expect(readPage).toHaveBeenCalledTimes(requests);
});
