import type { ReadyConnection } from '../../../shared/active-connection.ts';
import { createLocalEntityEngine, type EntityEngine } from '../../../shared/entity-engine.ts';
import type { UseCaseId } from '../../../shared/use-cases.ts';
import { externalConnection } from '../../external/external-connection.ts';
import { createInstanceEngine } from '../../external/instance-engine.ts';
import { httpQueryCore } from '../../vandrel/http-query.ts';

/** Where a local engine answers, and what its records describe. */
export interface LocalEngineAddress {
  endpointUrl: string;
  useCaseId: UseCaseId;
}

export function localEntityEngine({ endpointUrl, useCaseId }: LocalEngineAddress): EntityEngine {
  return createLocalEntityEngine(
    { ask: (document, variables, options) => httpQueryCore(endpointUrl, document, { ...variables }, options) },
    useCaseId,
  );
}

/** What is connected, as a reader of entities. Whoever sends several requests to one engine asks for it once. */
export function connectedEntityEngine(connection: ReadyConnection): EntityEngine {
  if (connection.kind === 'external') {
    const { target, schema } = externalConnection.connected(connection.instance?.instanceId);
    return createInstanceEngine(target, schema);
  }
  return localEntityEngine({ endpointUrl: connection.endpointUrl, useCaseId: connection.config.id });
}
