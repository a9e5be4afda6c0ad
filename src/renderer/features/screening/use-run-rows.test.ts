// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { cleanup, renderHook, waitFor } from '@testing-library/react';
import { createElement, type ReactNode } from 'react';
import { afterEach, expect, it } from 'vitest';
import type { BatchSearchMetadata } from '../../../shared/batch-search.ts';
import type { BatchSearchRowsRequest } from '../../../shared/ipc-contracts/screening.ts';
import { HITS_FIRST, type RowFilter } from './use-row-filter.ts';
import { useRunRows } from './use-run-rows.ts';

afterEach(cleanup);

const run = { runId: 'bs_1' } as BatchSearchMetadata;
const filterOf = (term: string): RowFilter => ({ query: { text: term, term }, chips: [], sort: HITS_FIRST });

it('never takes the filtered rows for the whole run, nor the whole run away while others are read', async () => {
  // A typed term reaches the bridge as a chip, so "anna" is answered with a total of 1 and the
  // empty term with 3.
  const rows = async ({ chips = [] }: BatchSearchRowsRequest) => {
    const total = chips.length > 0 ? 1 : 3;
    // Columns, profiles, counts and shared must all be present, or the hook gives no view at all.
    return { rows: [], total, columns: [], profiles: {}, counts: { rows: total }, shared: [] };
  };
  Object.assign(window, { vandrel: { batchSearch: { rows } } });
  const client = new QueryClient();
  const seen: unknown[] = [];
  const { rerender } = renderHook(
    (term: string) => {
      const { isFiltered, view, runView } = useRunRows(run, filterOf(term));
      const next = [isFiltered, view?.counts.rows, runView?.counts.rows];
      // Keeps each state that differs from the one before, so that a wrong pairing drawn for a
      // moment, such as [false, 1, 1], is caught too.
      if (JSON.stringify(next) !== JSON.stringify(seen.at(-1))) seen.push(next);
    },
    {
      initialProps: '',
      wrapper: ({ children }: { children: ReactNode }) => createElement(QueryClientProvider, { client }, children),
    },
  );
  // Each triple holds whether the rows are filtered, the count of those in view and the count of
  // the whole run.
  const [all, some] = [
    [false, 3, 3],
    [true, 1, 3],
  ];
  await waitFor(() => expect(seen.at(-1)).toEqual(all));
  rerender('anna');
  await waitFor(() => expect(seen.at(-1)).toEqual(some));
  rerender('');
  await waitFor(() => expect(seen.at(-1)).toEqual(all));
  // The first entry comes from the render before any answer and is left out. The others must be
  // exactly these three, with no empty or mixed state between them.
  expect(seen.slice(1)).toEqual([all, some, all]);
});
