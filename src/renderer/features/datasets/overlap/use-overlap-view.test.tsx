// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { vennDatasetsController } from '../../../lib/steering/overlap-controllers.ts';
import { useVennSlots } from './use-overlap-view.ts';

// Unmounting ends the subscription and the active value in the controller, which both tests share.
afterEach(cleanup);

it('fills the circles of a Venn diagram with datasets that are there', () => {
  const { result, rerender } = renderHook((ids: string[]) => useVennSlots(ids), {
    initialProps: ['e', 'd', 'c', 'b', 'a'],
  });
  const slots = () => result.current[0];
  expect(slots()).toEqual(['e', 'd', 'c']);
  rerender(['f', 'd', 'c', 'b', 'a']);
  // The others move up, but 'f' gets no free circle as long as one of the former datasets is left.
  expect(slots()).toEqual(['d', 'c']);
  rerender(['f', 'b', 'a']);
  expect(slots()).toEqual(['f', 'b', 'a']);

  act(() => vennDatasetsController.request(['gone', 'b']));
  expect(slots()).toEqual(['b']);
  act(() => vennDatasetsController.request(['gone']));
  // A request that names no known dataset changes nothing.
  expect(slots()).toEqual(['b']);
  expect(vennDatasetsController.getActive()).toEqual(['b']);
  rerender([]);
  expect(slots()).toEqual([]);
});

it('begins with what an agent asked for', () => {
  // Made before the hook is there, so it waits as pending. Unknown ids are dropped before the cut
  // to three, hence 'b' still gets a circle and 'd' doesn't.
  vennDatasetsController.request(['a', 'gone', 'c', 'b', 'd']);
  const { result } = renderHook(() => useVennSlots(['e', 'd', 'c', 'b', 'a']));
  expect(result.current[0]).toEqual(['a', 'c', 'b']);
});
