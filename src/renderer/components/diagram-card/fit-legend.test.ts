/*
 * Checks how fitLegend picks its layout at and just below the widths where it changes, with three
 * entries of 100 pixels.
 */
import { expect, it } from 'vitest';
import { fitLegend } from './fit-legend.ts';

// Three entries take 3 * 100 + 2 * 14 = 328 pixels.
it.each([
  ['a footer that is not laid out shows all', 0, 200, { below: false, shown: 3 }],
  ['all fit beside the description', 200 + 16 + 328, 200, { below: false, shown: 3 }],
  ['all fit under it', 200 + 16 + 327, 200, { below: true, shown: 3 }],
  ['some fit under it, with the more-text', 327, 200, { below: true, shown: 2 }],
  ['all fit alone', 328, null, { below: false, shown: 3 }],
  ['some fit alone', 327, null, { below: false, shown: 2 }],
  ['two would fit, but not with the more-text', 247, null, { below: false, shown: 1 }],
  ['none fits', 50, null, { below: false, shown: 0 }],
])('%s', (_case, available, description, fit) => {
  // Two entries with the more-text take 214 + 14 + 34 = 262 pixels, so 327 shows two and 247 shows
  // one.
  expect(fitLegend({ available, description, entries: [100, 100, 100], more: 34 })).toEqual(fit);
});
