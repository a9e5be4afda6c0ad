import { createClient, type Client as SubscriptionClient } from 'graphql-ws';
import { type ReactNode, useEffect, useState } from 'react';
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

/** Gives views a client for the local engine: a new one, with an empty cache, whenever an engine becomes ready. */
export function GraphQLProvider({ children }: { children: ReactNode }) {
  const { runtimeState } = useVandrel();
  const endpoint = runtimeState.status === 'ready' ? runtimeState.endpointUrl : null;
  const [client, setClient] = useState(() => buildClient(PLACEHOLDER_URL));

  useEffect(() => {
    if (endpoint === null) {
      setClient(buildClient(PLACEHOLDER_URL));
      return;
    }
    const subscriptions = createClient({ url: endpoint.replace(/^http/, 'ws'), shouldRetry: () => true });
    setClient(buildClient(endpoint, subscriptions));
    return () => void subscriptions.dispose();
  }, [endpoint]);

  return <Provider value={client}>{children}</Provider>;
}
