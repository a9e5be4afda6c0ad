/*
 * Checks how search parameters become chips and chips become parameters again, and that changing a
 * chip keeps the order.
 */
import { expect, it } from 'vitest';
import { chipsOf, paramsOf, withChip } from './search-chips.ts';

const fields: Parameters<typeof paramsOf>[1] = [
  { id: 'address.city' },
  { id: 'lastName' },
  { id: 'tags', list: true },
  { id: 'built', type: 'date' },
];

// The order is that of the parameters, not of the fields. `source` and `address.street` aren't
// offered, and `lastName` is empty, so none of them gets a chip.
it('reads chips from parameters in their order, and leaves out what has none', () => {
  const params = { tags: ['a', 'b'], source: 'crm', address: { city: 'Kiel', street: 'Markt' }, lastName: '' };
  expect([...chipsOf(params, fields)]).toEqual([
    ['tags', 'a, b'],
    ['address.city', 'Kiel'],
  ]);
});

// Only a field marked as a list is split at commas: "a, , b,c" loses its empty item, while "Berg,
// Anna" stays whole.
it.each([
  ['a value in a block', [['address.city', 'Kiel']], { address: { city: 'Kiel' } }],
  ['a list with an empty item', [['tags', 'a, , b,c']], { tags: ['a', 'b', 'c'] }],
  ['a comma in a text', [['lastName', 'Berg, Anna']], { lastName: 'Berg, Anna' }],
  ['a date', [['built', '24.12.1971']], { built: '1971-12-24' }],
  ['what is no whole date', [['built', '1971']], { built: '1971' }],
  ['no chip', [], null],
])('writes %s', (_case, chips, params) => {
  expect(paramsOf(new Map(chips as [string, string][]), fields)).toEqual(params);
});

it('keeps the place of a chip whose value changes', () => {
  const chips = new Map([
    ['lastName', 'Berg'],
    ['address.city', 'Kiel'],
  ]);
  // Setting a key that a Map already has keeps its position; an empty value deletes it.
  expect([...withChip(chips, 'lastName', 'Holm').keys()]).toEqual(['lastName', 'address.city']);
  expect([...withChip(chips, 'lastName', '').keys()]).toEqual(['address.city']);
});
