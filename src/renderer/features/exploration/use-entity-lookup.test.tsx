// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ExternalState } from '../../../shared/external-state.ts';
import type { Entity } from '../../../shared/record-fields.ts';
import { EntityEventBusProvider } from '../../providers/EntityEventBus.tsx';
import { ExternalConnectionProvider } from '../../providers/ExternalConnectionProvider.tsx';
import { GraphQLProvider } from '../../providers/GraphQLProvider.tsx';
import { VandrelStoreProvider } from '../../providers/VandrelStoreProvider.tsx';
import { useEntityByRecordLookup, useEntityLookup } from './use-entity-lookup.ts';

// The instance of these tests answers when it is told to: what matters is what happens in between.

const requests: { id: string; answer: (entity: Entity | null) => void; fail: (error: Error) => void }[] = [];
/**
 * The listener that the mounted providers last passed to `external.onChanged`. A test calls it to
 * move the app to another connection state; until something subscribes it does nothing.
 */
let connect: (state: ExternalState) => void = () => {};

/**
 * A connection state whose instance is told apart by its id alone. It is ready unless a test names
 * another status.
 */
const connected = (instanceId: string, status: ExternalState['status'] = 'ready'): ExternalState => ({
  status,
  instance: { instanceId, name: instanceId, apiUrl: `https://${instanceId}.example`, origin: 'saas' },
});
const entity = (id: string): Entity => ({ id, edges: [], records: [] });

beforeEach(() => {
  // Emptied in place, since `ask` and the tests share this one array. Each test then counts from
  // zero, and `requests[0]` is its own first request.
  requests.length = 0;
  // Stands in for both lookups, by entity id and by record id. The promise stays open until a test
  // calls `answer` or `fail`, so a test can look at the state in between or answer out of order.
  const ask = (id: string) =>
    new Promise<Entity | null>((answer, fail) => {
      requests.push({ id, answer, fail });
    });
  const silent = { onChanged: () => () => {} };
  vi.stubGlobal('vandrel', {
    external: {
      // The first state is ready already, so a lookup that is mounted with an id sends its request
      // without a call of `connect`.
      getState: async () => connected('north'),
      onChanged: (listener: typeof connect) => {
        connect = listener;
        return () => {};
      },
      entity: ask,
      entityByRecord: ask,
      unmanaged: { list: async () => [] },
    },
    entityStream: { onEvent: () => () => {} },
    profiles: { ...silent, list: async () => [], activeId: async () => null },
    runtime: { ...silent, status: async () => ({ status: 'idle' }) },
  });
});
afterEach(cleanup);

function Connections({ children }: { children: ReactNode }) {
  return (
    <ExternalConnectionProvider>
      <VandrelStoreProvider>
        <EntityEventBusProvider>
          <GraphQLProvider>{children}</GraphQLProvider>
        </EntityEventBusProvider>
      </VandrelStoreProvider>
    </ExternalConnectionProvider>
  );
}

/**
 * Mounts a lookup hook below the providers. The id is the hook's only prop, so `rerender('r2')`
 * asks for another one in the same mounted hook. The empty `act` lets the promise of `getState`
 * settle, so the connection has arrived when this returns.
 */
async function view<T>(lookUp: (id: string | null) => T, id: string | null) {
  const hook = renderHook(lookUp, { wrapper: Connections, initialProps: id });
  await act(async () => {});
  return hook;
}

// Both lookups live in one component and have the same kind and id, so they share a request.
it('sends one request for all views of an entity, also when one of them refreshes it', async () => {
  const { result } = await view((id) => [useEntityLookup(id), useEntityLookup(id)] as const, 'e1');
  expect(requests).toHaveLength(1);
  expect(result.current[0]).toMatchObject({ entity: null, fetching: true, settled: false });
  await act(async () => requests[0]?.answer(entity('e1')));
  expect(result.current.map((lookup) => lookup.entity?.id)).toEqual(['e1', 'e1']);

  // The refresh comes from the second lookup, but the first one is checked. Both follow the same
  // key, so both drop their outcome and wait again, and the total goes from one request to two,
  // not three.
  await act(async () => result.current[1].refetch());
  expect(requests).toHaveLength(2);
  expect(result.current[0]).toMatchObject({ fetching: true, fetchedAt: null });
});

// Each condition is missing once: first the id, then a ready connection. Only when both are there
// does the request for `e1` go out.
it('asks nothing without an id or a ready connection', async () => {
  const { result, rerender } = await view(useEntityLookup, null);
  await act(async () => connect(connected('north', 'connecting')));
  rerender('e1');
  expect([requests.length, result.current.fetching]).toEqual([0, false]);
  await act(async () => connect(connected('north')));
  expect(requests.map(({ id }) => id)).toEqual(['e1']);
});

// `requests[0]` belongs to `r1` and `requests[1]` to `r2`. The answer for `r1` comes after the
// switch to `r2`, so it must neither be shown nor end the waiting.
it('shows only the answer for the id on screen, and tells unknown records from failures', async () => {
  const { result, rerender } = await view(useEntityByRecordLookup, 'r1');
  rerender('r2');
  await act(async () => requests[0]?.answer(entity('e1')));
  expect(result.current).toMatchObject({ entity: null, fetching: true });
  // A null answer settles the lookup without an error: the instance knows no such record. The
  // failure below leaves the entity null as well, and only `error` tells the two apart.
  await act(async () => requests[1]?.answer(null));
  expect(result.current).toMatchObject({ entity: null, error: null, settled: true });

  rerender('r3');
  await act(async () => requests[2]?.fail(new Error('The instance is asleep.')));
  expect(result.current).toMatchObject({ entity: null, error: { message: 'The instance is asleep.' }, settled: true });
});

// The id stays `e1` while the instance changes, so the id alone can't tell the answers apart. The
// edges name the instance that gave each one: the late answer from north is dropped, the one from
// south is shown.
it('gives nobody an answer of the instance that was connected before', async () => {
  const { result } = await view(useEntityLookup, 'e1');
  await act(async () => connect(connected('south')));
  expect(requests).toHaveLength(2);
  await act(async () => requests[0]?.answer({ ...entity('e1'), edges: ['north'] }));
  expect(result.current.entity).toBeNull();
  await act(async () => requests[1]?.answer({ ...entity('e1'), edges: ['south'] }));
  expect(result.current.entity?.edges).toEqual(['south']);
});
