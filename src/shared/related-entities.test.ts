/*
 * Checks how entities are found to have something in common and how a search for related ones is
 * built. Values of a group are first collected per field in a comparable form, then matched
 * against other records. The search itself is made from the golden record's identity fields.
 */
import { expect, it } from 'vitest';
import {
  buildRelatedSearchParams,
  collectFieldValueSets,
  comparableAttributeFields,
  searchStripFields,
  sharedAttributeIds,
} from './related-entities.ts';
import { annaCrm, annaNewsletter, annaShop, benCrm, companyRecords } from './test-records.ts';
import { getUseCaseConfig, type SchemaConfig } from './use-cases.ts';

const person = getUseCaseConfig('person');
const company = getUseCaseConfig('company');

it('compares identities, and searches also by where records come from', () => {
  const identity = [
    'companyName',
    'registrationNumber',
    'address.street',
    'address.houseNumber',
    'address.postalCode',
    'address.city',
    'address.country',
  ];
  expect(comparableAttributeFields(company).map((field) => field.id)).toEqual(identity);
  // The provenance fields come last, wherever the schema lists them.
  expect(searchStripFields(company).map((field) => field.id)).toEqual([...identity, 'source', 'sourceID']);
});

it('lists each field with an equal value once, whatever its case and outer blanks', () => {
  const fields = searchStripFields(person);
  const current = collectFieldValueSets([annaCrm, annaShop], fields);
  // The result follows the order of `fields`, not that of the records or their members.
  expect(sharedAttributeIds(current, [annaNewsletter, benCrm], fields)).toEqual(['firstName', 'email', 'source']);
  expect(sharedAttributeIds(current, [{ firstName: ' anna ', address: { city: 'BERLIN' } }], fields)).toEqual([
    'firstName',
    'address.city',
  ]);
  expect(sharedAttributeIds(current, [{ address: { street: 'Hafenstrasse' } }], fields)).toEqual([]);
  // Three groups of digits with the same separator are read as a date, so both birthdays become
  // '1971-06-24'. '1.2' has only two groups and stays a text, which differs from '1-2'.
  const born = collectFieldValueSets([{ dateOfBirth: '24.06.1971', sourceID: '1.2' }], fields);
  expect(sharedAttributeIds(born, [{ dateOfBirth: '1971-06-24', sourceID: '1-2' }], fields)).toEqual(['dateOfBirth']);
  // A field without a collected set counts as not shared.
  expect(sharedAttributeIds({}, [annaCrm], fields)).toEqual([]);
});

it('searches related entities by the golden identity', () => {
  // Dotted field ids become nested blocks, and the source of the records is left out.
  expect(buildRelatedSearchParams({ records: companyRecords.slice(0, 2) }, company)).toEqual({
    companyName: 'Berg Tools GmbH',
    registrationNumber: 'HRB 1234',
    address: { street: 'Werkstraße', houseNumber: '1', postalCode: '20457', city: 'Hamburg', country: 'DE' },
  });
});

it('has nothing to search by without an identity', () => {
  const schema: SchemaConfig = {
    ...person,
    id: 'custom',
    fields: [
      { id: 'active', label: 'Active', type: 'boolean' },
      { id: 'score', label: 'Score', type: 'number', searchable: false },
      { id: 'source', label: 'Source', type: 'text' },
    ],
  };
  const record = { id: 'r1', source: 'crm', active: true, score: 3 };
  // Each field drops out for its own reason: a boolean is skipped, the score is not searchable,
  // and the source is provenance. With nothing left the result is undefined, not an empty search.
  expect(buildRelatedSearchParams({ records: [record] }, schema)).toBeUndefined();
});
