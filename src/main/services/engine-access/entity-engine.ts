import type { ReadyConnection } from '../../../shared/active-connection.ts';
import type { EntityEngine } from '../../../shared/entity-engine.ts';
import { externalConnection } from '../../external/external-connection.ts';
import { createInstanceEngine } from '../../external/instance-engine.ts';
import { localEntityEngine } from './local-entity-engine.ts';

/** What is connected, as a reader of entities. Whoever sends several requests to one engine asks for it once. */
export function connectedEntityEngine(connection: ReadyConnection): EntityEngine {
  if (connection.kind === 'local') {
    return localEntityEngine({ endpointUrl: connection.endpointUrl, useCaseId: connection.config.id });
  }
  return connectedInstanceEngine(connection.instance?.instanceId);
}

/** Whoever means one instance names it, and fails when another one has taken its place. */
export function connectedInstanceEngine(instanceId?: string): EntityEngine {
  const { target, schema, rules } = externalConnection.connected(instanceId);
  return createInstanceEngine(target, schema, rules);
}
