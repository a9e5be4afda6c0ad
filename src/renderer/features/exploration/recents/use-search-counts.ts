import { useEffect, useRef, useState } from 'react';
import { type Client, useClient } from 'urql';
import type { RecentSearchEntry } from '../../../../shared/ipc-contracts/recents.ts';
import { toSearchParams } from '../../../../shared/vandrel-adapters.ts';
import { SEARCH_COUNT_QUERY } from '../../../../shared/vandrel-documents.ts';
import { type ActiveConnection, useActiveConnection, useConnectionStorageKey } from '../../../lib/active-connection.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import type { SearchParams } from '../../lookup/use-search-results.ts';
import type { SuggestedSearch } from './suggested-searches.ts';

const MAX_RECENT = 10;
const MAX_SUGGESTED = 3;

/** How many entities the searches on the start page would find, for those that nobody has counted yet. */
export function useSearchCounts(
  recent: readonly RecentSearchEntry[],
  suggested: readonly SuggestedSearch[],
): ReadonlyMap<string, number> {
  const connection = useActiveConnection();
  const storageKey = useConnectionStorageKey();
  const client = useClient();
  const [counts, setCounts] = useState<ReadonlyMap<string, number>>(new Map());
  const asked = useRef(new Set<string>());

  useEffect(() => {
    if (connection.kind === 'none' || !connection.ready) return;
    let isShown = true;
    const countAll = async () => {
      const uncounted = recent.slice(0, MAX_RECENT).filter(({ resultCount }) => resultCount === undefined);
      // One at a time: a search that the user starts meanwhile waits for one of them at most.
      for (const search of [...uncounted, ...suggested.slice(0, MAX_SUGGESTED)]) {
        if (!isShown) return;
        if (asked.current.has(search.id)) continue;
        asked.current.add(search.id);
        const count = await countResults(connection, client, search.params).catch(() => undefined);
        if (typeof count !== 'number' || !Number.isInteger(count) || count < 0) continue;
        setCounts((before) => new Map(before).set(search.id, count));
        if (storageKey && 'timestamp' in search) {
          await vandrelBridge()
            .recents.setResultCount(storageKey, search.id, count)
            .catch(() => {});
        }
      }
    };
    void countAll();
    return () => {
      isShown = false;
    };
  }, [recent, suggested, connection, storageKey, client]);
  return counts;
}

async function countResults(connection: ActiveConnection, client: Client, params: SearchParams): Promise<unknown> {
  if (connection.kind !== 'local') {
    const answer = await vandrelBridge().external.search({ params, page: 1, pageSize: 1 });
    return (answer as { totalCount?: number | null }).totalCount;
  }
  const input = { parameters: toSearchParams(params, connection.profile.useCaseId), page: 1, pageSize: 1 };
  const { data } = await client
    .query<{ search: { totalCount: number } }>(SEARCH_COUNT_QUERY, { input }, { requestPolicy: 'network-only' })
    .toPromise();
  return data?.search.totalCount;
}
