/*
 * Checks how a search enters the recent list: which id and result count it takes, which older
 * entries give way, and where the list ends. The cases share one list of two entries, which saving
 * leaves unchanged.
 */
import { expect, it } from 'vitest';
import type { RecentSearchEntry } from './ipc-contracts/recents.ts';
import { saveRecentSearch } from './recent-searches.ts';

const recents: RecentSearchEntry[] = [
  { id: 'tab', params: { lastName: 'Berg' }, label: 'Berg', timestamp: 2, resultCount: 9 },
  {
    id: 'old',
    params: { firstName: 'Anna', address: { city: 'Bonn', country: 'DE' } },
    label: 'Anna',
    timestamp: 1,
    resultCount: 4,
  },
];
/**
 * Equal to the parameters of 'old' except for the order of members, which must not matter to the
 * comparison.
 */
const anna = { address: { country: 'DE', city: 'Bonn' }, firstName: 'Anna' };

it.each([
  [
    'an equal search is lifted with its count',
    { params: anna, label: 'A' },
    [
      ['old', 4],
      ['tab', 9],
    ],
  ],
  ['it also replaces the entry of the tab', { id: 'tab', params: anna, label: 'A' }, [['old', 4]]],
  [
    'a changed search keeps its tab entry without the count',
    { id: 'tab', params: { email: 'x' }, label: 'x' },
    [
      ['tab', undefined],
      ['old', 4],
    ],
  ],
  [
    'a new search comes first',
    { params: { email: 'x' }, label: 'x' },
    [
      ['new', undefined],
      ['tab', 9],
      ['old', 4],
    ],
  ],
])('%s', (_case, search, expected) => {
  // 'new' is used as the id only when neither an equal search nor the tab's entry supplies one.
  const saved = saveRecentSearch(recents, search, 'new', 3);
  expect(saved.map(({ id, resultCount }) => [id, resultCount])).toEqual(expected);
  expect(saved[0]).toMatchObject({ label: search.label, timestamp: 3 });
});

it('keeps twenty searches', () => {
  let list: RecentSearchEntry[] = [];
  // The ids run from 0 to 20, so the last save pushes out '0' and '1' becomes the oldest.
  for (let i = 0; i < 21; i++) list = saveRecentSearch(list, { params: { i }, label: '' }, `${i}`, i);
  expect([list.length, list.at(-1)?.id]).toEqual([20, '1']);
});
