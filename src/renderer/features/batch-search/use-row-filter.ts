import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import type { BatchSearchMetadata } from '../../../shared/batch-search.ts';
import type { FilterChip } from '../../../shared/column-profile.ts';
import { withQuickChip } from '../../components/rich-table/filter-changes.ts';
import type { TableSorting } from '../../components/rich-table/props.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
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

/**
 * What the user filters a run by. A run that was compared with the one before begins with its changes: until they are
 * known there is no filter.
 */
export function useRowFilter({ runId, list, outcome }: BatchSearchMetadata, changesOnly: boolean | undefined) {
  const isCompared = list?.previousRunId !== undefined;
  const [filter, setFilter] = useState<RowFilter | null>(isCompared ? null : NO_FILTER);
  const [changedRows, setChangedRows] = useState<number>();

  const begin = useEffectEvent((changed: number | undefined) => {
    setChangedRows(changed);
    // A run that has ended early differs from the one before mostly in what was not searched.
    const showsChanges = changed !== undefined && (changesOnly ?? (outcome === 'complete' && changed > 0));
    setFilter(showsChanges ? { ...NO_FILTER, chips: withQuickChip([], CHANGED_FILTER) } : NO_FILTER);
  });
  useEffect(() => {
    if (!isCompared) return;
    let isWanted = true;
    vandrelBridge()
      .screeningLists.runDiff(runId)
      .catch((error) => {
        console.error('[batch-search] failed to read what has changed', error);
        return null;
      })
      .then((diff) => isWanted && begin(diff ? changedRowCount(diff) : undefined));
    return () => {
      isWanted = false;
    };
  }, [runId, isCompared]);

  const changeFilter = useCallback(
    (change: (before: RowFilter) => Partial<RowFilter>) =>
      setFilter((before) => before && { ...before, ...change(before) }),
    [],
  );
  return { filter, changeFilter, changedRows };
}
