import { searchKey } from './batch-summary.ts';
import type { RecentSearchEntry, RecentSearchInput } from './ipc-contracts/recents.ts';

const RECENT_SEARCHES_CAP = 20;

/**
 * A search equal to an older one lifts that entry to the top; a changed search replaces the entry that its tab owns.
 * Returns the new list, the saved entry first.
 */
export function saveRecentSearch(
  recents: readonly RecentSearchEntry[],
  search: RecentSearchInput,
  newId: string,
  now: number,
): [RecentSearchEntry, ...RecentSearchEntry[]] {
  const key = searchKey(search.params);
  const same = recents.find((entry) => searchKey(entry.params) === key);
  const own = search.id === undefined ? undefined : recents.find((entry) => entry.id === search.id);
  const saved: RecentSearchEntry = {
    id: same?.id ?? own?.id ?? newId,
    params: search.params,
    label: search.label,
    timestamp: now,
    // The count of the tab's former search says nothing about the new one.
    ...(same?.resultCount !== undefined && { resultCount: same.resultCount }),
  };
  const others = recents.filter((entry) => entry.id !== saved.id && entry !== own);
  return [saved, ...others.slice(0, RECENT_SEARCHES_CAP - 1)];
}
