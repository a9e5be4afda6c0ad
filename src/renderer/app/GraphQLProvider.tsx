import { createClient, type Client as SubscriptionClient } from 'graphql-ws';
import { type ReactNode, useEffect, useMemo } from 'react';
import { Client, cacheExchange, fetchExchange, Provider, subscriptionExchange } from 'urql';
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

export function buildClient(url: string, subscriptions?: SubscriptionClient): Client {
  return new Client({
    url,
    exchanges: [cacheExchange, fetchExchange, ...(subscriptions ? [forwardTo(subscriptions)] : [])],
    requestPolicy: 'cache-and-network',
    preferGetMethod: false,
  });
}

function connectTo(endpoint: string | null) {
  if (endpoint === null) return { client: buildClient(PLACEHOLDER_URL) };
  const subscriptions = createClient({ url: endpoint.replace(/^http/, 'ws'), shouldRetry: () => true });
  return { client: buildClient(endpoint, subscriptions), subscriptions };
}

/** Gives views a client for the local engine: a new one, with an empty cache, whenever an engine becomes ready. */
export function GraphQLProvider({ children }: { children: ReactNode }) {
  const { runtimeState } = useVandrel();
  const endpoint = runtimeState.status === 'ready' ? runtimeState.endpointUrl : null;
  // Made while rendering: a view that sees a ready engine asks it at once.
  const { client, subscriptions } = useMemo(() => connectTo(endpoint), [endpoint]);
  useEffect(() => () => void subscriptions?.dispose(), [subscriptions]);
  return <Provider value={client}>{children}</Provider>;
}
