/*
 * Checks where `fitText` cuts, for letters of different widths, accents, spaces and square
 * characters.
 */
import { expect, it } from 'vitest';
import { fitText } from './fit-text.ts';

// In 24 units four monospaced characters fit, so `abcde` keeps three and gives the fourth place to
// the mark.
it.each([
  ['keeps what fits to the unit', 'abcd', { width: 24, size: 10, isMono: true }, 'abcd'],
  ['leaves room for the mark of the cut', 'abcde', { width: 24, size: 10, isMono: true }, 'abc…'],
  ['counts narrow and wide letters', 'illMMM', { width: 30, size: 10 }, 'illM…'],
  ['counts no accents that stand alone', 'e\u0301'.repeat(4), { width: 24, size: 10 }, 'e\u0301'.repeat(4)],
  ['cuts no space before the mark', 'abc def', { width: 31, size: 10 }, 'abc…'],
  ['counts characters that fill a square', '東京本社', { width: 36, size: 10 }, '東京…'],
  ['may leave nothing', 'abc', { width: 5, size: 10 }, '…'],
])('%s', (_case, text, room, expected) => {
  expect(fitText(text, room)).toBe(expected);
});
