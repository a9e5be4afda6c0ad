/*
 * Connects a table's filter state to its owner in both directions: a ref handle passes filters in,
 * and an effect reports the remaining rows and chips.
 */
import { type Ref, useEffect, useEffectEvent, useImperativeHandle } from 'react';
import type { FilterReport, TableFilterHandle } from './props.ts';
import type { TableState } from './use-table-state.ts';

/** Lets the owner of a table set its filters, and tells what they leave. */
export function useFilterReports<Row>(
  table: TableState<Row>,
  filterRef: Ref<TableFilterHandle> | undefined,
  onFilterChange: ((filter: FilterReport<Row>) => void) | undefined,
): void {
  const { applyFilter, clearAll, filteredRows, chips, filtersActive } = table;
  useImperativeHandle(filterRef, () => ({ addFilter: applyFilter, clearFilters: clearAll }), [applyFilter, clearAll]);
  // An effect event calls the newest callback without being a dependency, so an owner that passes
  // a new function with each render causes no further reports.
  const report = useEffectEvent((filter: FilterReport<Row>) => onFilterChange?.(filter));
  useEffect(() => {
    if (!filteredRows) return;
    const shownChips = chips.map(({ field, op, values }) => ({ field, op, values }));
    report({ rows: filteredRows, chips: shownChips, active: filtersActive });
  }, [filteredRows, chips, filtersActive]);
}
