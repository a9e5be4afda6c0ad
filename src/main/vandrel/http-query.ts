import { type Client, createClient } from 'graphql-ws';

interface Answer<Data> {
  data?: Data | null;
  errors?: { message: string }[];
}

/** The engine has ended, or ends: of a lost connection, the system says no more than "fetch failed". */
export class LostConnectionError extends Error {
  override readonly name = 'LostConnectionError';
}

/** Asks the local engine. The type of the answer follows from the document. */
export async function httpQueryCore<Data>(
  endpointUrl: string,
  query: string,
  variables?: Record<string, unknown>,
  { signal }: { signal?: AbortSignal } = {},
): Promise<Data> {
  const response = await fetch(endpointUrl, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ query, variables }),
    ...(signal && { signal }),
  }).catch(explain);
  if (!response.ok) {
    await response.body?.cancel();
    throw new Error(`GraphQL HTTP ${response.status}`);
  }
  const { data, errors } = (await response.json().catch(explain)) as Answer<Data>;
  if (errors?.length) throw new Error(errors.map(({ message }) => message).join('; '));
  if (!data) throw new Error('GraphQL response had no data');
  return data;
}

function explain(error: unknown): never {
  if (!(error instanceof TypeError)) throw error; // nobody wants the answer any more, say
  const message = 'The connection to the engine was lost. See what it has done before you repeat this.';
  throw new LostConnectionError(message, { cause: error });
}

/**
 * For the engine's events; it connects with the first subscription. A lost connection ends the subscription, since only
 * its reader knows where to go on. Its `dispose` rejects when the engine is gone.
 */
export function createEntityStreamClient(endpointUrl: string): Client {
  return createClient({
    url: endpointUrl.replace(/^http/, 'ws'),
    retryAttempts: 0,
    keepAlive: 10_000,
  });
}
