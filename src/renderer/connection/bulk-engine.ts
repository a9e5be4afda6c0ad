import { createClient } from 'graphql-ws';
import type { LocalEngine } from '../../shared/entity-engine.ts';

/** The engine can't be reached any more, such as after a crash: whatever comes next would fail too. */
export class EngineGoneError extends Error {
  override readonly name = 'EngineGoneError';
}

/** A way to the local engine for jobs of thousands of requests; they fail with `EngineGoneError` once it is gone. */
export interface BulkEngine extends LocalEngine {
  close(): void;
}

/** One socket for the whole job: requests of their own take four times as long. */
export function openBulkEngine(endpointUrl: string): BulkEngine {
  // Another profile's engine may answer there next, and must not get the rest of the job.
  let isLost = false;
  let lastId = 0;
  const socket = createClient({
    url: endpointUrl.replace(/^http/, 'ws'),
    lazy: false,
    retryAttempts: 0,
    generateID: () => String(++lastId), // a random one takes as long to make as the request
    on: {
      closed() {
        isLost = true;
      },
    },
    // Each request hears of a lost connection by itself.
    onNonLazyError: () => {},
  });
  return {
    ask: <Data>(query: string, variables: object = {}) =>
      new Promise<Data>((resolve, reject) => {
        if (isLost) return reject(failureOf(undefined));
        const hasNoData = () => reject(new Error('The engine gave no data.'));
        socket.subscribe<Data>(
          { query, variables: { ...variables } },
          {
            // There is but one, and what tells that no other follows comes later.
            next({ data, errors }) {
              if (errors?.[0]) reject(new Error(errors[0].message));
              else if (data) resolve(data);
              else hasNoData();
            },
            error: (reason) => reject(failureOf(reason)),
            complete: hasNoData,
          },
        );
      }),
    close: () => void socket.dispose(),
  };
}

/** A refused document comes as a list of errors, a lost connection as an event of the socket. */
function failureOf(reason: unknown): Error {
  if (Array.isArray(reason)) return new Error(reason[0]?.message);
  return new EngineGoneError('The connection to the engine was lost.', { cause: reason });
}
