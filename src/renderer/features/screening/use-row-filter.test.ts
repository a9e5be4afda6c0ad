// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { cleanup, renderHook, waitFor } from '@testing-library/react';
import { createElement, type ReactNode } from 'react';
import { afterEach, expect, it } from 'vitest';
import type { BatchSearchMetadata } from '../../../shared/batch-search.ts';
import { CHANGED_FILTER } from './quick-filters.ts';
import { useRowFilter } from './use-row-filter.ts';

afterEach(cleanup);

it.each([
  [
    'begins with what a whole run has changed',
    'complete',
    2,
    [expect.objectContaining({ field: CHANGED_FILTER.field })],
  ],
  ['shows all rows when nothing has changed', 'complete', 0, []],
  ['shows all rows of a run that was cancelled', 'canceled', 2, []],
  ['shows all rows of a run that was interrupted', 'failed', 2, []],
])('%s', async (_case, outcome, changed, chips) => {
  // Each kind needs a number here: changedRowCount adds up all five, and a missing one would make
  // the sum NaN, which is never above 0.
  const counts = { 'new-match': changed, 'match-lost': 0, 'new-row': 0, 'row-changed': 0, 'not-compared': 0 };
  Object.assign(window, { vandrel: { screeningLists: { runDiff: async () => ({ counts }) } } });
  const metadata = { runId: 'bs_2', outcome, list: { previousRunId: 'bs_1' } } as BatchSearchMetadata;
  // Each case has a client of its own. They all use the run id "bs_2", which is in the query key,
  // so a shared cache could answer one case with the counts of another.
  const client = new QueryClient();
  const { result } = renderHook(() => useRowFilter(metadata, undefined), {
    wrapper: ({ children }: { children: ReactNode }) => createElement(QueryClientProvider, { client }, children),
  });
  // Until the diff has arrived the filter is null and the chips are undefined, so this waits even
  // where no chips are expected.
  await waitFor(() => expect(result.current.filter?.chips).toEqual(chips));
});
