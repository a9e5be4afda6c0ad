// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { useMemo, useState } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import type { RecentSearchEntry, RecentSearchInput } from '../../../../shared/ipc-contracts/recents.ts';
import { saveRecentSearch } from '../../../../shared/recent-searches.ts';
import { type TabSearch, useSaveRecentSearch } from './use-save-recent-search.ts';

afterEach(cleanup);

interface Shown {
  city: string;
  total?: number;
  stored?: TabSearch | undefined;
}

/**
 * Plays the part of the tab: it holds the tab's search as state and gives it back to the hook
 * after each change. The memo keeps the params the same object as long as the city is the same, as
 * the hook's save effect depends on them.
 */
function useTab({ city, total, stored }: Shown) {
  const params = useMemo(() => ({ city }), [city]);
  const [tabSearch, onTabSearchChange] = useState(stored);
  return useSaveRecentSearch({ params, label: city, total, storageKey: 'p', tabSearch, onTabSearchChange });
}

/** A tab that searches, and the searches that the main process has kept of it. */
function searchTab(stored?: TabSearch) {
  let kept: RecentSearchEntry[] = [];
  // Numbers the ids, so the first search saved gets s1; it also serves as the timestamp.
  let saves = 0;
  vi.stubGlobal('vandrel', {
    recents: {
      async save(_key: string, search: RecentSearchInput) {
        // Throws before anything is kept, to stand for a save that fails.
        if (search.label === 'unreadable') throw new Error('no disk');
        kept = saveRecentSearch(kept, search, `s${++saves}`, saves);
        return kept[0];
      },
      async setResultCount(_key: string, id: string, resultCount: number) {
        kept = kept.map((entry) => (entry.id === id ? { ...entry, resultCount } : entry));
      },
    },
  });
  // The first render already searches for Kiel, before a test calls search.
  const hook = renderHook(useTab, { initialProps: { city: 'Kiel', stored } as Shown });
  return {
    // The async act lets the queued saves and counts finish before the test goes on.
    search: (city: string, total?: number) =>
      act(async () => hook.rerender(total === undefined ? { city } : { city, total })),
    open: () => act(async () => hook.result.current()),
    kept: () => kept.map(({ label, resultCount }) => [label, resultCount]),
  };
}

it('keeps one search of a tab until a result is opened, then begins the next one', async () => {
  const { search, open, kept } = searchTab();
  await search('Kiel', 3);
  // No total yet, as while a search is running. Bonn is saved under the id of Kiel and so replaces
  // it.
  await search('Bonn');
  await search('Bonn', 5);
  expect(kept()).toEqual([['Bonn', 5]]);
  // Marks the search as final, so Ulm is saved without an id and gets an entry of its own.
  await open();
  await search('Ulm', 7);
  expect(kept()).toEqual([
    ['Ulm', 7],
    ['Bonn', 5],
  ]);
});

it('gives no search the count of another, and saves nothing when a tab is restored', async () => {
  const { search, kept } = searchTab();
  await search('Kiel', 3);
  // The failed save leaves the key of Kiel in place, so the count 9 matches no saved search and is
  // dropped.
  await search('unreadable', 9);
  expect(kept()).toEqual([['Kiel', 3]]);

  // With a stored search, the hook takes the params of its first render as already saved. Nothing
  // is written for Kiel, and the count finds no entry to change.
  const restored = searchTab({ id: 's1' });
  await restored.search('Kiel', 3);
  expect(restored.kept()).toEqual([]);
});
