import { type RefObject, useEffect, useState } from 'react';
import type { FilterChange, TableFilterHandle } from '../../../components/rich-table/props.ts';

// Diagrams and records tables of the page speak through events on its document: they stand in different branches of it,
// and several entities are open at once. Each event names the entity, or the comparison, that it is about.

const ADD_FILTER = 'linkedrecords:add-filter';
const CLEAR_FILTERS = 'linkedrecords:clear-filters';
const HOVER_RECORD = 'er:hover-record';

/** A filter that a diagram sets in the records table beside it. */
export type RecordFilter = Omit<FilterChange, 'match'> & { match?: 'domain' | 'prefix' | undefined };

/** `scope` is the entity's id, or the key of a comparison. */
export function sendRecordFilter(scope: string, filter: RecordFilter): void {
  send(ADD_FILTER, { entityId: scope, ...filter });
}

/** Tells which record the pointer is over; null when it has left. */
export function sendRecordHover(entityId: string, recordId: string | null): void {
  send(HOVER_RECORD, { entityId, rid: recordId });
}

function send(name: string, detail: object): void {
  document.dispatchEvent(new CustomEvent(name, { detail }));
}

type Detail = { [member: string]: unknown };

function listen(
  name: string,
  scope: string,
  hear: (detail: Detail) => void,
  { isOnlyForScope = false } = {},
): () => void {
  const listener = (event: Event) => {
    const detail = ((event as CustomEvent).detail ?? {}) as Detail;
    if ((detail.entityId === undefined && !isOnlyForScope) || detail.entityId === scope) hear(detail);
  };
  document.addEventListener(name, listener);
  return () => document.removeEventListener(name, listener);
}

/**
 * Lets diagrams set and clear the filters of the table that shows the records of `scope`. `isOnlyForScope`: it doesn't
 * hear what is meant for any entity.
 */
export function useRecordFilterEvents(
  scope: string,
  table: RefObject<TableFilterHandle | null>,
  { isOnlyForScope = false } = {},
): void {
  useEffect(() => {
    const unlisten = [
      listen(ADD_FILTER, scope, (detail) => table.current?.addFilter(filterChangeOf(detail)), { isOnlyForScope }),
      listen(CLEAR_FILTERS, scope, () => table.current?.clearFilters(), { isOnlyForScope }),
    ];
    return () => {
      for (const stop of unlisten) stop();
    };
  }, [scope, table, isOnlyForScope]);
}

function filterChangeOf({ field, values = [], op, match, replace, toggle }: Detail): FilterChange {
  return {
    field: String(field ?? ''),
    values: [values].flat().map(String),
    op: op === '!=' ? '!=' : '=',
    match: match === 'domain' || match === 'prefix' ? match : undefined,
    replace: replace === true,
    toggle: toggle === true,
  };
}

/** The record of this entity that the pointer is over, in whichever view. */
export function useHoveredRecord(entityId: string): string | null {
  const [hovered, setHovered] = useState<{ entityId: string; recordId: string | null }>();
  useEffect(
    () =>
      listen(HOVER_RECORD, entityId, ({ rid }) => {
        setHovered({ entityId, recordId: typeof rid === 'string' ? rid : null });
      }),
    [entityId],
  );
  return hovered?.entityId === entityId ? hovered.recordId : null;
}
