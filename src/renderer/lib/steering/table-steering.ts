/*
 * Ties a table's filter and sort to the controllers that others steer it by, and counts their use.
 * Requests come in through an effect that takes what waits and then listens; the table applies
 * them to its own state, which goes back out as its report. Lists and sorts are memoized by their
 * contents, because a new identity would replace the report at every render.
 */
import { useEffect, useEffectEvent, useMemo, useRef } from 'react';
import { track, trackDebounced } from '../track.ts';
import type { KeyedController } from './keyed-controller.ts';
import {
  type TableFilter,
  type TableSort,
  tableFilterController,
  tableOf,
  tableSortController,
} from './table-controllers.ts';

const TYPING_MS = 800;

/** Calls back when the value changes under the same key; another key is another table, not an edit. */
export function useValueChange(key: string, value: string, onChange: () => void): void {
  const last = useRef<{ key: string; value: string } | null>(null);
  // Calls the callback of the latest render without making it a dependency, so a new function
  // alone doesn't run the effect.
  const changed = useEffectEvent(onChange);
  useEffect(() => {
    const before = last.current;
    last.current = { key, value };
    // The first run has nothing before it and only remembers, so a table that opens with a value
    // counts no change.
    if (before?.key === key && before.value !== value) changed();
  }, [key, value]);
}

/** Takes the request that waits for the view, and all later ones. */
export function useRequests<T>(
  controller: Pick<KeyedController<T>, 'consumePending' | 'subscribe'>,
  key: string,
  apply: (request: T) => void,
): void {
  const take = useEffectEvent(apply);
  useEffect(() => {
    const pending = controller.consumePending(key);
    if (pending) take(pending.value);
    return controller.subscribe(key, (request) => take(request));
  }, [controller, key]);
}

function useSteering<T>(controller: KeyedController<T>, key: string, active: T, apply: (request: T) => void): void {
  useRequests(controller, key, apply);
  useEffect(() => {
    controller.setActive(key, active);
    // When the value changes, this runs before the next report is set; on unmount it leaves none
    // of its own behind.
    return () => controller.clearActive(key, active);
  }, [controller, key, active]);
}

export function useStringFilterSteering(key: string, query: string, setQuery: (query: string) => void): void {
  useSteering<TableFilter>(tableFilterController, key, query, (filter) =>
    setQuery(typeof filter === 'string' ? filter : filter.join(' ')),
  );
  useValueChange(key, query, () => {
    if (query.trim() !== '') trackFiltered(key, 'text');
  });
}

export function useExprFilterSteering(
  key: string,
  replaceFilters: (expressions: readonly string[]) => void,
  expressions: readonly string[],
): void {
  // A fresh but equal list is no change.
  const joined = expressions.join('\0');
  // Splitting an empty text would give a list with one empty expression, hence the separate case.
  const active = useMemo(() => (joined === '' ? [] : joined.split('\0')), [joined]);
  useSteering<TableFilter>(tableFilterController, key, active, (filter) =>
    replaceFilters(typeof filter === 'string' ? [filter] : filter),
  );
  useValueChange(key, joined, () => {
    if (active.length > 0) trackFiltered(key, 'chip');
  });
}

export function useSortSteering(key: string, applySort: (sort: TableSort) => void, sort: TableSort): void {
  const { key: column, dir: direction } = sort;
  const active = useMemo(() => ({ key: column, dir: direction }), [column, direction]);
  useSteering(tableSortController, key, active, applySort);
  useValueChange(key, `${column}:${direction}`, () => {
    track('Table Sorted', { table: tableOf(key), column, direction });
  });
}

function trackFiltered(key: string, mode: 'text' | 'chip'): void {
  // The wait is kept per full key, while the event names the type alone: "records:e1" is counted
  // as "records".
  trackDebounced(key, TYPING_MS, 'Table Filtered', { table: tableOf(key), mode });
}
