/*
 * Turns the current connection into a reader of entities: requests to the endpoint for a local
 * engine, calls through the main process for an external instance.
 */
import { useMemo } from 'react';
import type { ActiveConnection } from '../../shared/active-connection.ts';
import { createLocalEntityEngine, type EntityEngine } from '../../shared/entity-engine.ts';
import { useActiveConnection } from './active-connection.ts';
import { createExternalEntityEngine } from './external-entity-engine.ts';
import { localEngineAt } from './local-engine.ts';

/** What is connected, as a reader of entities; null until it can be asked. */
export function useEntityEngine(): EntityEngine | null {
  const connection = useActiveConnection();
  // Renders in between share one reader: a new one is made only when the connection changes.
  return useMemo(() => entityEngineOf(connection), [connection]);
}

function entityEngineOf(connection: ActiveConnection): EntityEngine | null {
  if (connection.kind === 'none' || !connection.ready) return null;
  if (connection.kind === 'external') {
    return connection.instance && createExternalEntityEngine(connection.instance.instanceId);
  }
  // The check of `ready` above is what the assertion on the endpoint relies on.
  return createLocalEntityEngine(localEngineAt(connection.endpointUrl!), connection.profile.useCaseId);
}
