import { type QueryKey, skipToken, useQuery, useQueryClient } from '@tanstack/react-query';

interface Store<T> {
  read: () => Promise<T>;
  write: (value: T) => Promise<unknown>;
}

/**
 * A value that the main process keeps and only the page changes; `undefined` until it is there. What is chosen holds in
 * all views at once, and until the page closes even where it can't be stored: without a store it always does.
 */
export function useStoredValue<T>(queryKey: QueryKey, store: Store<T> | null): [T | undefined, (next: T) => void] {
  const queryClient = useQueryClient();
  const { data } = useQuery({
    queryKey,
    queryFn: store ? store.read : skipToken,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: Number.POSITIVE_INFINITY,
    retry: false,
  });
  const change = (next: T) => {
    // What is stored may still be on its way here, and is older.
    void queryClient.cancelQueries({ queryKey });
    queryClient.setQueryData(queryKey, next);
    store?.write(next).catch((error) => console.error(`Failed to store ${queryKey[0]}:`, error));
  };
  return [data, change];
}
