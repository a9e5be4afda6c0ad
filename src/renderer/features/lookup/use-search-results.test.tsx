// @vitest-environment jsdom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import type { SearchParams } from '../../../shared/entity-engine.ts';
import { Connections, connected, connectInstance } from '../../connection/test-connection.tsx';
import { useSearchResults } from './use-search-results.ts';

// Unmounts the hook of one case before the next connects its own instance.
afterEach(cleanup);

/** An instance that knows so many entities. */
function instanceWith(count: number, { tellsTotal = true, canPage = true } = {}) {
  // Notes each search as its values and page, so that a case can tell what was asked last.
  const asked: unknown[] = [];
  const ids = Array.from({ length: count }, (_, at) => `e${at}`);
  const search = async ({ params, page, pageSize }: { params: object; page: number; pageSize: number }) => {
    asked.push([params, page]);
    // Pages count from 1. Without paging the instance ignores the page and answers with everything
    // at once.
    const found = canPage ? ids.slice((page - 1) * pageSize, page * pageSize) : ids;
    return { entities: found.map((id) => ({ id, records: [] })), ...(tellsTotal && { totalCount: count }) };
  };
  connectInstance(connected('north'), { search });
  const start: { params: SearchParams | null } = { params: { city: 'Kiel' } };
  const hook = renderHook(({ params }) => useSearchResults(params), { wrapper: Connections, initialProps: start });
  const counts = () => {
    const { entities, totalCount, hasMore } = hook.result.current;
    return [entities.length, totalCount, hasMore];
  };
  return { asked, ids, hook, counts };
}

// Each triple is loaded, total, more to come. Without a total the hook counts what it has and
// stops at a page that isn't full, here the third with 5. Without pages all 45 arrive at once, so
// the later triples repeat the first.
it.each([
  ['a total', {}, [20, 45, true], [40, 45, true], [45, 45, false]],
  ['no total', { tellsTotal: false }, [20, 20, true], [40, 40, true], [45, 45, false]],
  ['no pages', { canPage: false }, [45, 45, false], [45, 45, false], [45, 45, false]],
])('loads what there is from an instance with %s', async (_case, options, ...pages) => {
  const { hook, counts } = instanceWith(45, options);
  for (const page of pages) {
    await waitFor(() => expect(counts()).toEqual(page));
    if (hook.result.current.hasMore) act(() => hook.result.current.loadMore());
  }
});

it('begins anew with other values, and lists an entity once that moved to the next page', async () => {
  const { asked, ids, hook, counts } = instanceWith(40);
  await waitFor(() => expect(counts()).toEqual([20, 40, true]));
  // Changes the array that `search` reads, so e19 slips from the first page to the second. That
  // one holds e19 to e38, of which 19 are new: 39 entities, though 40 were loaded and the total is
  // reached.
  ids.unshift('new');
  act(() => hook.result.current.loadMore());
  await waitFor(() => expect(counts()).toEqual([39, 40, false]));

  hook.rerender({ params: { city: 'Bonn' } });
  // Checked without waiting: the old hits must be gone at once, not only when the new answer
  // comes.
  expect(counts()).toEqual([0, 0, false]);
  expect(hook.result.current.fetching).toBe(true);
  hook.rerender({ params: null });
  expect(hook.result.current.fetching).toBe(false);
  // The last search is still the one for Bonn, so null asked for nothing.
  expect(asked.at(-1)).toEqual([{ city: 'Bonn' }, 1]);
});
