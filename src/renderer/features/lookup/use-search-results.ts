import { type InfiniteData, useInfiniteQuery } from '@tanstack/react-query';
import { useCallback, useMemo } from 'react';
import type { FoundEntity, SearchPage, SearchParams } from '../../../shared/entity-engine.ts';
import { useConnectionStorageKey } from '../../connection/active-connection.ts';
import { engineQueryKey } from '../../connection/use-engine-query.ts';
import { useEntityEngine } from '../../connection/use-entity-engine.ts';
import { useQuietChanges } from '../../connection/use-quiet-changes.ts';
import { EACH_VISIT } from '../../lib/query-options.ts';

const PAGE_SIZE = 20;
const REFRESH_PAUSE_MS = 600;

export interface SearchResults {
  entities: readonly FoundEntity[];
  /** As many as were loaded, where the engine doesn't tell. */
  totalCount: number;
  reportedTotal: number | undefined;
  fetching: boolean;
  /** Further ones are fetched for those that are shown. */
  fetchingMore: boolean;
  hasMore: boolean;
  error: { message: string } | null;
  retry: () => void;
  loadMore: () => void;
}

/** Searches what is connected; null searches nothing. What changes there meanwhile is found too, once its tab is shown. */
export function useSearchResults(params: SearchParams | null): SearchResults {
  const engine = useEntityEngine();
  const storageKey = useConnectionStorageKey();
  const isOn = params !== null && engine !== null;
  const { data, error, isFetching, isFetchingNextPage, hasNextPage, fetchNextPage, refetch } = useInfiniteQuery({
    queryKey: engineQueryKey(storageKey, ['search', params]),
    queryFn: ({ pageParam, signal }) => engine!.search(params!, { page: pageParam, pageSize: PAGE_SIZE, signal }),
    initialPageParam: 1,
    getNextPageParam: nextPage,
    enabled: isOn,
    ...EACH_VISIT,
  });
  useQuietChanges(REFRESH_PAUSE_MS, () => {
    if (isOn) void refetch();
  });
  // A page asked for while all are read again waits for the next scroll: it would end their reading.
  const loadMore = useCallback(() => void fetchNextPage({ cancelRefetch: false }), [fetchNextPage]);
  const found = useMemo(() => foundEntities(data), [data]);
  return {
    ...found,
    fetching: isFetching,
    fetchingMore: isFetchingNextPage,
    hasMore: isOn && hasNextPage,
    error,
    retry: () => void refetch(),
    loadMore,
  };
}

function nextPage(last: SearchPage, pages: readonly SearchPage[]): number | undefined {
  const total = last.totalCount ?? undefined;
  const loaded = pages.reduce((sum, { entities }) => sum + entities.length, 0);
  const isMore = total === undefined ? last.entities.length >= PAGE_SIZE : loaded < total && last.entities.length > 0;
  return isMore ? pages.length + 1 : undefined;
}

function foundEntities(data: InfiniteData<SearchPage> | undefined) {
  // What was joined or removed between two pages moves others from one to the next: each is listed once.
  const byId = new Map(data?.pages.flatMap(({ entities }) => entities).map((entity) => [entity.id, entity]));
  const reportedTotal = data?.pages.at(-1)?.totalCount ?? undefined;
  return { entities: [...byId.values()], totalCount: reportedTotal ?? byId.size, reportedTotal };
}
