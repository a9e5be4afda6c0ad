/*
 * Checks the rules for mappings of columns to fields, with the person schema as the example:
 * applying a template, recognising one that is applied, and finding fields fed twice.
 */
import { expect, it } from 'vitest';
import { getUseCaseConfig } from '../../../../../shared/use-cases.ts';
import { fieldOf, isTemplateApplied, offeredFields, sharedFields, withTemplate } from './column-mapping.ts';

const person = getUseCaseConfig('person')!;
const template = { A: 'email', B: 'lastName', C: 'lostField' };
const columns = ['B', 'C', 'D'];
const offered = offeredFields(person);

it('maps as a template says where the file has its columns and the schema its fields', () => {
  // A isn't in the file, so it isn't added. C loses 'phone' because the template names a field
  // that isn't offered, and D, which the template doesn't name, stays.
  const mapping = withTemplate({ B: '', C: 'phone', D: 'firstName' }, template, { columns, offered });
  expect(mapping).toEqual({ B: 'lastName', C: '', D: 'firstName' });
});

it.each([
  ['as it says', { B: 'lastName', D: 'phone' }, { B: 'lastName', A: 'email' }, true],
  ['a column is skipped in both', { B: 'lastName' }, { B: 'lastName', C: '' }, true],
  ['a column differs', { B: 'firstName' }, { B: 'lastName' }, false],
  ['none of its columns is in the file', { B: 'lastName' }, { A: 'email' }, false],
])('tells whether a template is applied: %s', (_case, mapping, saved, isApplied) => {
  // In the second case C is missing from the mapping but reads as '', which equals the saved skip.
  expect(isTemplateApplied(mapping, saved, columns)).toBe(isApplied);
});

it('takes no inherited member for a mapped field', () => {
  expect(fieldOf({}, 'constructor')).toBe('');
});

it('tells which fields several columns feed, also by a whole name', () => {
  // Name feeds the parts of a whole name and so meets Vorname at firstName. Note and Shoe share
  // only the empty field, which doesn't count.
  const mapping = { Name: '__fullName', Vorname: 'firstName', Mail: 'email', Note: '', Shoe: '' };
  expect(sharedFields(mapping)).toEqual([['firstName', ['Name', 'Vorname']]]);
});
