// @vitest-environment jsdom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { createElement, type ReactNode } from 'react';
import { afterEach, expect, it } from 'vitest';
import type { ScreeningList } from '../../../shared/screening-list.ts';
import { Connections, connected, connectInstance } from '../../connection/test-connection.tsx';
import { WorkspaceTabProvider } from '../../lib/workspace-tab.ts';
import { useScreeningHistory } from './use-screening-history.ts';

afterEach(cleanup);

it('tells why a list could not be deleted until the lists are read again', async () => {
  const screeningLists = {
    list: async () => [],
    getRetention: async () => 30,
    remove: async () => {
      throw new Error('The list is being run.');
    },
  };
  connectInstance(connected('north'), {}, { screeningLists });
  // The wrapper reads this variable whenever it renders, so the tab is hidden or shown by changing
  // it and then calling rerender.
  let active = true;
  const { result, rerender } = renderHook(useScreeningHistory, {
    wrapper: ({ children }: { children: ReactNode }) =>
      createElement(
        Connections,
        null,
        createElement(WorkspaceTabProvider, { value: { active, activate() {}, guardClose: () => () => {} } }, children),
      ),
  });
  await waitFor(() => expect(result.current.lists).toEqual([]));
  // This resolves although the bridge call throws, because the hook turns the failure into its
  // error text.
  await act(() => result.current.remove({ id: 'people' } as ScreeningList));
  expect(result.current.error).toBe('The list is being run.');

  // Hiding the tab reads nothing, so the time of the last reading stays the same and the message
  // with it.
  active = false;
  rerender();
  expect(result.current.error).toBe('The list is being run.');
  active = true;
  rerender();
  // Showing the tab reads the lists again. The refusal then belongs to an older reading, and the
  // error falls back to that of the query, which is null.
  await waitFor(() => expect(result.current.error).toBeNull());
});
