/*
 * Checks how records are grouped into buckets and which colour each bucket and record gets, once
 * by a plain field and once by which records agree with each other.
 */
import { expect, it } from 'vitest';
import type { Record as EntityRecord } from '../../../../shared/record-fields.ts';
import { getUseCaseConfig } from '../../../../shared/use-cases.ts';
import { colorRecords } from './record-colors.ts';

it.each([
  ['source', ['shop', 'crm', 'shop']],
  ['firstName', ['anna', 'ben', 'anna']],
])('colours records by %s, and greys those without one whatever their number', (field, values) => {
  // Not every engine gives each record a source.
  const records = [...values, null, undefined, '', ''].map((value, at) => ({ id: `r${at}`, [field]: value }));
  // Seven records: two share a value, one has its own, and four have none. The four form the
  // largest bucket, yet are expected last and in grey.
  const colored = colorRecords(records as unknown as EntityRecord[], field, getUseCaseConfig('person'), '(unknown)');
  expect(colored.buckets.map(({ id, color, count }) => [id, color, count])).toEqual([
    [values[0], '#e5302c', 2],
    [values[1], '#2563eb', 1],
    ['', '#94a3b8', 4],
  ]);
  // Index 3 is the null record, the first without a value.
  expect(colored.colors[3]).toBe('#94a3b8');
});

it('colours records by which of them agree with each other', () => {
  const record = (id: string, firstName: string) => ({ id, source: 'crm', firstName, lastName: firstName });
  const records = [record('a', 'Otto'), record('b', 'Anna'), record('c', 'Anna')];
  const colored = colorRecords(records, '__coherence', getUseCaseConfig('person'), '', (index) => `Group ${index}`);
  expect(colored.buckets.map(({ label, count }) => [label, count])).toEqual([
    ['Group 1', 2],
    ['Group 2', 1],
  ]);
  // Colours go by bucket size, so the pair b and c gets the first colour although Otto's record
  // comes first.
  expect(colored.colors).toEqual(['#2563eb', '#e5302c', '#e5302c']);
});
