import { useEffect, useLayoutEffect, useMemo, useReducer, useRef, useState } from 'react';
import { ANY_FIELD, type ColumnProfile, type FilterChip, TableIndex } from '../../../shared/column-profile.ts';
import { Turns } from '../../../shared/turns.ts';
import { afterPaint } from '../../lib/after-paint.ts';
import { columnMatch, type RichTableColumn, type SortDir } from './column.ts';
import type { SearchField } from './props.ts';
import type { ColumnReaders } from './shown-value.ts';

/** So few rows are read, sorted and searched in no time; more of them are made ready after what they wait for is drawn. */
const FEW_ROWS = 2000;

/** How all tables of records sort their texts: "2" before "10", "É" like "e". */
export const RECORD_COLLATOR = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

export type StateColumn<Row> = Pick<
  RichTableColumn<Row>,
  'id' | 'label' | 'kind' | 'match' | 'getValue' | 'display' | 'decimals'
>;

export type ReadColumn<Row> = StateColumn<Row> & ColumnReaders<Row>;

export interface RowsToShow<Row> {
  rows: readonly Row[];
  columns: readonly ReadColumn<Row>[];
  fields: readonly SearchField<Row>[];
  notSearched: ReadonlySet<string>;
  chips: readonly FilterChip[];
  term: string;
  sortColumn: StateColumn<Row> | undefined;
  sortDir: SortDir;
}

export interface ShownRows<Row> {
  /** Those that pass the filters, sorted. */
  visible: readonly Row[];
  /** The same in the given order: the given list itself when all pass. */
  filteredRows: readonly Row[];
  index: TableIndex<Row>;
  /** Where the filtered rows are among the given ones; nothing when all pass. */
  positions: Int32Array | undefined;
}

/**
 * The rows to show now; nothing while a large table is sorted for the first time. `isWaiting` tells that others are
 * asked for, which are still being made ready.
 */
export function useShownRows<Row>(wanted: RowsToShow<Row>): { shown: ShownRows<Row> | undefined; isWaiting: boolean } {
  const { rows, columns, fields, notSearched, chips, term, sortColumn, sortDir } = wanted;
  const index = useMemo(() => new TableIndex(rows), [rows]);
  const indexed = useMemo(
    () => [...columns.map(({ id, compared }) => ({ id, getValue: compared })), ...fields],
    [columns, fields],
  );
  const readers = useMemo(() => {
    const searchedFields = fields.filter(({ id }) => !notSearched.has(id)).map(({ getValue }) => getValue);
    return [...columns.flatMap(({ searched }) => searched), ...searchedFields];
  }, [columns, fields, notSearched]);
  const searched = useKept(readers, isSameList);

  // The index makes itself ready in the background; each step that rows may wait for renders them again.
  const [, renderAgain] = useReducer((count: number) => count + 1, 0);
  const isLarge = rows.length > FEW_ROWS;
  const isSearch = term !== '' || chips.some(({ field }) => field === ANY_FIELD);
  const isSorted = !isLarge || !sortColumn || index.isSorted(sortColumn.getValue);
  const isSearchable = !isLarge || !isSearch || index.isSearchable(searched);

  useEffect(() => {
    if (isSorted || !sortColumn) return;
    const round = new AbortController();
    void afterPaint()
      .then(() => index.read(sortColumn.getValue, round.signal))
      .then(() => {
        if (round.signal.aborted) return;
        index.order(sortColumn.getValue, sortColumn.kind, sortDir, RECORD_COLLATOR.compare);
        renderAgain();
      });
    return () => round.abort();
  }, [isSorted, index, sortColumn, sortDir]);

  const order = useMemo(
    () =>
      isSorted && sortColumn
        ? index.order(sortColumn.getValue, sortColumn.kind, sortDir, RECORD_COLLATOR.compare)
        : undefined,
    [isSorted, index, sortColumn, sortDir],
  );
  const filtered = useMemo(() => {
    const passes = isSearchable ? index.passing({ chips, term, fields: indexed, searched }) : undefined;
    const positions = passes && positionsOf(passes);
    if (!positions || positions.length === rows.length) return { filteredRows: rows };
    const filteredRows: Row[] = [];
    for (const at of positions) filteredRows.push(rows[at]!);
    return { passes, positions, filteredRows };
  }, [isSearchable, index, chips, term, indexed, searched, rows]);

  const shown = useMemo<ShownRows<Row> | undefined>(() => {
    if (!isSorted || !isSearchable) return undefined;
    const { passes, positions, filteredRows } = filtered;
    if (!order) return { visible: filteredRows, filteredRows, index, positions };
    const visible: Row[] = [];
    for (const at of order) if (passes?.[at] !== 0) visible.push(rows[at]!);
    return { visible, filteredRows, index, positions };
  }, [isSorted, isSearchable, filtered, order, index, rows]);

  // What was shown stays until the next rows are ready.
  const kept = useKept(shown, (_before, after) => after === undefined);

  // The first rows come before all that later ones may need.
  const hasRows = kept?.index === index;
  useEffect(() => {
    if (!isLarge || !hasRows || index.isSearchable(searched)) return;
    const round = new AbortController();
    void afterPaint()
      .then(() => index.makeSearchable(searched, round.signal))
      .then(() => !round.signal.aborted && renderAgain());
    return () => round.abort();
  }, [isLarge, hasRows, index, searched]);

  return { shown: kept, isWaiting: shown === undefined };
}

function positionsOf(passes: Uint8Array): Int32Array {
  const positions = new Int32Array(passes.length);
  let found = 0;
  for (let i = 0; i < passes.length; i++) if (passes[i] === 1) positions[found++] = i;
  return positions.subarray(0, found);
}

/** The value of an earlier render, as long as the new one may be passed over. */
function useKept<T>(value: T, isPassedOver: (before: T, after: T) => boolean): T {
  const last = useRef(value);
  const kept = isPassedOver(last.current, value) ? last.current : value;
  useLayoutEffect(() => {
    last.current = kept;
  });
  return kept;
}

function isSameList<T>(a: readonly T[], b: readonly T[]): boolean {
  return a.length === b.length && a.every((item, i) => item === b[i]);
}

export type ColumnProfiles = Readonly<Record<string, ColumnProfile>>;

/** How long charts may be outdated while those of further columns are still counted. */
const PUBLISH_MS = 80;

/** Profiles of all columns over the shown rows, one column a task, after the rows are on screen. */
export function useColumnProfiles<Row>(
  { shown, isWaiting }: ReturnType<typeof useShownRows<Row>>,
  columns: readonly ReadColumn<Row>[],
  isOn: boolean,
): ColumnProfiles | null {
  const [profiles, setProfiles] = useState<ColumnProfiles | null>(null);
  const { index, positions } = shown ?? {};
  useEffect(() => {
    // Somebody who has typed or sorted waits for rows, not for charts.
    if (!isOn || !index || isWaiting) return;
    const round = new AbortController();
    const countColumns = async () => {
      await afterPaint();
      const turns = new Turns();
      // Entries, as columns are named by files: an object keeps nothing under "__proto__".
      let counted: [string, ColumnProfile][] = [];
      let publishedAt = performance.now();
      for (const [i, column] of columns.entries()) {
        const match = columnMatch(column);
        await index.readForProfile(column.compared, column.kind, match, round.signal);
        await turns.next();
        if (round.signal.aborted) return;
        counted.push([column.id, index.profile(column.compared, column.kind, match, positions)]);
        if (i < columns.length - 1 && performance.now() - publishedAt < PUBLISH_MS) continue;
        const batch = Object.fromEntries(counted);
        setProfiles((before) => ({ ...before, ...batch }));
        counted = [];
        publishedAt = performance.now();
      }
    };
    void countColumns();
    return () => round.abort();
  }, [isOn, index, positions, isWaiting, columns]);
  return isOn ? profiles : null;
}
