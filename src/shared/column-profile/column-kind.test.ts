/*
 * Feeds `inferKind` small columns at the edges of its rules: shares just reached or just missed,
 * blanks, text that fits no form, and values behind the end of the sample.
 */
import { expect, it } from 'vitest';
import { inferKind } from './column-kind.ts';

const times = (count: number, value: string) => Array<string>(count).fill(value);

// 19 of 20 cells are 0.95, just enough for 'int'; 18 of 20 are 0.9, too few for 'float' as well.
// "2024-02-31" fails as a date, but its eight digits and hyphens still have the form of a phone
// number.
it.each([
  ['nothing', [], 'string'],
  ['blanks only', ['', '—'], 'string'],
  ['19 whole numbers and a word', [...times(19, '12'), 'x'], 'int'],
  ['18 whole numbers and two words', [...times(18, '12'), 'x', 'y'], 'string'],
  ['whole numbers and fractions', ['1', '-2.5'], 'float'],
  ['numbers with separators', ['1,000', '2,000'], 'string'],
  ['ids', ['123E4567-e89b-12d3-a456-426614174000'], 'uuid'],
  ['four addresses of five', [...times(4, 'a@b.example'), 'none'], 'email'],
  ['a cell full of dots', [`a@${'.'.repeat(200_000)} `], 'string'],
  ['days', ['2024-02-29', '2024-03-01T10:00:00Z'], 'date'],
  ['German days', ['01.02.2024', '31.12.2024 10:00'], 'date'],
  ['days that no calendar has', ['2024-02-31'], 'phone'],
  ['phone numbers', ['+49 (30) 123-456', '030 123.456', ''], 'phone'],
  ['too few digits for a phone', ['12-34 5'], 'string'],
  ['what stands behind the sample', [...times(200, 'x'), ...times(10_000, '1')], 'string'],
])('takes %s for %3$s', (_case, values, kind) => {
  expect(inferKind(values)).toBe(kind);
});
