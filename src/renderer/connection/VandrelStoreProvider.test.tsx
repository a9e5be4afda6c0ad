// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import type { RuntimeState } from '../../shared/ipc-contracts/profiles.ts';
import { useVandrel, VandrelStoreProvider } from './VandrelStoreProvider.tsx';

afterEach(cleanup);

const profile = { id: 'north', name: 'North', useCaseId: 'person' };
const ready: RuntimeState = { status: 'ready', profileId: 'north', endpointUrl: 'http://localhost:1/graphql' };

// Both cases answer `idle` to the first question about the engine. They differ only in whether a
// `ready` state is pushed before that answer.
it.each([
  ['starts the engine of the last profile', undefined, 1, 'idle'],
  ['leaves an engine alone that became ready while the first answers were on their way', ready, 0, 'ready'],
])('%s', async (_case, pushed, starts, status) => {
  let push: (state: RuntimeState) => void = () => {};
  let answer: (state: RuntimeState) => void = () => {};
  const activate = vi.fn(async () => ready);
  vi.stubGlobal('vandrel', {
    profiles: { list: async () => [profile], activeId: async () => 'north', onChanged: () => () => {} },
    runtime: {
      // Stays open until the test calls `answer`, which holds up the whole `readStore`, as that
      // waits for all its answers together.
      status: () => new Promise<RuntimeState>((resolve) => (answer = resolve)),
      onChanged: (listener: typeof push) => {
        push = listener;
        return () => {};
      },
      activate,
    },
    external: { unmanaged: { list: async () => [] } },
  });
  const { result } = renderHook(useVandrel, { wrapper: VandrelStoreProvider });
  await act(async () => {
    // The order matters: the push comes first, then the older answer `idle`, which must not
    // overwrite it.
    if (pushed) push(pushed);
    answer({ status: 'idle' });
  });
  // In the first case the status stays `idle` although `activate` resolves with `ready`: the store
  // takes the engine's state from pushes, not from the result of that call.
  expect(result.current).toMatchObject({ ready: true, activeProfile: profile, runtimeState: { status } });
  expect(activate).toHaveBeenCalledTimes(starts);
});
