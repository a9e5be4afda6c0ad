/*
 * Checks the filter value and the words that a bar of a number chart gets from its index, using
 * histograms built from real cells instead of handmade bounds.
 */
import { expect, it } from 'vitest';
import { buildNumericHistogram } from '../../../shared/column-profile.ts';
import { numericBin } from './numeric-bin.ts';

// With twelve bars from 0 to 1, bar 1 runs from 1/12 to 2/12: six decimals in the filter, two in
// the words.
it.each([
  ['a bar for each whole number', ['1', '2', '3', '5'], true, 2, { value: '3', words: '3' }],
  ['the first of twelve', ['0', '7', '120'], true, 0, { value: '0..10', words: '0 – 10' }],
  ['the last one, with its end', ['0', '7', '120'], true, 11, { value: '110..120]', words: '110 – 120' }],
  ['fractions', ['0', '0.7', '1'], false, 1, { value: '0.083333..0.166667', words: '0.08 – 0.17' }],
  ['equal values', ['2.5', '2.5'], false, 0, { value: '2.5..2.5]', words: '2.50' }],
])('%s', (_case, values, areWhole, index, bin) => {
  expect(numericBin(buildNumericHistogram(values, areWhole)!, index)).toEqual(bin);
});
