/*
 * Checks on which side of its trigger a menu opens and how high it may grow, in a window of fixed
 * size, including triggers that lie partly outside it.
 */
import { expect, it } from 'vitest';
import { menuPosition } from './menu-position.ts';

const right = 100; // the trigger ends 100 px before the edge of a window of 1000 x 600

// Each row holds the trigger's edges, the menu's height and the placement. A tie goes below: with
// edges 284 and 316, 600 - 316 - 18 and 284 - 18 both leave 266. Off the window at 622, the room
// below is -40, so even a menu of height 0 goes above.
it.each([
  ['fits below', { top: 100, bottom: 132 }, 450, { right, top: 138, maxHeight: 450 }],
  ['fits above only', { top: 400, bottom: 432 }, 200, { right, bottom: 206, maxHeight: 382 }],
  ['fits nowhere, more room above', { top: 400, bottom: 432 }, 900, { right, bottom: 206, maxHeight: 382 }],
  ['fits nowhere, as much room below', { top: 284, bottom: 316 }, 900, { right, top: 322, maxHeight: 266 }],
  ['hangs on a trigger that has left the window', { top: 590, bottom: 622 }, 0, { right, bottom: 16, maxHeight: 572 }],
  ['hangs on a trigger higher than the window', { top: -10, bottom: 640 }, 80, { right, bottom: 616, maxHeight: 0 }],
])('a menu that %s', (_case, trigger, height, placement) => {
  expect(menuPosition({ ...trigger, right: 900 }, height, 1000, 600)).toEqual(placement);
});
