// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { tableFilterController, tableSortController } from './table-controllers.ts';
import { useExprFilterSteering, useSortSteering, useStringFilterSteering } from './table-steering.ts';

/**
 * Has to return a promise, since the tracking code calls catch on the result.
 */
const tracked = vi.fn(async () => {});
beforeEach(() => {
  vi.useFakeTimers();
  tracked.mockClear();
  vi.stubGlobal('vandrel', { analytics: { track: tracked } });
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('takes a filter that waited for the table, reports what it shows, and counts typing once', () => {
  // Asked for before the table exists, so the request waits until the effect of the first render
  // takes it.
  tableFilterController.request('records:e1', ['anna', 'berg']);
  const { result, unmount } = renderHook(() => {
    const [query, setQuery] = useState('');
    useStringFilterSteering('records:e1', query, setQuery);
    return { query, setQuery };
  });
  expect(result.current.query).toBe('anna berg');
  // Each text gets its own act, so that the effects run for each one and start the wait anew. The
  // change from nothing to "anna berg" had begun the same wait, and it too merges into the one
  // event.
  for (const text of ['a', 'an', 'ann']) act(() => result.current.setQuery(text));
  expect(tableFilterController.getActive('records:e1')).toBe('ann');
  vi.advanceTimersByTime(800);
  expect(tracked.mock.calls).toEqual([['Table Filtered', { table: 'records', mode: 'text' }]]);
  unmount();
  expect(tableFilterController.getActive('records:e1')).toBeNull();
});

it('hands filters and sorts to a table that is shown, and takes an equal list for no change', () => {
  const [replaced, sorted] = [vi.fn(), vi.fn()];
  const { rerender } = renderHook(
    ({ dir }: { dir: 'asc' | 'desc' }) => {
      useExprFilterSteering('data', replaced, ['city=Bonn']);
      useSortSteering('data', sorted, { key: 'name', dir });
    },
    { initialProps: { dir: 'asc' } },
  );
  // Every render passes a new array with the same expression. The report must stay the same
  // object, or each render would take it back and set it again.
  const report = tableFilterController.getActive('data');
  rerender({ dir: 'asc' });
  expect(tableFilterController.getActive('data')).toBe(report);
  // A single text reaches a table of expressions as a list of one.
  tableFilterController.request('data', 'city=Köln');
  tableSortController.request('data', { key: 'city', dir: 'desc' });
  expect(replaced).toHaveBeenCalledWith(['city=Köln']);
  expect(sorted).toHaveBeenCalledWith({ key: 'city', dir: 'desc' });
  rerender({ dir: 'desc' });
  // The first render is no change and the mocks alter no state, so only the turn from asc to desc
  // counts.
  expect(tracked.mock.calls).toEqual([['Table Sorted', { table: 'data', column: 'name', direction: 'desc' }]]);
});
