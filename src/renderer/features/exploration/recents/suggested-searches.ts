/*
 * Derives searches to suggest from the recent entities, comparing them by a key made from their
 * params.
 */
import { searchKey } from '../../../../shared/batch-summary.ts';
import type { SearchParams } from '../../../../shared/entity-engine.ts';
import type { RecentEntityEntry, RecentSearchEntry } from '../../../../shared/ipc-contracts/recents.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { searchLabel } from '../../../lib/suggested-search.ts';

export interface SuggestedSearch {
  id: string;
  params: SearchParams;
  label: string;
}

/** The searches that would find the recent entities again, without those that were run already. */
export function suggestedSearches(
  entities: readonly RecentEntityEntry[],
  searches: readonly RecentSearchEntry[],
  config: SchemaConfig | null,
): SuggestedSearch[] {
  const known = new Set(searches.map(({ params }) => searchKey(params)));
  const suggested: SuggestedSearch[] = [];
  for (const { entityId, searchParams: params } of entities) {
    const key = params && searchKey(params);
    // Skips entities that were opened without a search, searches with an empty key, and those
    // already run or suggested.
    if (!params || !key || known.has(key)) continue;
    // Of several entities with the same search, the first in the list gives the suggestion its id.
    known.add(key);
    // Without a config the label stays empty, and the card puts a general title in its place.
    suggested.push({ id: `suggested:${entityId}`, params, label: config ? searchLabel(params, config) : '' });
  }
  return suggested;
}
