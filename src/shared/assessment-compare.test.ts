/*
 * Tables of examples for comparing two field values: reading dates, spotting dummies, measuring a
 * single edit, and the status that results. The last table takes a base status along with both
 * values and shows when the values overrule it.
 */
import { describe, expect, it } from 'vitest';
import { assessmentStatus, isoDate, isPlaceholder, oneEditApart } from './assessment-compare.ts';

// Only days that exist are read: 29 February passes in 2024, 30 February never does. A time after
// the date is dropped, while other trailing words make the whole text unreadable.
it.each([
  ['2023-02-28T12:00:00Z', '2023-02-28'],
  ['2023-02-28 12:00:00.5+01:00', '2023-02-28'],
  [' 2024/02/29 ', '2024-02-29'],
  ['01.02.2023', '2023-02-01'],
  ['0001-01-01', '0001-01-01'],
  ['2023-02-30', null],
  ['2023-13-01', null],
  ['2023-00-10', null],
  ['31.04.2023', null],
  ['1.2.2023', null],
  ['2023-02-28 noon', null],
  ['', null],
])('reads the date of "%s" as %s', (text, iso) => {
  expect(isoDate(text)).toBe(iso);
});

// Repetition alone isn't enough: "xXxX" counts whatever its case, but "---" and "000" don't.
it.each([
  ['31.12.9999', true],
  ['1970-01-01T00:00:00Z', true],
  ['1971-01-01', false],
  ['00-00-0000', true],
  ['xXxX', true],
  ['---', false],
  ['000', false],
  ['1112', false],
  ['', false],
])('"%s" counts as a dummy: %s', (value, expected) => {
  expect(isPlaceholder(value)).toBe(expected);
});

it.each([
  ['replaced', 'abc', 'axc', true],
  ['replaced at the end', 'abc', 'abx', true],
  ['added', 'abc', 'abbc', true],
  ['removed at the end', 'abc', 'ab', true],
  ['neighbours swapped', 'abcd', 'acbd', true],
  ['distant ones swapped', 'abcd', 'cbad', false],
  ['two replaced', 'abcd', 'axyd', false],
  ['two added', 'ab', 'abcd', false],
  ['one replaced and one added', 'abc', 'xbcd', false],
  ['equal', 'abc', 'abc', false],
])('one edit apart, %s: "%s" and "%s"', (_case, a, b, expected) => {
  // Both orders are tried, so one row for an added character also covers its removal.
  expect([oneEditApart(a, b), oneEditApart(b, a)]).toEqual([expected, expected]);
});

describe('the status of a compared field', () => {
  // A dummy date outranks match and missing, but not info. An empty side turns a conflict into
  // missing. Conflicts soften to equal when only notation differs, as in "01.02.2023" and
  // "2023-02-01", and to similar for near misses such as day and month swapped. "12345" and
  // "12354" stay a conflict, though "DE123456" and "DE123465", with the same kind of swap, are
  // similar.
  it.each([
    ['info', '1970-01-01', '', 'info'],
    ['match', '1970-01-01', '1970-01-01', 'placeholder'],
    ['missing', '', '1970-01-01', 'placeholder'],
    ['missing', '', 'Anna', 'missing'],
    ['conflict', 'Anna', '', 'missing'],
    ['match', 'Anna', 'anna', 'equal'],
    ['conflict', 'Anna', 'Ana', 'conflict'],
    ['conflict', '01.02.2023', '2023-02-01', 'equal'],
    ['conflict', '2023-01-02', '2023-02-01', 'similar'],
    ['conflict', '1990-05-17', '1990-05-18', 'similar'],
    ['conflict', '1990-05-17', '1991-06-17', 'conflict'],
    ['conflict', 'CHE-123.456.789', 'che123456789', 'equal'],
    ['conflict', 'DE123456', 'DE123465', 'similar'],
    ['conflict', 'DE123456', 'DE12345', 'similar'],
    ['conflict', 'DE123456', 'DE654321', 'conflict'],
    ['conflict', '12345', '12354', 'conflict'],
  ] as const)('%s of "%s" and "%s" is %s', (base, a, b, expected) => {
    expect(assessmentStatus(base, a, b)).toBe(expected);
  });
});
