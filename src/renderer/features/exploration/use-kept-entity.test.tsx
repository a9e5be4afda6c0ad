// @vitest-environment jsdom
import { renderHook } from '@testing-library/react';
import { expect, it } from 'vitest';
import { useKeptEntity } from './use-kept-entity.ts';

/**
 * Each call builds new objects. Where `toBe` holds after another call with equal content, the hook
 * has kept the earlier object.
 */
const entity = (id: string, edges: string[] = []) => ({ id, edges, records: [{ id: 'r1', source: 'crm' }] });

it('shows an entity while it is read again, and the same object when nothing has changed', () => {
  const lookup = (found: ReturnType<typeof entity> | null, fetching = false) => ({
    id: 'e1',
    lookup: { entity: found, fetching, error: null, settled: !fetching, fetchedAt: null, refetch() {} },
  });
  const { result, rerender } = renderHook(({ id, lookup }) => useKeptEntity(id, lookup), {
    initialProps: lookup(entity('e1')),
  });
  const first = result.current;
  rerender(lookup(null, true));
  expect(result.current).toBe(first);
  rerender(lookup(entity('e1')));
  expect(result.current).toBe(first);
  rerender(lookup(entity('e1', ['r1:r2:mail'])));
  expect(result.current).toEqual(entity('e1', ['r1:r2:mail']));

  // The lookup is still fetching, but for another id, so `e1` must not stand in for `e2`.
  rerender({ ...lookup(null, true), id: 'e2' });
  expect(result.current).toBeNull();
  rerender(lookup(entity('e1')));
  // Nothing is being fetched any more and there is no entity: it is gone, so the kept one goes
  // too.
  rerender(lookup(null));
  expect(result.current).toBeNull();
});
