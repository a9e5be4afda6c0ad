/*
 * Gives a table one kind of state whether it filters and sorts its rows itself or its caller does.
 * `useTableState` runs either way, since hooks can't be called conditionally, but for a remote
 * table it gets no rows, and its query and chips belong to the caller. The rows, profiles and
 * sorting in its result are then replaced by the caller's.
 */
import type { FilterChip } from '../../../shared/column-profile.ts';
import { firstSortDirOf } from './column.ts';
import type { RemoteTable, RichTableProps } from './props.ts';
import type { SearchNames } from './search-setup.ts';
import type { StateColumn } from './use-shown-rows.ts';
import { type TableState, useTableState } from './use-table-state.ts';

const NO_CHIPS: readonly FilterChip[] = [];

/** Whether typed filters, quick filters and charts can set chips. */
export function takesChips(remote: RemoteTable | undefined): boolean {
  // A remote table needs both the chips and their handler: with one missing, a chip that was set
  // could not be shown or not be passed on.
  return !remote || (remote.chips !== undefined && remote.onChipsChange !== undefined);
}

/** The state of a table that filters and sorts its rows itself, or of one whose caller does. */
export function useOwnOrRemoteState<Row>(
  { rows, remote, defaultSort, miniDiagrams }: RichTableProps<Row>,
  columns: readonly StateColumn<Row>[],
  { fields, aliases, fieldMatch, notSearched }: SearchNames<Row>,
): TableState<Row> {
  const table = useTableState({
    rows: remote ? undefined : rows,
    columns,
    fields,
    aliases,
    fieldMatch,
    notSearched,
    defaultSortKey: defaultSort?.column,
    defaultSortDir: defaultSort?.dir,
    firstSortDir: firstSortDirOf,
    profiles: miniDiagrams,
    query: remote && { value: remote.query, onChange: remote.onQueryChange },
    chips: remote && { value: remote.chips ?? NO_CHIPS, onChange: (chips) => remote.onChipsChange?.(chips) },
    expressions: takesChips(remote),
  });
  if (!remote) return table;
  const { sort, onSortChange } = remote;
  return {
    ...table,
    visible: rows,
    filteredRows: rows,
    profiles: remote.profiles ?? null,
    sortKey: sort.column,
    sortDir: sort.dir,
    // A second toggle of the sorted column flips its direction, so asc becomes desc. Another
    // column begins with its own first direction, and a key without a column with asc.
    toggleSort: (key) => {
      const column = columns.find(({ id }) => id === key);
      const flipped = sort.dir === 'asc' ? 'desc' : 'asc';
      onSortChange(key, sort.column === key ? flipped : column ? firstSortDirOf(column) : 'asc');
    },
    setSort: onSortChange,
    // Without a default sort there is nothing to return to, and the caller isn't called.
    resetSort: () => {
      if (defaultSort) onSortChange(defaultSort.column, defaultSort.dir);
    },
  };
}
