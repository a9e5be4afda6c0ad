/*
 * Checks how a file is recognised by its columns, how a schema is judged to hold people or
 * companies, and which mapping follows from the two. Schemas come either from the built-in use
 * cases or from a helper that builds one out of bare field ids.
 */
import { expect, it } from 'vitest';
import { detectKnownFormat, KNOWN_FORMATS, profileKind, suggestForFormat, suggestScreening } from './known-formats.ts';
import { getUseCaseConfig, type SchemaConfig } from './use-cases.ts';

const format = KNOWN_FORMATS[0]!;

/**
 * The id 'custom' matters: with another id, profileKind returns that id without looking at the
 * fields.
 */
function schema(...fieldIds: string[]): SchemaConfig {
  const fields = fieldIds.map((id) => ({ id, label: id, type: 'text' as const }));
  return { id: 'custom', label: 'Instance', fields, summaryFields: [] };
}

it('knows a format by its columns, in any order and padded', () => {
  const padded = format.columns.map((column) => ` ${column} `).reverse();
  expect(detectKnownFormat(padded)).toBe(format);
  // The format has 16 columns: 17 names fail on the count although all 16 are present, and the 15
  // below fail likewise.
  expect(detectKnownFormat([...padded, 'notes'])).toBeUndefined();
  expect(detectKnownFormat(padded.slice(1))).toBeUndefined();
});

// Only the part after the last dot counts, and the patterns for people are anchored at its start,
// so placeOfBirth does not match.
it.each([
  ['a use case', getUseCaseConfig('company'), 'company'],
  ['surname', schema('party.surname', 'city'), 'person'],
  ['date of birth', schema('party.Date_Of_Birth'), 'person'],
  ['legal form', schema('legalForm', 'party.name'), 'company'],
  ['both', schema('lastName', 'companyName'), 'unknown'],
  ['neither', schema('placeOfBirth'), 'unknown'],
])('tells what a schema holds: %s', (_case, config, kind) => {
  expect(profileKind(config)).toBe(kind);
});

it.each([
  [
    'people',
    getUseCaseConfig('person'),
    {
      name: '__fullName',
      birth_date: 'dateOfBirth',
      countries: 'address.country',
      phones: 'phone',
      emails: 'email',
    },
  ],
  ['companies', getUseCaseConfig('company'), { name: 'companyName', countries: 'address.country' }],
  ['companies with the fields of people', schema('organisation_name', 'email', 'phone'), { name: 'organisation_name' }],
  [
    'people of another schema',
    schema('party.full_name', 'party.birthDate', 'party.nationality'),
    { name: 'party.full_name', birth_date: 'party.birthDate', countries: 'party.nationality' },
  ],
  ['people without a whole name', schema('surname'), {}],
])('suggests a whole mapping for %s', (_case, config, mapped) => {
  // Every column starts with an empty target, so a column that wrongly receives one fails the
  // comparison too.
  const unused = Object.fromEntries(format.columns.map((column) => [column, '']));
  expect(suggestForFormat(format, config).columnMapping).toEqual({ ...unused, ...mapped });
});

it('suggests nothing for other files', () => {
  // Both names occur in the known format, but two columns out of 16 are no match.
  expect(suggestScreening(['id', 'name'], getUseCaseConfig('person'))).toBeUndefined();
  expect(suggestScreening(format.columns, getUseCaseConfig('person'))?.kind).toBe('person');
});
