/*
 * Turns the active connection into one object that the console can query, whatever the kind of
 * connection. The hook branches on that kind and binds `run` to an instance id or an endpoint
 * address, so callers hand over nothing but the request. A local request goes out by `fetch` from
 * the renderer itself, while one for an external instance crosses the bridge to the main process.
 * Both ways end in the same pair of status and body.
 */
import { useMemo } from 'react';
import type { ExternalSchema } from '../../../shared/external-schema/external-schema.ts';
import { shownAddress } from '../../../shared/shown-address.ts';
import type { UseCaseId } from '../../../shared/use-cases.ts';
import {
  type ActiveConnection,
  useActiveConnection,
  useConnectionStorageKey,
} from '../../connection/active-connection.ts';
import { vandrelBridge } from '../../lib/bridge.ts';

export interface ConsoleRequest {
  query: string;
  variables: { readonly [name: string]: unknown };
  operationName?: string;
  /** Reach a local engine only. */
  headers?: { readonly [name: string]: string };
}

export interface ConsoleAnswer {
  /** Of HTTP; 0 when an instance can't be reached. */
  status: number;
  body: unknown;
}

export type RunConsoleRequest = (request: ConsoleRequest) => Promise<ConsoleAnswer>;

/** What the console talks to. */
export interface ConsoleTarget {
  kind: ActiveConnection['kind'];
  ready: boolean;
  endpointUrl: string | null;
  targetLabel: string | null;
  storageKey: string | null;
  useCaseId: UseCaseId | null;
  /** Of an external instance, once it is read. */
  schema: ExternalSchema | null;
  /** Names the schema that is read by introspection. */
  cacheKey: string | null;
  run: RunConsoleRequest;
}

export function useConsoleTarget(): ConsoleTarget {
  const connection = useActiveConnection();
  const storageKey = useConnectionStorageKey();
  return useMemo(() => {
    if (connection.kind === 'external') {
      const { kind, ready, instance, schema } = connection;
      return {
        kind,
        ready,
        endpointUrl: instance ? shownAddress(instance.apiUrl) : null,
        targetLabel: instance?.name ?? null,
        storageKey,
        useCaseId: null,
        schema,
        cacheKey: storageKey,
        // The instance id is bound when the target is made, so a request sent through an older
        // target still goes to the instance it was meant for.
        run: (request) => askInstance(instance?.instanceId, request),
      };
    }
    // A connection that is neither external nor local also comes through here: it gets no address,
    // is never ready, and its `run` rejects.
    const local = connection.kind === 'local' ? connection : undefined;
    const endpointUrl = local?.endpointUrl ?? null;
    return {
      kind: connection.kind,
      ready: local?.ready ?? false,
      endpointUrl,
      targetLabel: local?.profile.name ?? null,
      storageKey,
      useCaseId: local?.profile.useCaseId ?? null,
      schema: null,
      cacheKey: storageKey,
      run: (request) => askLocalEngine(endpointUrl, request),
    };
  }, [connection, storageKey]);
}

export async function askLocalEngine(
  endpointUrl: string | null,
  { query, variables, operationName, headers: own = {} }: ConsoleRequest,
): Promise<ConsoleAnswer> {
  // Thrown inside an async function, so the caller sees a rejected promise and not an exception at
  // the call.
  if (endpointUrl === null) throw new Error('no endpoint');
  // Names of headers are the same in any case: one of the user's own takes the place of ours.
  const headers = new Headers({ 'Content-Type': 'application/json' });
  for (const [name, value] of Object.entries(own)) headers.set(name, value);
  const answer = await fetch(endpointUrl, {
    method: 'POST',
    headers,
    body: JSON.stringify({ query, variables, ...(operationName && { operationName }) }),
  });
  // Rejects when the body isn't JSON; the caller then gets an error in place of the status.
  return { status: answer.status, body: await answer.json() };
}

/** The main process adds the instance's credentials. */
function askInstance(
  instanceId: string | undefined,
  { query, variables, operationName }: ConsoleRequest,
): Promise<ConsoleAnswer> {
  // The request's headers are not passed on. An empty operation name is left out altogether, as it
  // is for a local engine.
  return vandrelBridge().external.graphql({
    ...(instanceId !== undefined && { instanceId }),
    query,
    variables,
    ...(operationName && { operationName }),
  });
}
