/*
 * Pins down folding, width and cutting to the exact pixel.
 */
import { expect, it } from 'vitest';
import { fitText, foldText, textWidth } from './font.ts';

it.each([
  ['Jürgen Groß', 'JURGEN GROSS'],
  ['Œuvre Łódź', 'OEUVRE LODZ'],
  ['“It’s”\t–…', '"IT\'S" -...'],
  ['🐟 Ωmega', '? ?MEGA'],
])('writes %s as %s', (text, folded) => {
  expect(foldText(text)).toBe(folded);
});

it.each([
  ['', 0],
  ['I', 3],
  ['A.', 7],
])('"%s" is %i wide', (text, width) => {
  expect(textWidth(text)).toBe(width);
});

// INA OST has 31 columns of glyphs and 6 gaps, 37 in all. For 30 the cut falls right after the
// blank, which is then dropped.
it.each([
  ['stays whole where it just fits', 37, 'INA OST'],
  ['is cut where it would be a pixel wider', 36, 'INA O...'],
  ['has no blank before the dots', 30, 'INA...'],
])('a text %s', (_case, maxWidth, fitted) => {
  expect(fitText('Ina Ost', maxWidth)).toBe(fitted);
  expect(textWidth(fitted)).toBeLessThanOrEqual(maxWidth);
});
