/*
 * Checks that a quoted line break, a doubled quote, a final line break or a missing one don't
 * distort the count.
 */
import { expect, it } from 'vitest';
import { countDataRows } from './csv-export.ts';

it.each([
  ['name\n"Berg\nTools"', 1],
  ['name\nAnna\nBen\n', 2],
  ['name\r\n"a ""b"" c"\r\n', 1],
  ['name', 0],
  ['', 0],
])('counts the data rows of %j', (document, rows) => {
  expect(countDataRows(document)).toBe(rows);
});
