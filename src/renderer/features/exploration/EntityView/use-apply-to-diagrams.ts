import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useConnectionStorageKey } from '../../../lib/active-connection.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';

/** Whether diagrams show only what the records table is filtered to: one switch for all entities of a connection. */
export function useApplyToDiagrams(): [applies: boolean, change: (applies: boolean) => void] {
  const storageKey = useConnectionStorageKey();
  const queryClient = useQueryClient();
  const queryKey = ['apply-filter-to-diagrams', storageKey];
  const { data: applies = true } = useQuery({
    queryKey,
    queryFn: () => vandrelBridge().applyFilterToDiagrams.get(storageKey!),
    enabled: storageKey !== null,
    staleTime: Number.POSITIVE_INFINITY,
  });
  const change = (next: boolean) => {
    // What is stored may still be on its way here, and is older.
    void queryClient.cancelQueries({ queryKey });
    queryClient.setQueryData(queryKey, next);
    if (storageKey)
      void vandrelBridge()
        .applyFilterToDiagrams.set(storageKey, next)
        .catch(() => {}); // it holds until the page closes
  };
  return [applies, change];
}
