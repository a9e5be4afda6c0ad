import { type InfiniteData, type QueryKey, useInfiniteQuery } from '@tanstack/react-query';
import { useCallback, useMemo } from 'react';
import { type Client, useClient } from 'urql';
import type { UseCaseId } from '../../../shared/use-cases.ts';
import { toSearchParams } from '../../../shared/vandrel-adapters.ts';
import { lookupSearchQuery } from '../../../shared/vandrel-documents.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { useQuietChanges } from '../../lib/use-quiet-changes.ts';
import type { FoundEntity } from './found-entity.ts';

const PAGE_SIZE = 20;
const REFRESH_PAUSE_MS = 600;

/** The values to search for, each at its field's path. */
export type SearchParams = Readonly<Record<string, unknown>>;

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
  loadMore: () => void;
}

interface ResultPage {
  entities: readonly FoundEntity[];
  totalCount?: number | null;
}

/** Searches the local engine. What changes there meanwhile is found too, once its tab is shown. */
export function useLocalSearchResults(
  params: SearchParams | null,
  readyProfile: { id: string; useCaseId: UseCaseId } | null,
): SearchResults {
  const client = useClient();
  const isOn = params !== null && readyProfile !== null;
  const { results, refetch } = useSearchPages(['local', readyProfile?.id, params], isOn, (page) =>
    searchLocal(client, readyProfile?.useCaseId ?? 'person', params ?? {}, page),
  );
  useQuietChanges(REFRESH_PAUSE_MS, () => {
    if (isOn) void refetch();
  });
  return results;
}

/** Searches the connected instance. One that can't page answers everything at once. */
export function useExternalSearchResults(
  params: SearchParams | null,
  readyInstance: { id: string; canPage: boolean } | null,
): SearchResults {
  const { external } = vandrelBridge();
  const isOn = params !== null && readyInstance !== null;
  const ask = async (page: number) => {
    const answer = await external.search({ params: params ?? {}, page, pageSize: PAGE_SIZE });
    const found = answer as ResultPage;
    return readyInstance?.canPage ? found : { ...found, totalCount: found.entities.length };
  };
  return useSearchPages(['external', readyInstance?.id, params], isOn, ask).results;
}

async function searchLocal(
  client: Client,
  useCaseId: UseCaseId,
  params: SearchParams,
  page: number,
): Promise<ResultPage> {
  const input = { parameters: toSearchParams(params, useCaseId), page, pageSize: PAGE_SIZE };
  const { data, error } = await client
    .query<{ search: ResultPage }>(lookupSearchQuery(useCaseId), { input }, { requestPolicy: 'network-only' })
    .toPromise();
  if (!data) throw error ?? new Error('search returned no data');
  return data.search;
}

function useSearchPages(searchKey: QueryKey, isOn: boolean, ask: (page: number) => Promise<ResultPage>) {
  const { data, error, isFetching, isFetchingNextPage, hasNextPage, fetchNextPage, refetch } = useInfiniteQuery({
    queryKey: ['entity-search', ...searchKey],
    queryFn: ({ pageParam }) => ask(pageParam),
    initialPageParam: 1,
    getNextPageParam: nextPage,
    enabled: isOn,
    staleTime: 0,
    retry: false,
    refetchOnWindowFocus: false,
  });
  // A page asked for while all are read again waits for the next scroll: it would end their reading.
  const loadMore = useCallback(() => void fetchNextPage({ cancelRefetch: false }), [fetchNextPage]);
  const found = useMemo(() => foundEntities(isOn ? data : undefined), [isOn, data]);
  const results: SearchResults = {
    ...found,
    fetching: isFetching,
    fetchingMore: isFetchingNextPage,
    hasMore: isOn && hasNextPage,
    error: isOn ? error : null,
    loadMore,
  };
  return { results, refetch };
}

function nextPage(last: ResultPage, pages: readonly ResultPage[]): number | undefined {
  const total = last.totalCount ?? undefined;
  const loaded = pages.reduce((sum, { entities }) => sum + entities.length, 0);
  const isMore = total === undefined ? last.entities.length >= PAGE_SIZE : loaded < total && last.entities.length > 0;
  return isMore ? pages.length + 1 : undefined;
}

function foundEntities(data: InfiniteData<ResultPage> | undefined) {
  // What was joined or removed between two pages moves others from one to the next: each is listed once.
  const byId = new Map(data?.pages.flatMap(({ entities }) => entities).map((entity) => [entity.id, entity]));
  const reportedTotal = data?.pages.at(-1)?.totalCount ?? undefined;
  return { entities: [...byId.values()], totalCount: reportedTotal ?? byId.size, reportedTotal };
}
