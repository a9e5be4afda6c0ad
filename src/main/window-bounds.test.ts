/*
 * Checks on a faked clock which windows count as visible and which changes of bounds get written.
 * With `open`, `becomes` changes what the next capture returns, the calls on `memory` report the
 * event, and `written` collects what reaches the store. Changes count only from a baseline taken
 * after 300 ms, so a test that expects a write advances the clock that far first.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { WindowBounds } from './settings.ts';
import { boundsAreVisible, rememberBounds } from './window-bounds.ts';

const placed: WindowBounds = { x: 10, y: 20, width: 1280, height: 800, isMaximized: false };
const screen = [{ x: 0, y: 0, width: 1920, height: 1050 }];

it.each([
  ['one pixel on the screen', { x: 1919, y: 1049 }, true],
  ['touches its right edge', { x: 1920, y: 0 }, false],
  ['touches its left edge', { x: -1280, y: 0 }, false],
  ['above it', { x: 0, y: -900 }, false],
  ['no position', { x: undefined, y: undefined }, true],
])('knows whether a window would be seen: %s', (_case, position, isVisible) => {
  expect(boundsAreVisible({ ...placed, ...position } as WindowBounds, screen)).toBe(isVisible);
});

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function open() {
  const written: WindowBounds[] = [];
  let now = placed;
  const memory = rememberBounds(
    () => now,
    (bounds) => written.push(bounds),
  );
  const becomes = (change: Partial<WindowBounds>) => {
    now = { ...now, ...change };
  };
  return { written, memory, becomes };
}

it('writes a burst of moves once, and nothing for a window left alone', () => {
  const { written, memory, becomes } = open();
  vi.advanceTimersByTime(300);
  memory.closed();
  expect(written).toEqual([]);
  // Moves come 5 ms apart and each restarts the 250 ms wait, so just the last one, x = 30, is
  // written.
  for (let x = 11; x <= 30; x++) {
    becomes({ x });
    memory.movedOrResized();
    vi.advanceTimersByTime(5);
  }
  expect(written).toEqual([]);
  vi.advanceTimersByTime(250);
  expect(written).toEqual([{ ...placed, x: 30 }]);
});

it('stores the way back to the first bounds, too', () => {
  const { written, memory, becomes } = open();
  vi.advanceTimersByTime(300);
  // Bounds are compared with those last stored, not with the baseline; otherwise the way back
  // would look like no change.
  becomes({ isMaximized: true });
  memory.maximizedOrRestored();
  becomes({ isMaximized: false });
  memory.maximizedOrRestored();
  memory.closed();
  expect(written.map(({ isMaximized }) => isMaximized)).toEqual([true, false]);
});

it('tries again later when the disk is full', () => {
  let isFull = true;
  const written: WindowBounds[] = [];
  let now = placed;
  const memory = rememberBounds(
    () => now,
    (bounds) => {
      if (isFull) throw new Error('no space left');
      written.push(bounds);
    },
  );
  vi.advanceTimersByTime(300);
  now = { ...placed, x: 11 };
  memory.movedOrResized();
  vi.advanceTimersByTime(250);
  isFull = false;
  // The failed write left the remembered bounds as they were, so closing still finds a difference
  // and writes at once.
  memory.closed();
  expect(written).toEqual([now]);
});

it('writes nothing for a window closed before it came to rest', () => {
  const { written, memory, becomes } = open();
  becomes({ x: 99 });
  // No baseline has been taken yet, so there is nothing to compare with and the save is skipped.
  memory.closed();
  vi.advanceTimersByTime(1000);
  expect(written).toEqual([]);
});
