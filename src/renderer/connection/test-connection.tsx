import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { type ReactNode, useState } from 'react';
import { vi } from 'vitest';
import type { ExternalState } from '../../shared/external-state.ts';
import { EntityEventBusProvider } from './EntityEventBus.tsx';
import { ExternalConnectionProvider } from './ExternalConnectionProvider.tsx';
import { VandrelStoreProvider } from './VandrelStoreProvider.tsx';

/** An instance as it is connected. */
export const connected = (
  instanceId: string,
  { status = 'ready' }: { status?: ExternalState['status'] } = {},
): ExternalState => ({
  status,
  instance: { instanceId, name: instanceId, apiUrl: `https://${instanceId}.example`, origin: 'saas' },
  schema: { capabilities: {} } as NonNullable<ExternalState['schema']>,
});

/**
 * Puts a main process into the page that knows no local profile, and has this instance connected. `external` answers
 * for the instance. Gives the function that connects another one.
 */
export function connectInstance(start: ExternalState, external: object, others: object = {}) {
  const listeners = new Set<(state: ExternalState) => void>();
  const silent = { onChanged: () => () => {} };
  vi.stubGlobal('vandrel', {
    external: {
      getState: async () => start,
      onChanged: (listener: (state: ExternalState) => void) => {
        listeners.add(listener);
        return () => listeners.delete(listener);
      },
      unmanaged: { list: async () => [] },
      ...external,
    },
    entityStream: { onEvent: () => () => {} },
    profiles: { ...silent, list: async () => [], activeId: async () => null },
    runtime: { ...silent, status: async () => ({ status: 'idle' }) },
    ...others,
  });
  return (state: ExternalState) => {
    for (const listener of listeners) listener(state);
  };
}

/** What the page's own frame gives its views to reach an engine. */
export function Connections({ children }: { children: ReactNode }) {
  const [queryClient] = useState(() => new QueryClient());
  return (
    <QueryClientProvider client={queryClient}>
      <ExternalConnectionProvider>
        <VandrelStoreProvider>
          <EntityEventBusProvider>{children}</EntityEventBusProvider>
        </VandrelStoreProvider>
      </ExternalConnectionProvider>
    </QueryClientProvider>
  );
}
