/*
 * Runs the listing, type-ahead and file naming functions on small made-up entries, without a file
 * system or a dialog. The listing cases share one folder and lay their own options over `plain`,
 * so each names just what it changes.
 */
import { expect, it } from 'vitest';
import type { FolderEntry } from '../../shared/wire/file-dialog.ts';
import { entryStartingWith, type ListOptions, shownEntries, withExtension } from './shown-entries.ts';

function entry(name: string, more: Partial<FolderEntry> = {}): FolderEntry {
  return { name, path: `/${name}`, isFolder: false, isHidden: name.startsWith('.'), size: 1, modifiedAt: 1, ...more };
}

/**
 * The order given here is unsorted on purpose of the cases: 2 must come before 10 despite the
 * differing case, and Ä before P. Sizes 9 and 5 set the order by size, where the folders still go
 * by name, ascending.
 */
const entries = [
  entry('part 10.csv', { size: 5 }),
  entry('Part 2.CSV', { size: 9, modifiedAt: 3 }),
  entry('Ärzte.xlsx'),
  entry('zoo', { isFolder: true }),
  entry('.cache', { isFolder: true }),
  entry('Bilder', { isFolder: true }),
  entry('.hidden.csv'),
];
const csv = { name: 'CSV', extensions: ['csv'] };
const plain: ListOptions = {
  filter: undefined,
  onlyFolders: false,
  showsHidden: false,
  order: { by: 'name', isDescending: false },
  language: 'de',
};

it.each<[string, Partial<ListOptions>, string[]]>([
  ['by name, numbers by value', {}, ['Bilder', 'zoo', 'Ärzte.xlsx', 'Part 2.CSV', 'part 10.csv']],
  ['of one type', { filter: csv }, ['Bilder', 'zoo', 'Part 2.CSV', 'part 10.csv']],
  ['only folders, hidden ones too', { onlyFolders: true, showsHidden: true }, ['.cache', 'Bilder', 'zoo']],
  [
    'the biggest first',
    { filter: csv, order: { by: 'size', isDescending: true } },
    ['Bilder', 'zoo', 'Part 2.CSV', 'part 10.csv'],
  ],
])('lists a folder %s', (_case, options, names) => {
  expect(shownEntries(entries, { ...plain, ...options }).map(({ name }) => name)).toEqual(names);
});

it('finds the entry that is being typed, round the end of the list', () => {
  const list = ['alpha', 'beta', 'Bravo'].map((name) => entry(name));
  // From index 2, "b" finds "Bravo" at once although "beta" stands earlier in the list; "x" tries
  // all three and gives -1.
  expect(['b', 'br', 'x'].map((text) => entryStartingWith(list, text, 2))).toEqual([2, 2, -1]);
  // "Bravo" at 2 fails, then (2 + 1) % 3 leads to "alpha" at 0.
  expect(entryStartingWith(list, 'a', 2)).toBe(0);
});

it.each([
  ['people', 'people.csv'],
  ['people.CSV', 'people.CSV'],
  ['Customers 12.2026', 'Customers 12.2026.csv'],
  ['people.txt', 'people.txt'],
])('saves "%s" as "%s"', (typed, name) => {
  expect(withExtension(typed, csv)).toBe(name);
  expect(withExtension(typed, undefined)).toBe(typed);
});
