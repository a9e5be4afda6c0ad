/*
 * Joins a table's own columns with the ones a user has added from a list of addable ones, and
 * hands out search names, layout and widths for the result. The added keys come first, as they
 * decide the full column list; layout then picks and orders the visible ones. A second hook takes
 * the same added keys and a table's state, reports the keys to an owner, and clears sort and
 * filters that point at a removed column.
 */
import { useEffect, useEffectEvent, useMemo } from 'react';
import { orderedColumns } from '../../../shared/column-order.ts';
import type { ColumnAdder } from '../column-profile/ColumnSelector.tsx';
import { columnMatch, type RichTableColumn } from './column.ts';
import type { RichTableProps } from './props.ts';
import { type SearchNames, useSearchSetup } from './search-setup.ts';
import { useAddedColumns } from './use-added-columns.ts';
import { useColumnLayout } from './use-column-layout.ts';
import { useColumnWidths } from './use-column-widths.ts';
import type { TableState } from './use-table-state.ts';

/**
 * One shared list, since a new one per render would make the memos below compute again each time.
 */
const NONE: readonly never[] = [];

/** The columns of a table: its own ones and those that the user added, as the user has arranged them. */
export function useTableColumns<Row>(props: RichTableProps<Row>) {
  const { tableType, columns, search, addableColumns = NONE } = props;
  const storageKey = props.layoutScope === 'app' ? 'app' : undefined;
  // A table's own column wins over an addable one with the same id, so no id comes from both
  // lists.
  const addable = useMemo(
    () => addableColumns.filter(({ id }) => !columns.some((column) => column.id === id)),
    [addableColumns, columns],
  );
  const addableKeys = useMemo(() => addable.map(({ id }) => id), [addable]);
  const ownKeys = useMemo(() => columns.map(({ id }) => id), [columns]);
  const added = useAddedColumns(tableType, addableKeys, ownKeys, storageKey);
  // Both lists hold the same column objects in different order. With own "city" and an added
  // column of the same label, `all` has the own one first for display, while `byName` has it last,
  // so typed filters mean the table's own.
  const { all, byName } = useMemo(() => {
    const own = columns.map(withMatch);
    const more = orderedColumns(addable, added.keys, ({ id }) => id).map(withMatch);
    // Of two columns with one name, a typed filter means the later one.
    return { all: [...own, ...more], byName: [...more, ...own] };
  }, [columns, addable, added.keys]);

  const names: SearchNames<Row> = useSearchSetup(byName, search);
  const ids = useMemo(() => all.map(({ id }) => id), [all]);
  const layout = useColumnLayout(tableType, ids, { labelOf: names.chipLabel, storageKey, addable: addableKeys });
  const widths = useColumnWidths(tableType, storageKey);
  const visible = useMemo(() => orderedColumns(all, layout.visibleKeys, ({ id }) => id), [all, layout.visibleKeys]);

  // Without addable columns there is no adder at all, not one with an empty list.
  const adder: ColumnAdder | undefined =
    addable.length === 0
      ? undefined
      : {
          fields: addable.filter(({ id }) => !added.keys.includes(id)).map(({ id, label }) => ({ key: id, label })),
          onAdd: (key) => {
            added.add(key);
            layout.visibility.reveal([key]);
          },
          isRemovable: (key) => added.keys.includes(key),
          // Keys, layout and widths are held by three hooks, so a removal has to tell each of
          // them.
          onRemove: (key) => {
            added.remove(key);
            layout.forget(key);
            widths.resetWidth(key);
          },
        };
  return { all, visible, addable, added, adder, names, layout, widths };
}

/**
 * Returns a copy, and thus a new identity per call; callers keep it inside a memo.
 */
function withMatch<Row>(column: RichTableColumn<Row>): RichTableColumn<Row> {
  return { ...column, match: columnMatch(column) };
}

export type TableColumns<Row> = ReturnType<typeof useTableColumns<Row>>;

/** Tells a remote owner which columns were added, and drops the sort and the filters of those that are gone. */
export function useFollowAddedColumns<Row>(
  { added, addable }: Pick<TableColumns<Row>, 'added' | 'addable'>,
  table: TableState<Row>,
  onChange: ((keys: readonly string[]) => void) | undefined,
): void {
  const { keys, ready } = added;
  // An effect event calls the newest `onChange` without being a dependency, so a new callback
  // alone doesn't report the keys again.
  const changed = useEffectEvent((shown: readonly string[]) => onChange?.(shown));
  useEffect(() => {
    if (ready) changed(keys);
  }, [ready, keys]);

  // Only addable columns can be gone. A table's own column is not in `addable`, so its sort and
  // chips stay although `keys` lacks it.
  const isGone = (column: string) => addable.some(({ id }) => id === column) && !keys.includes(column);
  // Until `ready`, missing keys prove nothing, and a sort or chip on an added column must survive.
  const hasGoneSort = ready && table.sortKey !== null && isGone(table.sortKey);
  const goneChips = ready ? table.chips.filter(({ field }) => isGone(field)).map(({ id }) => id) : NONE;
  const drop = useEffectEvent(() => {
    if (hasGoneSort) table.resetSort();
    // Several removals in a row work, as each one builds on the chips that the one before has
    // left.
    for (const id of goneChips) table.removeChip(id);
  });
  const hasGone = hasGoneSort || goneChips.length > 0;
  // The effect runs when something becomes gone; `drop` reads sort and chips of the latest render,
  // so they needn't be dependencies.
  useEffect(() => {
    if (hasGone) drop();
  }, [hasGone]);
}
