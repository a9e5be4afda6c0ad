/*
 * Checks buildCompleteness and placeGrid with a handful of records and three fields, one of them a
 * list and one normalised. The expected numbers also pin the order of the rows, the treatment of
 * empty values and the size of an empty grid.
 */
import { expect, it } from 'vitest';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { buildCompleteness, placeGrid } from './completeness.ts';

const config: SchemaConfig = {
  id: 'custom',
  label: '',
  summaryFields: [],
  fields: [
    { id: 'name', label: 'Name', type: 'text', normalized: true },
    { id: 'phones.number', label: 'Phone', type: 'text', list: true },
    { id: 'city', label: 'City', type: 'text' },
  ],
};

it('tells which fields the records fill, group by group', () => {
  const records = [
    { id: 'r4', source: 'crm', name: 'Anna', phones: [{ number: '' }, { number: '555' }] },
    { id: 'r3', source: 'shop', normalized: { name: 'anna' }, city: 'Kiel' },
    { id: 'r2', source: '', name: '' },
    { id: 'r1', source: 'crm', name: 'Anna', phones: [{ number: '' }] },
  ];
  const { records: rows, present, shares, blocks } = buildCompleteness(records, config, 'source', '(unknown)');
  expect(rows.map(({ id }) => id)).toEqual(['r1', 'r4', 'r3', 'r2']);
  // r1 has only an empty phone number and counts as missing, while r4 has an empty one beside 555
  // and counts as filled.
  expect(present).toEqual([
    [true, false, false],
    [true, true, false],
    [false, false, true], // the engine's copy alone is nothing that was delivered
    [false, false, false],
  ]);
  expect(shares).toEqual([0.5, 0.25, 0.25]);
  expect(blocks.map(({ label, start, end }) => [label, start, end])).toEqual([
    ['crm', 0, 1],
    ['shop', 2, 2],
    ['(unknown)', 3, 3],
  ]);
});

it('places the grid left of its groups, also without fields or records', () => {
  // Three columns and one row: x is (980 - 39) / 2 + 16 = 486.5 and bottom is 100 + 13 = 113. With
  // no columns x is 980 / 2 + 16 = 506.
  const { records, columns } = buildCompleteness([{ id: 'r', source: 's' }], config, 'source', '');
  expect(placeGrid({ records, columns })).toEqual({ x: 486.5, width: 39, height: 13, bottom: 113, viewHeight: 191 });
  expect(placeGrid({ records: [], columns: [] })).toMatchObject({ x: 506, width: 0, viewHeight: 178 });
});
