/*
 * Checks counts, choices and sorting over four small records that differ in zone, source and the
 * fields they have. The fields come from the schema for persons, so the paths used here must exist
 * there.
 */
import { expect, it } from 'vitest';
import type { RecordView } from '../engine.ts';
import { RecordInsights, recordFieldsOf } from './record-insights.ts';
import { schemaOf } from './schema.ts';

const record = (id: string, given: Partial<RecordView>): RecordView => ({
  id,
  source: 'crm',
  normalized: {},
  ...given,
});
/**
 * Record 3 is from 22:00 UTC on 31 March and record 4 from 23:00, so 4 is newer although its text
 * sorts before that of 3.
 */
const records = [
  record('1', { firstName: 'ANN', normalized: { firstName: 'ann' }, recordedAt: '2026-03-01T00:00:00Z' }),
  record('2', { firstName: 'Ann', normalized: { firstName: 'ann' }, email: 'a@b.de' }),
  record('3', {
    firstName: 'Bo',
    normalized: { firstName: 'bo' },
    recordedAt: '2026-04-01T00:00:00+02:00',
    source: 'web',
  }),
  record('4', { address: { city: 'Bonn' }, recordedAt: '2026-03-31T23:00:00Z' }),
];
const insights = new RecordInsights(records, recordFieldsOf(schemaOf('person')));

it('counts readable values, the most frequent first', () => {
  const names = insights.frequencyDistribution({ field: 'firstName' });
  // Record 4 has no first name: the shares are of three records, not four.
  expect(names).toEqual([
    { value: 'ann', frequency: 2, percentage: (100 * 2) / 3 },
    { value: 'bo', frequency: 1, percentage: 100 / 3 },
  ]);
  expect(insights.frequencyDistribution({ field: 'firstName', top: 1 })).toHaveLength(1);
  expect(insights.frequencyDistribution({ field: 'address.city' })).toEqual([
    { value: 'Bonn', frequency: 1, percentage: 100 },
  ]);
  // Both conditions must hold, and "ann" also finds "ANN" by its normalized copy.
  expect(
    insights.count({
      filter: [
        { field: 'firstName', equals: 'ann' },
        { field: 'source', equals: 'crm' },
      ],
    }),
  ).toBe(2);
});

it('finds the newest and the first record', () => {
  expect(insights.newest({ field: 'recordedAt' })?.id).toBe('4');
  // Record 4 is newer but has no first name to show.
  expect(insights.newest({ field: 'firstName' })?.id).toBe('3');
  expect(insights.newest({ field: 'phone' })).toBeNull();
  expect(insights.first({})?.id).toBe('1');
  expect(insights.first({ sort: [{ field: 'firstName', descending: true }] })?.id).toBe('3');
  expect(insights.first({ sort: [{ field: 'recordedAt', descending: true }] })?.id).toBe('4');
  // Only record 2 has an email; those without one come last.
  expect(insights.first({ sort: [{ field: 'email' }, { field: 'firstName' }] })?.id).toBe('2');
});

it('names a field that does not exist', () => {
  // An address is no value itself, only its members are, such as "address.city".
  expect(() => insights.newest({ field: 'address' })).toThrow('field: "address" is no field of a record');
  expect(() => insights.count({ filter: [{ field: 'x', equals: '' }] })).toThrow('filter[0].field: "x"');
});
