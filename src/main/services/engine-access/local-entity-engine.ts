/*
 * Binds the shared entity engine to one local endpoint: each request it asks goes over HTTP to the
 * given URL, with its variables copied into a new object first.
 */
import { createLocalEntityEngine, type EntityEngine } from '../../../shared/entity-engine.ts';
import type { UseCaseId } from '../../../shared/use-cases.ts';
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
