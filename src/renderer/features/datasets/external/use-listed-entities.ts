import { skipToken, useInfiniteQuery, useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { EntityListRow } from '../../../../shared/external-datasets.ts';
import type { OverlapRegion } from '../../../../shared/ipc-contracts/external.ts';
import type { SortDir } from '../../../components/rich-table/column.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { ONCE_A_VISIT } from '../../../lib/query-options.ts';
import { useLastKnown } from '../../../lib/use-last-known.ts';
import { useSettled } from '../../../lib/use-settled.ts';

/** Rows that come at a time. */
export const CHUNK = 25;
const TYPING_MS = 300;
const NONE: readonly EntityListRow[] = [];

export interface ListedEntitiesOptions {
  instanceId: string;
  listKey: string;
  /** By size; a region is always read from its largest entity on. */
  dir: SortDir;
  region: OverlapRegion | undefined;
  /** What the ids have to hold; all do when it is empty. */
  term: string;
}

/** What the main process finds in its list: page by page or, for a text, the first ones with it. */
export function useListedEntities({ instanceId, listKey, dir, region, term }: ListedEntitiesOptions) {
  const { datasets } = vandrelBridge().external;
  const list = ['external-datasets', instanceId, listKey];
  const pages = useInfiniteQuery({
    queryKey: [...list, 'pages', region ?? dir],
    queryFn: ({ pageParam: offset }) =>
      region ? datasets.regionPage({ region, offset, limit: CHUNK }) : datasets.page({ offset, limit: CHUNK, dir }),
    initialPageParam: 0,
    getNextPageParam: ({ hasMore, offset, rows }) => (hasMore && rows.length > 0 ? offset + rows.length : undefined),
    // Comparing all rows with themselves at each page would take longer with each.
    structuralSharing: false,
    meta: { failure: '[external-datasets] failed to load page' },
    ...ONCE_A_VISIT,
  });
  const typed = useSettled(term, TYPING_MS);
  const query = term && typed;
  const filter = useQuery({
    queryKey: [...list, 'filter', query, region],
    queryFn: query ? () => datasets.filter({ query, region }) : skipToken,
    meta: { failure: '[external-datasets] filter failed' },
    ...ONCE_A_VISIT,
  });

  const held = useMemo(() => pages.data?.pages.flatMap(({ rows }) => rows) ?? NONE, [pages.data]);
  const found = filter.data?.rows ?? NONE;
  const isReversed = dir === 'asc' && !region;
  const matches = useMemo(() => (isReversed ? found.toReversed() : found), [found, isReversed]);
  const total = pages.data?.pages.at(-1)?.totalCount;
  const isFiltered = query !== '';
  const shown = isFiltered ? filter : pages;
  return {
    entities: isFiltered ? matches : held,
    isLoading: shown.isFetching && (isFiltered || !pages.isFetchingNextPage),
    hasFailed: shown.isError && shown.data === undefined,
    retry: () => void shown.refetch(),
    /** All that the list holds, once that is known. */
    listTotal: useLastKnown(region ? undefined : total),
    /** The region holds at least so many. */
    regionTotal: (region && total) ?? 0,
    isFiltered,
    /** More match than are shown. */
    isTruncated: isFiltered && filter.data?.truncated === true,
    /** Another text is being typed. */
    isTyping: term !== query,
    hasMore: !isFiltered && pages.hasNextPage,
    isLoadingMore: pages.isFetchingNextPage,
    hasFailedToLoadMore: pages.isFetchNextPageError,
    loadMore: () => void pages.fetchNextPage({ cancelRefetch: false }),
  };
}
