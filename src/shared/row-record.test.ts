/*
 * Checks how one row becomes a nested record: cells are trimmed and turned into text, blank ones
 * are dropped, and a whole name is split or kept according to the mode.
 */
import { expect, it } from 'vitest';
import { mapRowToRecord } from './row-record.ts';

/**
 * An empty target means that the column isn't mapped, so Notes stays out even when its cell is
 * filled.
 */
const mapping = { Name: '__fullName', Town: 'address.city', Zip: 'address.postalCode', Notes: '' };

it.each([
  [
    'nests blocks and leaves out what is not mapped',
    { Town: ' Ulm ', Zip: 89073, Notes: 'x', Extra: 'y' },
    { address: { city: 'Ulm', postalCode: '89073' } },
  ],
  ['splits a whole name', { Name: 'Anna Berg' }, { firstName: 'Anna', lastName: 'Berg' }],
  ['leaves out an empty first name', { Name: 'Berg' }, { lastName: 'Berg' }],
  ['is empty for a blank row', { Name: ' ', Town: null, Zip: '' }, {}],
])('%s', (_case, row, record) => {
  expect(mapRowToRecord(row, mapping)).toEqual(record);
});

it('gives the engine a whole name as the last name', () => {
  expect(mapRowToRecord({ Name: 'Anna Berg' }, mapping, 'engine')).toEqual({ lastName: 'Anna Berg' });
});

it('takes the later of two columns for one field, unless it is blank', () => {
  const phones = { Phone: 'phone', Mobile: 'phone' };
  // The order of the mapping decides, not that of the row: Mobile is written second and overwrites
  // Phone, while a blank cell is skipped before anything is written.
  expect(mapRowToRecord({ Phone: '1', Mobile: '2' }, phones)).toEqual({ phone: '2' });
  expect(mapRowToRecord({ Phone: '1', Mobile: ' ' }, phones)).toEqual({ phone: '1' });
});

it('reads only the cells of the row itself', () => {
  // The empty row inherits a constructor, so without the own-key check the text of that function
  // would become the last name.
  expect(mapRowToRecord({}, { constructor: 'lastName' })).toEqual({});
});
