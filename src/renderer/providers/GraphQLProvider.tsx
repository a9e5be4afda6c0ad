import { createClient, type Client as SubscriptionClient } from 'graphql-ws';
import { type ReactNode, useCallback, useEffect, useMemo } from 'react';
import { Client, cacheExchange, fetchExchange, mapExchange, Provider, subscriptionExchange } from 'urql';
import { Turns } from '../../shared/turns.ts';
import { type BulkEngine, openBulkEngine } from '../lib/bulk-engine.ts';
import { fetchInTurns } from '../lib/fetch-in-turns.ts';
import { createRequiredContext } from '../lib/required-context.ts';
import { OpenQueries } from './open-queries.ts';
import { useVandrel } from './VandrelStoreProvider.tsx';

/** Nothing can answer there: requests fail as long as no engine runs, and views always have a client. */
const PLACEHOLDER_URL = 'http://localhost:0/graphql';

function forwardTo(subscriptions: SubscriptionClient) {
  return subscriptionExchange({
    forwardSubscription: ({ query = '', variables, operationName }) => ({
      subscribe: (sink) => ({
        unsubscribe: subscriptions.subscribe(
          { query, variables, operationName },
          {
            next: ({ data, errors, extensions }) =>
              sink.next({ data: data ?? null, ...(errors && { errors }), ...(extensions ? { extensions } : {}) }),
            error: (error) => sink.error(error),
            complete: () => sink.complete(),
          },
        ),
      }),
    }),
  });
}

/** The cache looks through each answer, but not in one go with reading it: both take long for one of 10 MB. */
const inTurns = mapExchange({
  async onResult(result) {
    await new Turns().next();
    return result;
  },
});

function buildClient(url: string, openQueries: OpenQueries, subscriptions?: SubscriptionClient): Client {
  return new Client({
    url,
    exchanges: [
      openQueries.exchange,
      cacheExchange,
      inTurns,
      fetchExchange,
      ...(subscriptions ? [forwardTo(subscriptions)] : []),
    ],
    requestPolicy: 'cache-and-network',
    preferGetMethod: false,
    fetch: fetchInTurns,
  });
}

function connectTo(endpoint: string | null) {
  const openQueries = new OpenQueries();
  if (endpoint === null) return { client: buildClient(PLACEHOLDER_URL, openQueries), openQueries };
  const subscriptions = createClient({ url: endpoint.replace(/^http/, 'ws'), shouldRetry: () => true });
  return { client: buildClient(endpoint, openQueries, subscriptions), openQueries, subscriptions };
}

type BulkWork = <Result>(job: (engine: BulkEngine) => Promise<Result>) => Promise<Result>;

const [BulkWorkProvider, useBulkWork] = createRequiredContext<BulkWork>('useBulkWork', 'GraphQLProvider');

/** Runs a long job on the local engine. Open views don't follow each of its steps: they are read again at its end. */
export { useBulkWork };

/** Gives views a client for the local engine: a new one, with an empty cache, whenever an engine becomes ready. */
export function GraphQLProvider({ children }: { children: ReactNode }) {
  const { runtimeState } = useVandrel();
  const endpoint = runtimeState.status === 'ready' ? runtimeState.endpointUrl : null;
  // Made while rendering: a view that sees a ready engine asks it at once.
  const { client, openQueries, subscriptions } = useMemo(() => connectTo(endpoint), [endpoint]);
  useEffect(() => () => void subscriptions?.dispose(), [subscriptions]);
  const bulkWork = useCallback<BulkWork>(
    async (job) => {
      const engine = openBulkEngine(endpoint ?? PLACEHOLDER_URL);
      try {
        return await job(engine);
      } finally {
        engine.close();
        openQueries.refresh(client);
      }
    },
    [endpoint, client, openQueries],
  );
  return (
    <Provider value={client}>
      <BulkWorkProvider value={bulkWork}>{children}</BulkWorkProvider>
    </Provider>
  );
}
