// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { derive, SMALL_INSTANCE } from '../../../shared/external-schema/test-instance.ts';
import type { ExternalState } from '../../../shared/external-state.ts';
import type { GraphQLHistoryEntry } from '../../../shared/ipc-contracts/console.ts';
import { ExternalConnectionProvider } from '../../connection/ExternalConnectionProvider.tsx';
import { VandrelStoreProvider } from '../../connection/VandrelStoreProvider.tsx';
import { getActiveGqlConsole, requestGqlConsole } from './controller.ts';
import { leftTexts, useConsole } from './use-console.ts';

// The instance of these tests answers when it is told to: what matters is what happens in between.

const requests: { request: unknown; answer: (answer: { status: number; body: unknown }) => void }[] = [];
/**
 * Plays the history that the main process keeps: by storage key, newest first. It outlives an
 * unmounted console, but not a test.
 */
const history = new Map<string, GraphQLHistoryEntry[]>();
const queryClient = new QueryClient();
/**
 * Replaced by the provider's own listener once that subscribes; from then on a test calls it to
 * change the connection.
 */
let connect: (state: ExternalState) => void = () => {};

/**
 * Derives a new schema object at each call, equal in content to the last one. Tests that connect
 * twice rely on this to show that a mere change of identity does nothing.
 */
const connected = (instanceId: string, status: ExternalState['status'] = 'ready'): ExternalState => ({
  status,
  instance: { instanceId, name: instanceId, apiUrl: `https://${instanceId}.example`, origin: 'saas' },
  ...(status === 'ready' && { schema: derive(SMALL_INSTANCE) }),
});

// The query client and `leftTexts` live outside the components, so without this reset a test would
// begin with the lists and texts of the one before.
beforeEach(() => {
  requests.length = 0;
  history.clear();
  queryClient.clear();
  leftTexts.current = null;
  const silent = { onChanged: () => () => {} };
  vi.stubGlobal('vandrel', {
    external: {
      // Starts as connecting, so nothing can be run until a test connects an instance that is
      // ready.
      getState: async () => connected('north', 'connecting'),
      onChanged: (listener: typeof connect) => {
        connect = listener;
        return () => {};
      },
      // The promise stays open until the test calls `answer`, which leaves room to switch the
      // connection or leave the page meanwhile.
      graphql: (request: unknown) => new Promise((answer) => requests.push({ request, answer })),
      unmanaged: { list: async () => [] },
    },
    profiles: { ...silent, list: async () => [], activeId: async () => null },
    runtime: { ...silent, status: async () => ({ status: 'idle' }) },
    gqlConsole: {
      listSaved: async () => [],
      listHistory: async (key: string) => history.get(key) ?? [],
      // Gives back the whole new list, because the library replaces its own list with what this
      // returns.
      addHistory: async (key: string, entry: GraphQLHistoryEntry) => {
        history.set(key, [entry, ...(history.get(key) ?? [])]);
        return history.get(key);
      },
    },
    analytics: { track: async () => {} },
  });
});
afterEach(cleanup);

function Connections({ children }: { children: ReactNode }) {
  return (
    <QueryClientProvider client={queryClient}>
      <ExternalConnectionProvider>
        <VandrelStoreProvider>{children}</VandrelStoreProvider>
      </ExternalConnectionProvider>
    </QueryClientProvider>
  );
}

/**
 * The empty `act` lets the promises of the first load settle. `console` is a function because each
 * render makes a new result, and a copy taken early would go stale.
 */
async function openConsole() {
  const { result, unmount } = renderHook(useConsole, { wrapper: Connections });
  await act(async () => {});
  return { console: () => result.current, unmount };
}

it('runs what an agent asks for once, as soon as the instance is ready', async () => {
  // Asked for before any console is mounted, so it has to wait in the controller until the hook
  // fetches it.
  requestGqlConsole({ query: 'query Foo { x }', variables: '{"a": 1}', run: true });
  const { console: gql, unmount } = await openConsole();
  expect([gql().query, requests.length]).toEqual(['query Foo { x }', 0]);
  await act(async () => connect(connected('north')));
  // The second, equal state must not send the query again: the wish to run was cleared when the
  // first run began.
  await act(async () => connect(connected('north')));
  expect(requests.map(({ request }) => request)).toEqual([
    { instanceId: 'north', query: 'query Foo { x }', variables: { a: 1 }, operationName: 'Foo' },
  ]);
  await act(async () => requests[0]!.answer({ status: 200, body: { data: { entity: { id: 'e1' } } } }));
  expect(gql().result).toMatchObject({ status: 200, isError: false, entityIds: new Set(['e1']) });
  expect(requests).toHaveLength(1);

  // What the controller reports follows the mounted console, and is gone once that unmounts.
  expect(getActiveGqlConsole()).toEqual({ query: 'query Foo { x }', variables: '{"a": 1}' });
  unmount();
  expect(getActiveGqlConsole()).toBeNull();
});

it('keeps each connection’s runs and answers apart', async () => {
  const { console: gql } = await openConsole();
  await act(async () => connect(connected('north')));
  // `void` drops the promise of the run. Returning it would make `act` wait for an answer that the
  // test gives only later.
  await act(async () => void gql().run());
  await act(async () => connect(connected('south')));
  // The answer for north arrives while south is shown: it must not appear there, but must be
  // stored under north's key.
  await act(async () => requests[0]!.answer({ status: 200, body: { data: 1 } }));
  expect([gql().result, gql().library.history]).toEqual([null, []]);
  expect([...history.keys()]).toEqual(['saas:north']);
  await act(async () => connect(connected('north')));
  await waitFor(() => expect(gql().library.history).toHaveLength(1));
});

it('shows a run that ends after its page was left on the next one', async () => {
  const first = await openConsole();
  await act(async () => connect(connected('north')));
  await act(async () => void first.console().run());
  // The request is still open here, so its end is handled by callbacks of a hook that is no longer
  // mounted.
  first.unmount();
  const { console: gql } = await openConsole();
  await act(async () => connect(connected('north')));
  expect(gql().library.history).toEqual([]);
  // The run reaches the second page through the query client that both share, not through the
  // state of the first.
  await act(async () => requests[0]!.answer({ status: 200, body: { data: 1 } }));
  await waitFor(() => expect(gql().library.history).toHaveLength(1));
});

it('shows the examples of what is connected until the user writes something', async () => {
  const { console: gql } = await openConsole();
  // There is no schema yet while connecting, so these are the examples of a use case and not of
  // the instance.
  expect(gql().activeId).toBe('entity-by-id');
  await act(async () => connect(connected('north')));
  expect(gql().query).toContain('AmbletExternalSearch');
  // Picking an example doesn't count as writing. The choice survives the next line only because
  // the new schema yields the same examples.
  act(() => gql().pickSample(gql().samples[1]!));
  await act(async () => connect(connected('north'))); // the same schema again
  expect(gql().query).toContain('AmbletExternalEntity');
  act(() => gql().setQuery('{ mine }'));
  // Without a connection the list of examples changes, but the written text stays.
  await act(async () => connect({ status: 'idle' }));
  expect([gql().query, gql().samples.length]).toEqual(['{ mine }', 7]);
});

it('has what was written, and no answer to it, when the page is opened again', async () => {
  const first = await openConsole();
  await act(async () => connect(connected('north')));
  act(() => first.console().setQuery('{ mine }'));
  act(() => first.console().setVariables('{"a": 1}'));
  act(() => first.console().setHeaders('{"X-Trace": "7"}'));
  await act(async () => void first.console().run());
  await act(async () => requests[0]!.answer({ status: 200, body: { data: 1 } }));
  first.unmount();
  const { console: gql } = await openConsole();
  const written = { query: '{ mine }', variables: '{"a": 1}', headers: '{"X-Trace": "7"}', result: null };
  expect(gql()).toMatchObject(written);
  // Another instance brings no new texts either, since what was brought back still counts as the
  // user's own.
  await act(async () => connect(connected('south')));
  expect(gql()).toMatchObject(written);
});

it('leaves variables in their editor that were too long for the history', async () => {
  const { console: gql } = await openConsole();
  await act(async () => connect(connected('north')));
  // One bracket and 100,000 spaces: not valid JSON, so the run fails before any request, yet it
  // still makes a history entry.
  const variables = '['.padEnd(100_001); // not sent anywhere
  act(() => gql().setVariables(variables));
  await act(async () => gql().run());
  // The full entry is shown first and then replaced by the stored one, whose variables were cut;
  // hence the waiting.
  await waitFor(() => expect(gql().library.history).toMatchObject([{ vars: '', isPartial: true }]));
  act(() => gql().pickRun(gql().library.history[0]!));
  expect(gql().variables).toBe(variables);
});

it('sends no variables that aren’t JSON', async () => {
  const { console: gql } = await openConsole();
  await act(async () => connect(connected('north')));
  act(() => gql().setVariables('['));
  await act(async () => gql().run());
  expect(requests).toEqual([]);
  // The status 400 is made up by the console itself, as nothing was sent; that is also why the
  // time is 0.
  expect(gql().result).toMatchObject({ status: 400, isError: true, ms: 0, errors: { count: 1 } });
  await waitFor(() => expect(gql().library.history).toHaveLength(1));
});
