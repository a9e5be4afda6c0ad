// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { ExternalState } from '../../shared/external-state.ts';
import type { Entity } from '../../shared/record-fields.ts';
import { Connections, connected, connectInstance } from './test-connection.tsx';
import { useEntityByRecordLookup, useEntityLookup } from './use-entity-lookup.ts';

// The instance of these tests answers when it is told to: what matters is what happens in between.

const requests: { id: string; answer: (entity: Entity | null) => void; fail: (error: Error) => void }[] = [];
/**
 * Set anew before each test; calling it tells the page of another connection state.
 */
let connect: (state: ExternalState) => void;

const entity = (id: string, edges: string[] = []): Entity => ({ id, edges, records: [{ id: 'r1', source: 'crm' }] });

beforeEach(() => {
  // The tests share this array, so it is emptied for `requests[0]` to be the first request of the
  // running test.
  requests.length = 0;
  // Lookups by entity and by record end in the same list, and each promise stays open until a test
  // calls its `answer` or `fail`.
  const ask = (id: string) =>
    new Promise<Entity | null>((answer, fail) => {
      requests.push({ id, answer, fail });
    });
  connect = connectInstance(connected('north'), { entity: ask, entityByRecord: ask });
});
afterEach(cleanup);

async function view<T>(lookUp: (id: string | null) => T, id: string | null) {
  const hook = renderHook(lookUp, { wrapper: Connections, initialProps: id });
  // The connection's state comes from promises, so they get a chance to resolve here: a lookup
  // with an id has sent its request before the test goes on.
  await act(async () => {});
  return hook;
}
/** Views hear of an answer one turn after it has come. */
const settle = (change: () => void) =>
  act(async () => {
    change();
    for (let turn = 0; turn < 2; turn++) await new Promise((resolve) => setTimeout(resolve));
  });

it('sends one request for all views of an entity, also when one of them refreshes it', async () => {
  const { result } = await view((id) => [useEntityLookup(id), useEntityLookup(id)] as const, 'e1');
  expect(requests).toHaveLength(1);
  expect(result.current[0]).toMatchObject({ entity: null, fetching: true, settled: false });
  await settle(() => requests[0]?.answer(entity('e1')));
  expect(result.current.map((lookup) => lookup.entity?.id)).toEqual(['e1', 'e1']);

  // The second view asks again, and the first one shows `fetching` too, as both read the same
  // query: one more request, not two.
  await settle(() => result.current[1].refetch());
  expect(requests).toHaveLength(2);
  expect(result.current[0].fetching).toBe(true);
});

it('keeps an entity while it is read again, and the same object when nothing has changed', async () => {
  const { result, rerender } = await view(useEntityLookup, 'e1');
  await settle(() => requests[0]?.answer(entity('e1')));
  const first = result.current.entity;
  await settle(() => result.current.refetch());
  // The second request is still open here, so the entity on screen is the one from the first.
  expect(result.current.entity).toBe(first);
  await settle(() => requests[1]?.answer(entity('e1')));
  // `entity('e1')` builds a new object for each answer, so `toBe` holds only because an equal
  // answer leaves the earlier object in place.
  expect(result.current.entity).toBe(first);
  await settle(() => result.current.refetch());
  await settle(() => requests[2]?.answer(entity('e1', ['r1:r2:mail'])));
  expect(result.current.entity).toEqual(entity('e1', ['r1:r2:mail']));
  await settle(() => result.current.refetch());
  // Null is an answer and not a failure: it takes the place of the entity that was shown.
  await settle(() => requests[3]?.answer(null));
  expect(result.current).toMatchObject({ entity: null, settled: true });

  // The id is part of the query's key, so `e2` starts unsettled and takes over nothing from `e1`.
  rerender('e2');
  expect(result.current).toMatchObject({ entity: null, settled: false });
});

it('asks nothing without an id or a ready connection', async () => {
  const { result, rerender } = await view(useEntityLookup, null);
  await settle(() => connect(connected('north', { status: 'connecting' })));
  rerender('e1');
  // There is an id by now, but a connection that isn't ready gives no engine, which keeps the
  // query off.
  expect([requests.length, result.current.fetching]).toEqual([0, false]);
  await settle(() => connect(connected('north')));
  expect(requests.map(({ id }) => id)).toEqual(['e1']);
});

it('shows only the answer for the id on screen, and tells unknown records from failures', async () => {
  const { result, rerender } = await view(useEntityByRecordLookup, 'r1');
  rerender('r2');
  // This answers `r1`, while the view has moved on to `r2`, whose own request is still open.
  await settle(() => requests[0]?.answer(entity('e1')));
  expect(result.current).toMatchObject({ entity: null, fetching: true });
  await settle(() => requests[1]?.answer(null));
  expect(result.current).toMatchObject({ entity: null, error: null, settled: true });

  rerender('r3');
  // A failure settles the lookup as well, and `fetchedAt` stays null because no answer has ever
  // come for `r3`.
  await settle(() => requests[2]?.fail(new Error('The instance is asleep.')));
  expect(result.current).toMatchObject({
    entity: null,
    error: { message: 'The instance is asleep.' },
    settled: true,
    fetchedAt: null,
  });
});

it('gives nobody an answer of the instance that was connected before', async () => {
  const { result } = await view(useEntityLookup, 'e1');
  // The id stays the same, but the key also names the connection, so `e1` is asked for a second
  // time.
  await settle(() => connect(connected('south')));
  expect(requests).toHaveLength(2);
  // The answer from `north` comes after the switch. The differing edges tell the two answers
  // apart, as their ids are equal.
  await settle(() => requests[0]?.answer(entity('e1', ['north'])));
  expect(result.current.entity).toBeNull();
  await settle(() => requests[1]?.answer(entity('e1', ['south'])));
  expect(result.current.entity?.edges).toEqual(['south']);
});
