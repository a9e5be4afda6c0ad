import { valueAt } from './external-query.ts';
import { Turns } from './turns.ts';
import type { SchemaConfig } from './use-cases.ts';

/** "13/02/1990" or "02-13-1990": people begin with the day or with the month. */
const YEAR_LAST = /^\s*(\d\d?)([-/])(\d\d?)\2(\d{4})(?!\d)/;

type DateOrder = 'day first' | 'month first';
/** By field id, for those whose values agree on one. */
export type DateOrders = ReadonlyMap<string, DateOrder>;

function shownOrder(text: string): DateOrder | undefined {
  const [, first, , second] = YEAR_LAST.exec(text) ?? [];
  const [isDayFirst, isMonthFirst] = [Number(first) > 12, Number(second) > 12];
  if (isDayFirst === isMonthFirst) return undefined;
  return isDayFirst ? 'day first' : 'month first';
}

/** "03/02/1990" may be two days. Which one it is tell the other values of its column. */
export async function dateOrdersOf(rows: readonly object[], { fields }: SchemaConfig): Promise<DateOrders> {
  const orders = new Map<string, DateOrder>();
  const turns = new Turns();
  for (const { id, type } of fields) {
    if (type !== 'date' && type !== 'datetime') continue;
    const shown = new Set<DateOrder>();
    for (const row of rows) {
      if (turns.isOver) await turns.next();
      const value = valueAt(row, id);
      const order = typeof value === 'string' && shownOrder(value);
      if (order) shown.add(order);
    }
    const [order] = shown;
    if (order && shown.size === 1) orders.set(id, order);
  }
  return orders;
}

/** The date with its year first, which everybody reads alike; one that may be two days stays as it is. */
export function withYearFirst(text: string, order = shownOrder(text)): string {
  return order ? text.replace(YEAR_LAST, order === 'day first' ? '$4/$3/$1' : '$4/$1/$3') : text;
}
