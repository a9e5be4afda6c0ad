import { useEffect, useRef, useState } from 'react';
import type { RecentSearchEntry } from '../../../../shared/ipc-contracts/recents.ts';
import { useConnectionStorageKey } from '../../../connection/active-connection.ts';
import { useEntityEngine } from '../../../connection/use-entity-engine.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import type { SuggestedSearch } from './suggested-searches.ts';

const MAX_RECENT = 10;
const MAX_SUGGESTED = 3;

/** How many entities the searches on the start page would find, for those that nobody has counted yet. */
export function useSearchCounts(
  recent: readonly RecentSearchEntry[],
  suggested: readonly SuggestedSearch[],
): ReadonlyMap<string, number> {
  const engine = useEntityEngine();
  const storageKey = useConnectionStorageKey();
  const [counts, setCounts] = useState<ReadonlyMap<string, number>>(new Map());
  const asked = useRef(new Set<string>());

  useEffect(() => {
    if (!engine) return;
    let isShown = true;
    const countAll = async () => {
      const uncounted = recent.slice(0, MAX_RECENT).filter(({ resultCount }) => resultCount === undefined);
      // One at a time: a search that the user starts meanwhile waits for one of them at most.
      for (const search of [...uncounted, ...suggested.slice(0, MAX_SUGGESTED)]) {
        if (!isShown) return;
        if (asked.current.has(search.id)) continue;
        asked.current.add(search.id);
        const count = await engine.count(search.params).catch(() => undefined);
        if (count === undefined) continue;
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
  }, [recent, suggested, engine, storageKey]);
  return counts;
}
