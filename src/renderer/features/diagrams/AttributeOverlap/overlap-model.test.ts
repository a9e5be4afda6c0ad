/*
 * Pins how records are counted into values and how these are ordered on an axis. Both tests build
 * a model from small records and read its axes, once for the merging of forms and once for the
 * order from top to bottom.
 */
import { expect, it } from 'vitest';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { buildOverlapModel } from './overlap-model.ts';

const config: SchemaConfig = {
  id: 'custom',
  label: '',
  summaryFields: [],
  fields: [
    { id: 'firstName', label: '', type: 'text', normalized: true },
    { id: 'city', label: '', type: 'text' },
  ],
};
const inCities = (...cities: string[]) => cities.map((city, at) => ({ id: `${at}`, source: '', city }));

it('joins texts that differ in case or outer blanks, and keeps their forms for the filter', () => {
  const records = [
    { id: '1', source: '', firstName: 'Anna', normalized: { firstName: 'anna' } },
    { id: '2', source: '', firstName: ' ANNA' },
    { id: '3', source: '' },
  ];
  const { axes, paths, sharedCount } = buildOverlapModel(records, [], ['firstName'], config);
  // The key and the filter form come from the normalized text, while `value` is the display text
  // of the first record with that key. The record without a value still gets an entry, under the
  // empty key.
  expect(axes[0]).toEqual({
    id: 'firstName',
    aOnly: [
      { key: 'anna', value: 'Anna', a: 2, b: 0, kind: 'aOnly', filterValues: ['anna', ' ANNA'] },
      { key: '', value: '', a: 1, b: 0, kind: 'aOnly', filterValues: [''] },
    ],
    shared: [],
    bOnly: [],
  });
  expect(paths.map(({ keys }) => keys[0])).toEqual(['anna', 'anna', '']);
  expect(sharedCount).toBe(0);
});

it('puts frequent values outside where one side has them alone, and in the middle where both do', () => {
  const a = inCities('Kiel', 'Kiel', 'Husum', 'Bremen', '', 'w', 'x', 'y', 'y', 'z', 'z', 'z');
  const b = inCities('Celle', 'Celle', 'Aachen', '', 'w', 'x', 'y', 'z');
  const { axes, sharedCount } = buildOverlapModel(a, b, ['city'], config);
  const keys = (side: 'aOnly' | 'shared' | 'bOnly') => axes[0]![side].map(({ key }) => key);
  expect(keys('aOnly')).toEqual(['kiel', 'bremen', 'husum']);
  // By rising total, then key, the order is '', w, x, y, z. The larger part, y and z, goes first
  // and the rest follows reversed, which puts z, with 4 records, in the middle.
  expect(keys('shared')).toEqual(['y', 'z', 'x', 'w', '']);
  // Side B lies below the middle, so its most frequent value comes last.
  expect(keys('bOnly')).toEqual(['aachen', 'celle']);
  expect(sharedCount).toBe(4); // records without a value share none
});
