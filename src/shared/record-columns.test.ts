/*
 * Checks the columns built from a schema: their order, cell texts, labels and export headers. The
 * person schema covers sources and normalised copies; a small foreign one covers a schema that has
 * its own id field and no source.
 */
import { describe, expect, it } from 'vitest';
import { buildRecordColumns, exportHeaderFor } from './record-columns.ts';
import type { Record } from './record-fields.ts';
import { annaShop } from './test-records.ts';
import { getUseCaseConfig, type SchemaConfig, useCaseCanonicalHeaders } from './use-cases.ts';

const person = getUseCaseConfig('person');
/**
 * Its `id` field gets no second column, because '_id' already shows that value.
 */
const foreign: SchemaConfig = {
  id: 'custom',
  label: 'Custom',
  summaryFields: [],
  fields: [
    { id: 'id', label: 'ID', type: 'text' },
    { id: 'iban', label: 'IBAN', type: 'text', normalized: true },
  ],
};

it('shows the record id, its source and every field, then the normalised copies', () => {
  const columns = buildRecordColumns(person, undefined, { includeNormalized: true });
  expect(columns.map(({ id }) => id)).toEqual([
    '_id',
    '_source',
    ...person.fields.map(({ id }) => id).filter((id) => id !== 'source'),
    ...person.fields.filter(({ normalized }) => normalized).map(({ id }) => `normalized.${id}`),
  ]);
  // In the zone of whoever looks.
  const recordedAt = new Date(annaShop.recordedAt!).toLocaleString('en', { dateStyle: 'medium', timeStyle: 'short' });
  // The formatted time may hold a narrow no-break space, depending on the locale data at hand.
  // Both sides turn it into a plain blank so that the texts can be compared.
  const cells = Object.fromEntries(columns.map(({ id, getValue }) => [id, getValue(annaShop).replace('\u202f', ' ')]));
  expect(cells).toMatchObject({
    _id: 'a2',
    _source: 'shop',
    firstName: 'ANNA',
    'address.city': 'Berlin',
    'address.lat': '',
    recordedAt: recordedAt.replace('\u202f', ' '),
    'normalized.firstName': 'Anna',
    'normalized.address.city': 'berlin',
  });
});

describe('a foreign schema', () => {
  it('has a source column only with a source, and one column for the record id', () => {
    expect(buildRecordColumns(foreign).map(({ id }) => id)).toEqual(['_id', 'iban']);
    // A record without an id gives an empty cell, not the text 'undefined'.
    expect(buildRecordColumns(foreign)[0]?.getValue({} as Record)).toBe('');
  });

  it('is headed in the language of the page', () => {
    const labels = { recordId: 'Datensatz-ID', normalizedSuffix: 'normalisiert', field: () => 'Konto' };
    const columns = buildRecordColumns(foreign, labels, { includeNormalized: true });
    expect(columns.map(({ label }) => label)).toEqual(['Datensatz-ID', 'Konto', 'Konto (normalisiert)']);
  });
});

it('heads exported columns by the names that an import knows', () => {
  const headers = (config: SchemaConfig) => buildRecordColumns(config).map(({ id }) => exportHeaderFor(id, config));
  // Both lists are sorted because only the set of names matters here: the columns put the source
  // ahead of the other fields.
  expect(headers(person).toSorted()).toEqual(['id', ...useCaseCanonicalHeaders.person].toSorted());
  // A field without CSV aliases, such as 'iban', is headed by its own id.
  expect(headers(foreign)).toEqual(['id', 'iban']);
});
