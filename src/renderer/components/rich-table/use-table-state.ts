/*
 * Holds the query, chips and sort of a table and derives the rows and column profiles from them.
 * Query and chips live either here or with the caller, and both cases go through the same
 * operations. Text that reads as a filter expression is kept out of the plain search term;
 * committing it turns it into chips. Chips, term and sort column then go to `useShownRows`, whose
 * result also feeds the profiles. The operations read a ref, so they stay the same functions
 * across renders.
 */
import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { FilterChip, PickedBucket } from '../../../shared/column-profile.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import type { SortDir } from './column.ts';
import {
  chipsOfExpressions,
  type FilterNames,
  isQuickFilterOn,
  looksLikeExpression,
  withExpression,
  withFilterChange,
  withPickedBucket,
  withQuickChip,
} from './filter-changes.ts';
import type { FilterChange, QuickFilter } from './props.ts';
import type { SearchNames } from './search-setup.ts';
import { columnReaders } from './shown-value.ts';
import { type ColumnProfiles, type StateColumn, useColumnProfiles, useShownRows } from './use-shown-rows.ts';

/** `fields` and what else `useSearchSetup` returns may be handed on as they are. */
export interface TableStateOptions<Row>
  extends Pick<SearchNames<Row>, 'fields' | 'aliases' | 'fieldMatch' | 'notSearched'> {
  /** None for a table whose rows are filtered and sorted elsewhere. */
  rows?: readonly Row[] | undefined;
  /** With the match that typed filters shall get. */
  columns: readonly StateColumn<Row>[];
  /**
   * Null, or left out, means the given order.
   */
  defaultSortKey?: string | null | undefined;
  defaultSortDir?: SortDir | undefined;
  /**
   * Asked when another column than the current one is toggled; without it the first direction is
   * ascending.
   */
  firstSortDir?: ((column: StateColumn<Row>) => SortDir) | undefined;
  profiles?: boolean | undefined;
  /** The caller holds the search text, and is told what to search for beside it. */
  query?: { value: string; onChange: (text: string, term: string) => void } | undefined;
  /** The caller holds the chips. */
  chips?: { value: readonly FilterChip[]; onChange: (chips: FilterChip[]) => void } | undefined;
  /** Whether typed text may become chips. */
  expressions?: boolean | undefined;
}

export interface TableState<Row> extends FilterOperations {
  query: string;
  looksLikeExpression: boolean;
  filtersActive: boolean;
  chips: readonly FilterChip[];
  isQuickFilterOn: (filter: QuickFilter) => boolean;
  /** In the order shown; nothing while a large table is made ready. */
  visible: readonly Row[] | undefined;
  /** Those that pass, in the given order: the given list itself when all do. */
  filteredRows: readonly Row[] | undefined;
  profiles: ColumnProfiles | null;
  sortKey: string | null;
  sortDir: SortDir;
  toggleSort: (column: string) => void;
  setSort: (column: string, dir: SortDir) => void;
  resetSort: () => void;
}

/** They keep their identity. */
export interface FilterOperations {
  /**
   * A function gets the latest text, including changes of the same event that are not rendered
   * yet.
   */
  setQuery: (next: string | ((text: string) => string)) => void;
  /** Takes what is typed as a filter; false when there is nothing to take. */
  commitExpression: () => boolean;
  removeChip: (id: string) => void;
  toggleQuickFilter: (filter: QuickFilter) => void;
  /**
   * Replaces all chips and empties the text as well.
   */
  replaceFilters: (expressions: readonly string[]) => void;
  clearAll: () => void;
  applyFilter: (change: FilterChange) => void;
  pickBucket: (field: string, bucket: PickedBucket) => void;
}

/**
 * One shared list: a new empty array per render would build a new `TableIndex` each time.
 */
const NO_ROWS: readonly never[] = [];

/** Filters and sort of a table, and the rows that they leave. */
export function useTableState<Row>(options: TableStateOptions<Row>): TableState<Row> {
  const { rows = NO_ROWS, columns, fields, aliases, fieldMatch, notSearched, expressions = true } = options;
  const { defaultSortKey = null, defaultSortDir = 'asc', firstSortDir } = options;
  const [ownQuery, setOwnQuery] = useState('');
  const [ownChips, setOwnChips] = useState<readonly FilterChip[]>([]);
  // The caller's empty text counts as a value, so own state is used only when no `query` is handed
  // in.
  const query = options.query?.value ?? ownQuery;
  const chips = options.chips?.value ?? ownChips;
  const names: FilterNames = { columns, aliases, fieldMatch };
  const isExpression = (text: string) => expressions && looksLikeExpression(text, names);
  // "  graz " is searched as "graz", but an expression gives an empty term, so half-typed filters
  // don't hide rows as plain text would.
  const termOf = (text: string) => (isExpression(text) ? '' : text.trim());

  const operations = useFilterOperations({
    query,
    chips,
    names,
    expressions,
    showQuery: (text) => (options.query ? options.query.onChange(text, termOf(text)) : setOwnQuery(text)),
    // The caller gets a copy, so changing its array can't alter the list held in `latest`.
    showChips: (next) => (options.chips ? options.chips.onChange([...next]) : setOwnChips(next)),
  });

  // The defaults set the sort at the first render only; later ones take effect through
  // `resetSort`.
  const [sort, setSort] = useState({ key: defaultSortKey, dir: defaultSortDir });
  // A key that no column has falls back to the first column: with columns a and b, "x" sorts by a,
  // while `sortKey` still says "x". Without columns nothing is sorted.
  const sortColumn = sort.key === null ? undefined : (columns.find(({ id }) => id === sort.key) ?? columns[0]);
  const term = termOf(query);
  const formatters = useFormatters();
  // The list must keep its identity between renders, as the memos in `useShownRows` and the
  // counting of profiles depend on it. New formatters, as after a change of locale, rebuild it.
  const read = useMemo(
    () => columns.map((column) => ({ ...column, ...columnReaders(column, formatters) })),
    [columns, formatters],
  );
  const found = useShownRows({ rows, columns: read, fields, notSearched, chips, term, sortColumn, sortDir: sort.dir });
  const { shown } = found;
  const profiles = useColumnProfiles(found, read, (options.profiles ?? false) && options.rows !== undefined);

  return {
    ...operations,
    query,
    looksLikeExpression: isExpression(query),
    filtersActive: chips.length > 0 || query.trim() !== '',
    chips,
    isQuickFilterOn: (filter) => isQuickFilterOn(chips, filter),
    visible: shown?.visible,
    filteredRows: shown?.filteredRows,
    profiles,
    sortKey: sort.key,
    sortDir: sort.dir,
    toggleSort: (key) =>
      setSort((before) => {
        // The same column only flips: asc, desc, asc, with no unsorted step. Working on `before`
        // lets two toggles in one event both count.
        if (before.key === key) return { key, dir: before.dir === 'asc' ? 'desc' : 'asc' };
        const column = columns.find(({ id }) => id === key);
        // An unknown key, or no `firstSortDir`, ends at "asc".
        return { key, dir: (column && firstSortDir?.(column)) ?? 'asc' };
      }),
    setSort: (key, dir) => setSort({ key, dir }),
    resetSort: () => setSort({ key: defaultSortKey, dir: defaultSortDir }),
  };
}

interface FilterState {
  query: string;
  chips: readonly FilterChip[];
  names: FilterNames;
  expressions: boolean;
  showQuery: (text: string) => void;
  showChips: (chips: readonly FilterChip[]) => void;
}

function useFilterOperations(state: FilterState): FilterOperations {
  // Several changes in one event build on each other, before any of them is rendered.
  const latest = useRef(state);
  // Each commit puts the rendered state back into the ref, so changes made by the caller are seen
  // by the next operation.
  useLayoutEffect(() => {
    latest.current = state;
  });
  // No dependencies, so that the operations keep their identity; they must therefore read
  // everything through `latest`, never through `state`.
  return useMemo(() => {
    const setText = (query: string) => {
      // The ref is written before anybody is told, so a second change in the same event starts
      // from this text.
      latest.current = { ...latest.current, query };
      latest.current.showQuery(query);
    };
    const setChips = (chips: readonly FilterChip[]) => {
      // The same list, or empty after empty, is no change and calls nobody. From one chip to none
      // the sum is 1, so that goes through.
      if (chips === latest.current.chips || chips.length + latest.current.chips.length === 0) return;
      latest.current = { ...latest.current, chips };
      latest.current.showChips(chips);
    };
    return {
      setQuery: (next) => setText(typeof next === 'string' ? next : next(latest.current.query)),
      commitExpression: () => {
        const { query, chips, names, expressions } = latest.current;
        const next = expressions ? withExpression(chips, query, names) : undefined;
        // The text stays as typed when it yields no chips, so the user can go on editing it.
        if (!next) return false;
        setChips(next);
        setText('');
        return true;
      },
      // An unknown id still gives a new list, so the caller is told as long as there are chips.
      removeChip: (id) => setChips(latest.current.chips.filter((chip) => chip.id !== id)),
      toggleQuickFilter: (filter) => setChips(withQuickChip(latest.current.chips, filter)),
      replaceFilters: (expressions) => {
        setChips(chipsOfExpressions(expressions, latest.current.names));
        setText('');
      },
      clearAll: () => {
        setText('');
        setChips([]);
      },
      applyFilter: (change) => setChips(withFilterChange(latest.current.chips, change, latest.current.names)),
      pickBucket: (field, bucket) => setChips(withPickedBucket(latest.current.chips, field, bucket)),
    };
  }, []);
}
