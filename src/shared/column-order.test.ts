/*
 * Tests the column order helpers mostly with one-letter keys, so that a string such as "cdab" can
 * stand for a whole order.
 */
import { expect, it } from 'vitest';
import { isDefaultColumnOrder, mergeColumnOrder, moveVisibleColumn, orderedColumns } from './column-order.ts';

// In the first case "a" is found at 1, so "b" goes in at 2; "c" is found at 0, so "d" goes in at
// 1, which gives "cdab".
it.each([
  ['new columns follow their natural predecessors', 'ca', 'abcd', 'cdab'],
  ['stale and repeated keys go', 'xacab', 'abc', 'acb'],
  ['a new first column comes first', 'cb', 'abc', 'acb'],
  ['no stored order is the natural one', '', 'abc', 'abc'],
])('merges a stored order: %s', (_case, stored, available, merged) => {
  expect(mergeColumnOrder([...stored], [...available]).join('')).toBe(merged);
});

it('knows the natural order', () => {
  expect(isDefaultColumnOrder(['a', 'b'], ['a', 'b'])).toBe(true);
  expect(isDefaultColumnOrder(['b', 'a'], ['a', 'b'])).toBe(false);
  expect(isDefaultColumnOrder(['a'], ['a', 'b'])).toBe(false);
});

// Moving "a" to 2 takes "c" as its anchor and lands behind it, as the move goes right. Index 3 has
// no anchor, so the order stays.
it.each([
  ['to the right, past a hidden column', 'ahbc', 'abc', 'a', 2, 'hbca'],
  ['to the left', 'ahbc', 'abc', 'c', 0, 'cahb'],
  ['onto itself', 'ahbc', 'abc', 'b', 1, 'ahbc'],
  ['out of range', 'ahbc', 'abc', 'a', 3, 'ahbc'],
  ['a hidden column', 'ahbc', 'abc', 'h', 0, 'ahbc'],
])('moves a column: %s', (_case, order, visible, key, to, moved) => {
  expect(moveVisibleColumn([...order], [...visible], key, to).join('')).toBe(moved);
});

// "a1" and "a2" share the key "a", and the later one wins; "x" finds no column and is skipped.
it('puts columns in order, without those that are not asked for', () => {
  const columns = ['a1', 'b1', 'c1', 'a2'];
  expect(orderedColumns(columns, ['b', 'x', 'a'], (column) => column.charAt(0))).toEqual(['b1', 'a2']);
});
