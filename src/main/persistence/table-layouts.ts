/*
 * Stores how each table is arranged, with four kinds of layout built from one generic pair of
 * `get` and `set`. The pair differs only in the settings name and in the cleaning that a value
 * passes before it is stored. Reading does no cleaning, and a damaged entry reads as empty.
 */
import { isObject } from '../../shared/is-object.ts';
import type { ById, Settings, TableLayouts } from '../settings.ts';
import type { SettingsStore } from '../store.ts';
import { entryOf, isPositive, withEntry } from './entries.ts';

type LayoutName = 'tableColumnsHidden' | 'tableColumnWidths' | 'tableColumnOrder' | 'tableAddedColumns';
type LayoutValue<K extends LayoutName> = Settings[K] extends TableLayouts<infer Value> ? Value : never;

/** Texts without blanks and repeats; the first place counts. */
function cleanKeyList(keys: readonly unknown[]): string[] {
  // A set keeps the first place of each key: x, blank, y, x becomes x, y.
  return [...new Set(keys.map(String))].filter((key) => key !== '');
}

/**
 * Zero, negative and non-numeric widths are dropped, so such a column has no stored width.
 */
const roundWidths = (widths: ById<number>): ById<number> =>
  Object.fromEntries(
    Object.entries(widths)
      .filter(([, width]) => isPositive(width))
      .map(([column, width]) => [column, Math.round(width)]),
  );

/** How tables are arranged: one value for each table type under each connection. */
export const tableLayoutSettings = (store: () => SettingsStore) => {
  const layout = <K extends LayoutName>(name: K, clean: (value: LayoutValue<K>) => LayoutValue<K>) => {
    const all = () => store().get(name) as TableLayouts<LayoutValue<K>>;
    const get = (key: string): ById<LayoutValue<K>> => {
      const stored = entryOf(all(), key);
      // Anything but an object counts as no layout, so `set` can build on the answer.
      return isObject(stored) ? stored : {};
    };
    const set = (key: string, tableType: string, value: LayoutValue<K>): ById<LayoutValue<K>> => {
      // Only this table type is replaced; the connection's other tables are carried over from
      // `get`.
      const tables = withEntry(get(key), tableType, clean(value));
      store().set(name, withEntry(all(), key, tables) as Settings[K]);
      return tables;
    };
    return { get, set };
  };

  // Hidden columns are stored as given.
  const hidden = layout('tableColumnsHidden', (keys) => keys);
  const widths = layout('tableColumnWidths', roundWidths);
  const order = layout('tableColumnOrder', cleanKeyList);
  const added = layout('tableAddedColumns', cleanKeyList);

  return {
    getTableColumnsHidden: hidden.get,
    setTableColumnsHidden: hidden.set,
    getTableColumnWidths: widths.get,
    setTableColumnWidths: widths.set,
    getTableColumnOrder: order.get,
    setTableColumnOrder: order.set,
    getTableAddedColumns: added.get,
    setTableAddedColumns: added.set,
  };
};
