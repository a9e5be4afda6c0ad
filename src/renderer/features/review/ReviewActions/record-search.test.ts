/*
 * Runs one search function over two records, which differ in source and nesting, and checks which
 * ids come back and in what order.
 */
import { expect, it } from 'vitest';
import { recordSearch } from './record-search.ts';

/**
 * 'Anne' doesn't contain "anna", so shop-2 is found by that text only through its nested
 * normalized name.
 */
const search = recordSearch([
  { id: 'crm-1', source: 'crm', firstName: 'Anna', address: { city: 'Kiel', lat: 54.32 } },
  { id: 'shop-2', source: 'shop', firstName: 'Anne', tags: ['VIP'], normalized: { firstName: 'anna' } },
]);

it.each([
  ['', ['crm-1', 'shop-2']],
  ['  ANNA ', ['crm-1', 'shop-2']],
  ['kiel', ['crm-1']],
  ['54.3', ['crm-1']],
  ['vip', ['shop-2']],
  ['shop-2', ['shop-2']],
  ['crm anna', []], // of two values
  ['city', []], // a field's name
])('finds records by any of their values: "%s"', (text, ids) => {
  expect(search(text).map(({ id }) => id)).toEqual(ids);
});
