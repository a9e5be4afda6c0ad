import { type ReactNode, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import type { EntityEvent } from '../../shared/ipc-contracts/entity-events.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { createRequiredContext } from '../lib/required-context.ts';

/** Events may have been missed: a view reloads what it shows. */
const STALE_MARKER: unique symbol = Symbol('stale');
/** The list of datasets changed without an event of an entity. */
const BATCHES_CHANGED_MARKER: unique symbol = Symbol('batches changed');

export type EntityBusValue = EntityEvent | typeof STALE_MARKER | typeof BATCHES_CHANGED_MARKER;
type Listener = (value: EntityBusValue) => void;

interface EntityEventBus {
  subscribe(listener: Listener): () => void;
  /** Whether the main process follows the engine's events. */
  connected: boolean;
}

const [BusContextProvider, useEntityEventBus] = createRequiredContext<EntityEventBus>(
  'useEntityEventBus',
  'EntityEventBusProvider',
);

export { useEntityEventBus };

export const isStale = (value: EntityBusValue): value is typeof STALE_MARKER => value === STALE_MARKER;
export const isBatchesChanged = (value: EntityBusValue): value is typeof BATCHES_CHANGED_MARKER =>
  value === BATCHES_CHANGED_MARKER;

/** Receives the engine's changes once for the whole page and hands them to the views that show them. */
export function EntityEventBusProvider({ children }: { children: ReactNode }) {
  const listeners = useRef(new Set<Listener>());
  const [connected, setConnected] = useState(false);

  useEffect(() => {
    const handOut = (value: EntityBusValue) => {
      for (const listener of [...listeners.current]) {
        try {
          listener(value);
        } catch (error) {
          console.error('[entity-events] a view failed to follow a change', error); // the others still have to
        }
      }
    };
    return vandrelBridge().entityStream.onEvent((payload) => {
      if (payload.connected !== undefined) setConnected(payload.connected);
      if (payload.stale) handOut(STALE_MARKER);
      if (payload.batchesChanged) handOut(BATCHES_CHANGED_MARKER);
      for (const event of payload.events ?? []) handOut(event);
    });
  }, []);

  // One for the page's life: a change of `connected` makes nobody subscribe anew.
  const [subscribe] = useState(() => (listener: Listener) => {
    listeners.current.add(listener);
    return () => void listeners.current.delete(listener);
  });
  const bus = useMemo(() => ({ subscribe, connected }), [subscribe, connected]);
  return <BusContextProvider value={bus}>{children}</BusContextProvider>;
}

/** Calls the handler of the latest render with each change while the component is shown. */
export function useEntityEvents(handler: Listener): void {
  const { subscribe } = useEntityEventBus();
  const handle = useEffectEvent(handler);
  useEffect(() => subscribe((value) => handle(value)), [subscribe]);
}
