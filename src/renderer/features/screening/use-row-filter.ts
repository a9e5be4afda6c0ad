import { skipToken, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { BatchSearchMetadata } from '../../../shared/batch-search.ts';
import type { FilterChip } from '../../../shared/column-profile.ts';
import { withQuickChip } from '../../components/rich-table/filter-changes.ts';
import type { TableSorting } from '../../components/rich-table/props.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ONCE_A_VISIT } from '../../lib/query-options.ts';
import { useLatestCallback } from '../../lib/use-latest-callback.ts';
import { CHANGED_FILTER } from './quick-filters.ts';
import { changedRowCount } from './vocabulary.ts';

export interface RowFilter {
  /** As typed, and what of it is searched for. */
  query: { text: string; term: string };
  chips: readonly FilterChip[];
  sort: TableSorting;
}

/** Rows with the most entities first, those without any last. */
export const HITS_FIRST: TableSorting = { column: 'entities', dir: 'desc' };
const NO_FILTER: RowFilter = { query: { text: '', term: '' }, chips: [], sort: HITS_FIRST };
const CHANGES_ONLY: RowFilter = { ...NO_FILTER, chips: withQuickChip([], CHANGED_FILTER) };

/**
 * What the user filters a run by. A run that was compared with the one before begins with its changes: until they are
 * known there is no filter.
 */
export function useRowFilter({ runId, list, outcome }: BatchSearchMetadata, changesOnly: boolean | undefined) {
  const isCompared = list?.previousRunId !== undefined;
  const { data, isPending } = useQuery({
    queryKey: ['changes-of-run', runId],
    queryFn: isCompared ? () => vandrelBridge().screeningLists.runDiff(runId) : skipToken,
    ...ONCE_A_VISIT,
  });
  const changedRows = data ? changedRowCount(data) : undefined;
  // A run that has ended early differs from the one before mostly in what was not searched.
  const showsChanges = changedRows !== undefined && (changesOnly ?? (outcome === 'complete' && changedRows > 0));
  const start = isCompared && isPending ? null : showsChanges ? CHANGES_ONLY : NO_FILTER;

  const [chosen, setChosen] = useState<RowFilter | null>(null);
  const changeFilter = useLatestCallback((change: (before: RowFilter) => Partial<RowFilter>) =>
    setChosen((before) => {
      const shown = before ?? start;
      return shown && { ...shown, ...change(shown) };
    }),
  );
  return { filter: chosen ?? start, changeFilter, changedRows };
}
