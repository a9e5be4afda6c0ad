// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { createElement, type ReactNode } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import type { DemoModeState } from '../../../shared/ipc-contracts/preferences.ts';
import { useDemoMode } from './use-demo-mode.ts';

afterEach(cleanup);

const profile = (id: string) => ({ id, name: id, useCaseId: 'person' }) as const;

/**
 * Renders the hook over a faked bridge and waits for the stored demo. The state is handed out as a
 * function, because each render replaces result.current.
 */
async function openPage(stored: DemoModeState, isAdmin = true) {
  const set = vi.fn(async (state: DemoModeState) => state);
  vi.stubGlobal('vandrel', { demoMode: { get: async () => stored, set } });
  // Made outside the wrapper, so the cache outlives a rerender.
  const queryClient = new QueryClient();
  const props = { isAdmin, profiles: [profile('a')] };
  const { result, rerender } = renderHook(({ isAdmin, profiles }) => useDemoMode(isAdmin, profiles), {
    initialProps: props,
    wrapper: ({ children }: { children: ReactNode }) =>
      createElement(QueryClientProvider, { client: queryClient }, children),
  });
  const phase = stored.active ? 'active' : 'off';
  // Before the stored demo arrives the phase is 'off', and for anybody but an administrator
  // isKnown is true from the start. For a running demo, the phase is what proves that it was read.
  await waitFor(() => expect(result.current).toMatchObject({ phase, isKnown: true }));
  // Keeps 'a' in a new array: the effect runs again, but only the other id counts as added.
  const addProfile = (id: string) => rerender({ isAdmin, profiles: [profile('a'), profile(id)] });
  return { demo: () => result.current, set, addProfile };
}

it('shows the chosen profiles and those made meanwhile, and keeps the list for the next demo', async () => {
  const { demo, set, addProfile } = await openPage({ active: false, allowList: ['a'] });
  act(() => demo().advance());
  act(() => demo().toggle('saas:abcdefgh'));
  expect(demo()).toMatchObject({ selecting: true, inDemo: false });
  // Neither the phase before nor the one after is active, so nothing is written yet.
  expect(set).not.toHaveBeenCalled();

  act(() => demo().advance());
  expect(set).toHaveBeenLastCalledWith({ active: true, allowList: ['a', 'saas:abcdefgh'] });
  addProfile('new');
  // A set keeps the order of insertion, so the new profile comes last.
  const allowList = ['a', 'saas:abcdefgh', 'new'];
  expect(set).toHaveBeenLastCalledWith({ active: true, allowList });
  expect([...demo().selection]).toEqual(allowList);

  // Ending the demo is written too, since the phase it leaves is active, and the selection goes
  // along unchanged.
  act(() => demo().advance());
  expect(demo()).toMatchObject({ selecting: false, inDemo: false });
  expect(set).toHaveBeenLastCalledWith({ active: false, allowList });
});

// The stored phase stays 'active' here, but inDemo also asks for an administrator. So the new
// profile isn't added to the empty list, and nothing is written.
it('hides nothing from anybody but an administrator', async () => {
  const { demo, set, addProfile } = await openPage({ active: true, allowList: [] }, false);
  addProfile('new');
  expect(demo()).toMatchObject({ selecting: false, inDemo: false, isKnown: true });
  expect(set).not.toHaveBeenCalled();
});
