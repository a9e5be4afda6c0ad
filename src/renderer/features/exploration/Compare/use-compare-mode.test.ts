// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import type { CompareMode } from '../../../../shared/diagram-modes.ts';
import { getActiveCompareMode, requestCompareMode } from './mode-controller.ts';
import { useCompareMode } from './use-compare-mode.ts';

// Unmounting runs the hook's effect cleanup, which clears the active view in the controller that
// all tests here share.
afterEach(cleanup);

/**
 * Gives the shown mode alone, without the setter. With hasConsistency false, only that one view
 * can't be shown.
 */
const render = (compareKey: string, hasConsistency = true) => {
  const canShow = (mode: CompareMode) => mode !== 'consistency' || hasConsistency;
  return renderHook(() => useCompareMode(compareKey, canShow)[0]);
};

it('begins with the view that an agent has asked for, and later follows requests for its own pair', () => {
  // Asked before anything is mounted, so the hook has to pick it up as a pending request.
  requestCompareMode('a+b', 'attributes');
  // The same two ids in the other order are a different key and must not receive the request.
  const other = render('b+a');
  const asked = render('a+b');
  expect([other.result.current, asked.result.current]).toEqual(['golden', 'attributes']);

  act(() => requestCompareMode('a+b', 'consistency'));
  expect([other.result.current, asked.result.current]).toEqual(['golden', 'consistency']);
  expect(getActiveCompareMode('a+b')).toBe('consistency');
  asked.unmount();
  // The active view is gone with the hook that reported it.
  expect(getActiveCompareMode('a+b')).toBeNull();
});

it('shows and reports the golden records where there is nothing to tell of consistency', () => {
  const { result } = render('c+d', false);
  // The request is accepted, but the view falls back, and what is reported is the view shown and
  // not the one wanted.
  act(() => requestCompareMode('c+d', 'consistency'));
  expect([result.current, getActiveCompareMode('c+d')]).toEqual(['golden', 'golden']);
});
