import { setPathCopying, valueAt } from './external-query.ts';
import { Turns } from './turns.ts';
import type { SchemaConfig } from './use-cases.ts';

type Row = { readonly [member: string]: unknown };

/** "13/02/1990" or "02-13-1990": people begin with the day or with the month. */
const YEAR_LAST = /^\s*(\d\d?)([-/])(\d\d?)\2(\d{4})(?!\d)/;

type DateOrder = 'day first' | 'month first';
/** By the ids of the fields with such dates; none where their values don't agree on one. */
export type DateOrders = ReadonlyMap<string, DateOrder | undefined>;

function shownOrder(text: string): DateOrder | undefined {
  const [, first, , second] = YEAR_LAST.exec(text) ?? [];
  const [isDayFirst, isMonthFirst] = [Number(first) > 12, Number(second) > 12];
  if (isDayFirst === isMonthFirst) return undefined;
  return isDayFirst ? 'day first' : 'month first';
}

/** "03/02/1990" may be two days. Which one it is tell the other values of its column. */
export async function dateOrdersOf(rows: Iterable<Row>, { fields }: SchemaConfig): Promise<DateOrders> {
  const shown = new Map<string, Set<DateOrder>>();
  const ids = fields.filter(({ type }) => type === 'date' || type === 'datetime').map(({ id }) => id);
  const turns = new Turns();
  for (const row of ids.length > 0 ? rows : []) {
    if (turns.isOver) await turns.next();
    for (const id of ids) {
      const value = valueAt(row, id);
      const order = typeof value === 'string' && shownOrder(value);
      if (order) shown.set(id, (shown.get(id) ?? new Set()).add(order));
    }
  }
  return new Map(Array.from(shown, ([id, orders]) => [id, orders.size === 1 ? [...orders][0] : undefined]));
}

/** The row with dates that everybody reads alike: their year comes first. One that may be two days stays as it is. */
export function withYearsFirst(row: Row, orders: DateOrders): Row {
  const written = { ...row };
  for (const [id, columnOrder] of orders) {
    const value = valueAt(row, id);
    const order = typeof value === 'string' && (columnOrder ?? shownOrder(value));
    if (!order) continue;
    setPathCopying(written, id, value.replace(YEAR_LAST, order === 'day first' ? '$4/$3/$1' : '$4/$1/$3'));
  }
  return written;
}
