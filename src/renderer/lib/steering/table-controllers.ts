import { makeKeyedController } from './keyed-controller.ts';

export interface TableSort {
  key: string;
  dir: 'asc' | 'desc';
}

/** A text, or expressions such as "city=Bonn". */
export type TableFilter = string | readonly string[];

/** Several tables of one type are told apart by a scope, such as the entity whose records they show. */
export const filterKey = (tableType: string, scopeId?: string) => (scopeId ? `${tableType}:${scopeId}` : tableType);
export const tableOf = (key: string) => key.split(':', 1)[0] ?? key;

export const tableFilterController = makeKeyedController<TableFilter>();
export const tableSortController = makeKeyedController<TableSort>();
/** The columns to show; null shows them all. */
export const columnsController = makeKeyedController<readonly string[] | null, never>();
/** What each table says of its columns. */
export const columnsReport = makeKeyedController<never, { available: readonly string[]; hidden: readonly string[] }>();
