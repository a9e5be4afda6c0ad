// @vitest-environment jsdom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import type { ExternalState } from '../../shared/external-state.ts';
import { useExternalConnection } from './ExternalConnectionProvider.tsx';
import { Connections, connected, connectInstance } from './test-connection.tsx';

afterEach(cleanup);

/** As it arrives from the main process: all objects are new. */
const state = (status: ExternalState['status'], fields: string[], instanceId = 'north') => ({
  ...connected(instanceId, { status }),
  schema: { record: { fields: fields.map((id) => ({ id })) } } as unknown as NonNullable<ExternalState['schema']>,
});

// Equal fields arrive in new objects each time, so `toBe` on the schema proves that the provider
// kept the first object and didn't just pass on an equal one.
it('describes an instance by the same object until its fields change', async () => {
  const connect = connectInstance(state('ready', ['city']), {});
  const { result } = renderHook(() => useExternalConnection().state, { wrapper: Connections });
  await waitFor(() => expect(result.current.status).toBe('ready'));
  const { schema } = result.current;
  const { schema: _, ...undescribed } = state('connecting', []);
  // The middle state has no schema while the instance connects again: the known one must fill the
  // gap and still be the same object when the fields come back.
  for (const next of [state('ready', ['city']), undescribed, state('ready', ['city'])]) {
    act(() => connect(next));
    expect(result.current).toMatchObject({ status: next.status });
    expect(result.current.schema).toBe(schema);
  }
  // Now the fields differ, from city to town, so the new schema has to replace the kept one.
  act(() => connect(state('ready', ['town'])));
  expect(result.current.schema).toEqual(state('ready', ['town']).schema);
  // Another instance that isn't described yet must not inherit the fields of north.
  act(() => connect({ ...undescribed, instance: connected('south').instance! }));
  expect(result.current.schema).toBeUndefined();
});
