import type { ExternalState } from '../../../shared/external-state.ts';
import type { Entity } from '../../../shared/record-fields.ts';
import { vandrelBridge } from '../../lib/bridge.ts';

// Reads entities of the connected instance for all views of the page at once: those that ask for the same one share a
// request, and a refresh of one refreshes them all.

/** An entity's own id, or that of one of its records. */
export type LookupKind = 'entity' | 'record';

export const lookupKey = (kind: LookupKind, id: string | null) => `${kind}:${id ?? ''}`;

const inFlight = new Map<string, Promise<Entity | null>>();
let askedConnection: ExternalState | undefined;

/** An answer that is still on its way from the last instance must not reach the views of the next one. */
export function askThrough(connection: ExternalState): void {
  if (askedConnection !== connection) inFlight.clear();
  askedConnection = connection;
}

export function fetchExternal(kind: LookupKind, id: string): Promise<Entity | null> {
  const key = lookupKey(kind, id);
  const open = inFlight.get(key);
  if (open) return open;
  const { external } = vandrelBridge();
  const request = (kind === 'entity' ? external.entity(id) : external.entityByRecord(id)).finally(() => {
    if (inFlight.get(key) === request) inFlight.delete(key);
  });
  inFlight.set(key, request);
  return request;
}

const refreshTicks = new Map<string, number>();
const refreshListeners = new Map<string, Set<() => void>>();

export const refreshTick = (key: string) => refreshTicks.get(key) ?? 0;

export function onExternalRefresh(key: string, listener: () => void): () => void {
  const listeners = refreshListeners.get(key) ?? new Set();
  refreshListeners.set(key, listeners.add(listener));
  return () => {
    listeners.delete(listener);
    if (listeners.size === 0) refreshListeners.delete(key);
  };
}

/** Makes every view of this entity read it again. */
export function bumpExternalRefresh(key: string): void {
  refreshTicks.set(key, refreshTick(key) + 1);
  for (const listener of refreshListeners.get(key) ?? []) listener();
}
