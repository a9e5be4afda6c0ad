/*
 * Reads the rows of a run over the bridge for a filter that may change while it is typed. A
 * changed filter leads, after a short pause, to a read of the first page with its profiles, and
 * loadMore appends later pages to what is held. Where that first answer was for a filtered run, a
 * second effect reads the view of the whole run. The round number is shared by the first read and
 * loadMore, so that a late answer to an earlier filter is dropped.
 */
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import type { BatchSearchMetadata, BatchSearchRow } from '../../../shared/batch-search.ts';
import type { BatchSearchPage, BatchSearchView } from '../../../shared/batch-search-table.ts';
import { ANY_FIELD, type FilterChip } from '../../../shared/column-profile.ts';
import type { BatchSearchRowsRequest } from '../../../shared/ipc-contracts/screening.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ipcErrorMessage } from '../../lib/ipc-error-message.ts';
import { askOfRun } from './held-run.ts';
import type { RowFilter } from './use-row-filter.ts';

const PAGE = 200;
/** A word that is being typed asks once. */
const QUIET_MS = 150;

interface FoundRows {
  rows: readonly BatchSearchRow[];
  /** How many pass the filter. */
  total: number;
  /** What they amount to; null before the first answer. */
  view: BatchSearchView | null;
  isFiltered: boolean;
}

/**
 * The rows of a run that pass a filter, as many as have been asked for, and what the whole run amounts to. Nothing is
 * read while there is no filter yet.
 */
export function useRunRows(run: BatchSearchMetadata, filter: RowFilter | null) {
  const { runId } = run;
  const [found, setFound] = useState<FoundRows>({ rows: [], total: 0, view: null, isFiltered: false });
  const [runView, setRunView] = useState<BatchSearchView | null>(null);
  const [error, setError] = useState<string | null>(null);
  const [isLoadingMore, setIsLoadingMore] = useState(false);
  /** Answers to an earlier filter are wanted no more. */
  const round = useRef(0);

  // All three are undefined while the filter is null, which leaves the request undefined: then
  // neither the effect nor loadMore reads anything.
  const { chips, sort, query } = filter ?? {};
  const read = useCallback(
    (request: BatchSearchRowsRequest) => askOfRun(run, () => vandrelBridge().batchSearch.rows(request)),
    [run],
  );
  // Depends on the term and not on the text, so typing that leaves the term as it was causes no
  // new read.
  const request = useMemo(
    () => chips && sort && { runId, limit: PAGE, chips: withTerm(chips, query?.term ?? ''), sort },
    [runId, chips, sort, query?.term],
  );
  useEffect(() => {
    if (!request) return;
    // The cleanup raises the number too: a read that holds 5 finds 6 after a change of filter,
    // even before the next read has begun, and its answer is left out.
    const current = ++round.current;
    const timer = setTimeout(async () => {
      try {
        const page = await read({ ...request, offset: 0, withProfiles: true });
        if (round.current !== current) return;
        const view = viewOf(page);
        const isFiltered = request.chips.length > 0;
        setFound({ rows: page.rows, total: page.total, view, isFiltered });
        // Without chips or a term the page describes the whole run, which spares the separate read
        // below.
        if (!isFiltered) setRunView(view);
        setError(null);
      } catch (failure) {
        if (round.current === current) setError(ipcErrorMessage(failure));
      }
    }, QUIET_MS);
    return () => {
      clearTimeout(timer);
      round.current++;
    };
  }, [request, read]);

  const needsRunView = found.isFiltered && runView === null;
  useEffect(() => {
    if (!needsRunView) return;
    let isWanted = true;
    // Sends no chips and asks for one row, since only the view is used. A failure is logged and
    // leaves the rows on screen as they are.
    read({ runId, offset: 0, limit: 1, withProfiles: true })
      .then((page) => isWanted && setRunView(viewOf(page)))
      .catch((failure) => console.error('[batch-search] failed to read the whole run', failure));
    return () => {
      isWanted = false;
    };
  }, [runId, read, needsRunView]);

  const loadMore = async () => {
    const offset = found.rows.length;
    // The rows held give the next offset: with 450 in total the reads start at 200 and 400, and at
    // 450 there is nothing more to ask for.
    if (!request || isLoadingMore || offset >= found.total) return;
    const current = round.current;
    setIsLoadingMore(true);
    try {
      const { rows } = await read({ ...request, offset });
      if (round.current !== current) return;
      // Appends only to a list as long as it was when asked; otherwise rows could appear twice or
      // leave a gap.
      setFound((latest) => (latest.rows.length === offset ? { ...latest, rows: [...latest.rows, ...rows] } : latest));
    } catch (failure) {
      console.error('[batch-search] failed to load more rows', failure);
    } finally {
      setIsLoadingMore(false);
    }
  };
  return { ...found, runView, error, isLoadingMore, loadMore };
}

/** What is typed filters beside the chips. */
function withTerm(chips: readonly FilterChip[], term: string): FilterChip[] {
  return term === '' ? [...chips] : [...chips, { id: '__q', field: ANY_FIELD, op: '=', values: [term] }];
}

function viewOf({ columns, profiles, counts, shared, sharedRows = 0 }: BatchSearchPage): BatchSearchView | null {
  return columns && profiles && counts && shared ? { columns, profiles, counts, shared, sharedRows } : null;
}
