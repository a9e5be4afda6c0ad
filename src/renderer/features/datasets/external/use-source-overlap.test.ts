// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { cleanup, renderHook, waitFor } from '@testing-library/react';
import { createElement, type ReactNode } from 'react';
import { afterEach, expect, it } from 'vitest';
import type { DatasetsStatus, ExternalSourceOverlap } from '../../../../shared/external-datasets.ts';
import { useSourceOverlap } from './use-source-overlap.ts';

afterEach(cleanup);

it('shows an earlier list until the next one is read, but never that there was none', async () => {
  // Without a resultTime this answer doesn't count as a list, so the hook won't carry it over as a
  // placeholder when the key changes.
  let stored: ExternalSourceOverlap = { available: false, aggregate: null };
  Object.assign(window, { vandrel: { external: { datasets: { overlap: async () => stored } } } });
  const client = new QueryClient();
  const seen: unknown[] = [];
  const { rerender } = renderHook(
    (status: Pick<DatasetsStatus, 'phase' | 'resultTime'>) => {
      const { overlap, isLoading } = useSourceOverlap('claimsdb', { instanceId: 'claimsdb', totalCount: 1, ...status });
      const next = isLoading ? 'loading' : (overlap?.resultTime ?? 'no list');
      // Noted only once the phase is ready, and only when it differs from the last entry. What is
      // shown while the phase is running, such as 'no list', therefore stays out of the sequence.
      if (status.phase === 'ready' && next !== seen.at(-1)) seen.push(next);
    },
    {
      initialProps: { phase: 'running' },
      wrapper: ({ children }: { children: ReactNode }) => createElement(QueryClientProvider, { client }, children),
    },
  );
  // The read under the key 'earlier' has to settle first, so that the empty answer is what the
  // next key could fall back on. Monday then starts with 'loading', while Tuesday has Monday's
  // list to show until its own arrives.
  await waitFor(() => expect(client.isFetching()).toBe(0));
  for (const resultTime of ['Monday', 'Tuesday']) {
    stored = { available: true, aggregate: null, resultTime };
    rerender({ phase: 'ready', resultTime });
    await waitFor(() => expect(seen.at(-1)).toBe(resultTime));
  }
  expect(seen).toEqual(['loading', 'Monday', 'Tuesday']);
});
