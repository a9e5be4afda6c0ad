import { createClient, type Client as SubscriptionClient } from 'graphql-ws';
import { type ReactNode, useCallback, useEffect, useMemo } from 'react';
import { Client, cacheExchange, fetchExchange, Provider, subscriptionExchange } from 'urql';
import { type BulkEngine, openBulkEngine } from '../lib/bulk-engine.ts';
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

function buildClient(url: string, openQueries: OpenQueries, subscriptions?: SubscriptionClient): Client {
  return new Client({
    url,
    exchanges: [
      openQueries.exchange,
      cacheExchange,
      fetchExchange,
      ...(subscriptions ? [forwardTo(subscriptions)] : []),
    ],
    requestPolicy: 'cache-and-network',
    preferGetMethod: false,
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
