/*
 * Checks which edges come from duplicates: one per duplicate and rule, with a fallback rule where
 * the group has none.
 */
import { expect, it } from 'vitest';
import { duplicateEdges } from './duplicate-edges.ts';

const rules = { dedupe: ['R1', 'R2'], empty: [] };

// "toString" exists on every plain object by inheritance, so it must count as unknown; only a
// group that the rules hold themselves supplies rule names.
it.each([
  ['no duplicates', null, []],
  ['the default group', { a1: ['a2', 'a3'] }, ['a1:a2:duplicate', 'a1:a3:duplicate']],
  ['a key with an empty group', { ':a1': ['a2'] }, ['a1:a2:duplicate']],
  ['a group with rules', { 'dedupe:a1': ['a2'] }, ['a1:a2:R1', 'a1:a2:R2']],
  ['a group without rules', { 'empty:a1': ['a2'] }, ['a1:a2:empty:duplicate']],
  ['an unknown group', { 'toString:a1': ['a2'] }, ['a1:a2:toString:duplicate']],
  ['ids that link nothing', { a1: ['a1', '', 7, null] }, []],
  ['malformed entries', { a1: 'a2', 'dedupe:': ['a2'], a3: [] }, []],
])('%s', (_case, duplicates, edges) => {
  expect(duplicateEdges(duplicates, rules)).toEqual(edges);
});

it('links duplicates where no rules are known', () => {
  expect(duplicateEdges({ 'dedupe:a1': ['a2'] }, null)).toEqual(['a1:a2:dedupe:duplicate']);
});
