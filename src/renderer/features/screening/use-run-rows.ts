import { keepPreviousData, skipToken, useInfiniteQuery, useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { BatchSearchMetadata, BatchSearchRow } from '../../../shared/batch-search.ts';
import type { BatchSearchPage, BatchSearchView } from '../../../shared/batch-search-table.ts';
import { ANY_FIELD, type FilterChip } from '../../../shared/column-profile.ts';
import type { BatchSearchRowsRequest } from '../../../shared/ipc-contracts/screening.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ipcErrorMessage } from '../../lib/ipc-error-message.ts';
import { ONCE_A_VISIT } from '../../lib/query-options.ts';
import { useLastKnown } from '../../lib/use-last-known.ts';
import { useSettled } from '../../lib/use-settled.ts';
import { askOfRun } from './held-run.ts';
import type { RowFilter } from './use-row-filter.ts';

const PAGE = 200;
/** A word that is being typed asks once. */
const QUIET_MS = 150;

const NONE: readonly BatchSearchRow[] = [];

/**
 * The rows of a run that pass a filter, as many as have been asked for, and what the whole run amounts to. Nothing is
 * read while there is no filter yet.
 */
export function useRunRows(run: BatchSearchMetadata, filter: RowFilter | null) {
  const { runId } = run;
  const { chips, sort, query } = filter ?? {};
  const request = useMemo(
    () => chips && sort && { runId, limit: PAGE, chips: withTerm(chips, query?.term ?? ''), sort },
    [runId, chips, sort, query?.term],
  );
  const asked = useSettled(request, QUIET_MS);
  const read = (page: BatchSearchRowsRequest) => askOfRun(run, () => vandrelBridge().batchSearch.rows(page));
  const {
    data: answer,
    error,
    hasNextPage,
    isFetchingNextPage,
    fetchNextPage,
  } = useInfiniteQuery({
    queryKey: ['run-rows', asked],
    queryFn: asked
      ? async ({ pageParam: offset }) => ({
          ...(await read({ ...asked, offset, ...(offset === 0 && { withProfiles: true }) })),
          isFiltered: asked.chips.length > 0,
        })
      : skipToken,
    initialPageParam: 0,
    getNextPageParam: ({ total }, pages) => {
      const loaded = pages.reduce((sum, { rows }) => sum + rows.length, 0);
      return loaded < total ? loaded : undefined;
    },
    // What is on screen stays until the answer to the next filter is there.
    placeholderData: keepPreviousData,
    ...ONCE_A_VISIT,
  });
  const data = useLastKnown(answer);
  const first = data?.pages[0];
  const view = useMemo(() => first && viewOf(first), [first]);
  const rows = useMemo(() => data?.pages.flatMap((page) => page.rows) ?? NONE, [data]);

  const isFiltered = first?.isFiltered ?? false;
  const unfiltered = useLastKnown(isFiltered ? undefined : view);
  const { data: wholeRun } = useQuery({
    queryKey: ['whole-run', runId],
    queryFn: async () => viewOf(await read({ runId, offset: 0, limit: 1, withProfiles: true })),
    enabled: isFiltered && !unfiltered,
    ...ONCE_A_VISIT,
  });
  return {
    rows,
    /** How many pass the filter. */
    total: first?.total ?? 0,
    /** What they amount to; null before the first answer. */
    view: view ?? null,
    isFiltered,
    runView: unfiltered ?? wholeRun ?? null,
    error: error && ipcErrorMessage(error),
    isLoadingMore: isFetchingNextPage,
    loadMore: () => void (hasNextPage && !isFetchingNextPage && fetchNextPage()),
  };
}

/** What is typed filters beside the chips. */
function withTerm(chips: readonly FilterChip[], term: string): FilterChip[] {
  return term === '' ? [...chips] : [...chips, { id: '__q', field: ANY_FIELD, op: '=', values: [term] }];
}

function viewOf({ columns, profiles, counts, shared, sharedRows = 0 }: BatchSearchPage): BatchSearchView | null {
  return columns && profiles && counts && shared ? { columns, profiles, counts, shared, sharedRows } : null;
}
