/*
 * Pins which fields the built-in configs yield and in what order, and how a schema with a user's
 * choices changes that. The person and company configs are run through the id lookup, the field
 * filters and the exported headers. A small hand-made schema then exercises golden ranks, hidden
 * fields and label fields. The lists are compared whole, so a field that is added, dropped or
 * moved fails here.
 */
import { describe, expect, it } from 'vitest';
import {
  getAttributeFields,
  getGoldenRecordFields,
  getSummaryFields,
  getUseCaseConfig,
  isUseCaseId,
  type SchemaConfig,
  useCaseCanonicalHeaders,
} from './use-cases.ts';

const ids = (fields: readonly { id: string }[]) => fields.map((field) => field.id);
const ADDRESS = ['address.street', 'address.houseNumber', 'address.postalCode', 'address.city', 'address.country'];

describe('the built-in use cases', () => {
  it.each([
    ['person', ['firstName', 'lastName', 'dateOfBirth', 'email', 'phone', ...ADDRESS]],
    ['company', ['companyName', 'registrationNumber', ...ADDRESS]],
  ] as const)('%s has its fields in order', (id, described) => {
    const config = getUseCaseConfig(id);
    expect(ids(config.fields)).toEqual([
      ...described,
      'address.lat',
      'address.lng',
      'source',
      'sourceID',
      'recordedAt',
    ]);
    // The coordinates and `recordedAt` drop out through `searchable: false`, but `sourceID` is
    // left out by its id.
    expect(ids(getAttributeFields(config))).toEqual([...described, 'source']);
    // No built-in field has a golden rank, so the sort sees only ties and, being stable, keeps the
    // config's order.
    expect(ids(getGoldenRecordFields(config))).toEqual(described);
  });

  it('heads the columns of a data file by the first alias of each field', () => {
    expect(useCaseCanonicalHeaders.person.join(',')).toBe(
      'first_name,last_name,date_of_birth,email,phone,street,house_number,postal_code,city,country,lat,lng,source,source_id,recorded_at',
    );
    expect(useCaseCanonicalHeaders.company.join(',')).toBe(
      'company_name,registration_number,street,house_number,postal_code,city,country,lat,lng,source,source_id,recorded_at',
    );
  });

  // Plain objects inherit `toString` and `__proto__`, so the lookup has to ask for own keys; an
  // `in` check would accept both.
  it.each(['custom', 'toString', '__proto__', 'Person', ''])('"%s" is no use case', (id) => {
    expect(isUseCaseId(id)).toBe(false);
    expect(getUseCaseConfig(id)).toBeUndefined();
  });
});

describe('a schema with the choices of its user', () => {
  const schema: SchemaConfig = {
    id: 'custom',
    label: 'Custom',
    summaryFields: ['a'],
    fields: [
      { id: 'a', label: 'A', type: 'text', goldenRank: 2 },
      { id: 'b', label: 'B', type: 'text' },
      { id: 'c', label: 'C', type: 'text', goldenRank: 0 },
      { id: 'd', label: 'D', type: 'text' },
      { id: 'hidden', label: 'Hidden', type: 'text', goldenHidden: true },
      { id: 'shownOnly', label: 'Shown only', type: 'text', searchable: false },
    ],
  };

  it('shows the ranked golden fields first, then the others in schema order', () => {
    // `c` has rank 0 and `a` rank 2, while `b` and `d` tie at the largest safe integer and stay in
    // schema order. `hidden` falls to `goldenHidden`, `shownOnly` to `searchable: false`.
    expect(ids(getGoldenRecordFields(schema))).toEqual(['c', 'a', 'b', 'd']);
  });

  it('labels entities by the chosen fields, even when none is chosen', () => {
    expect(getSummaryFields(schema)).toEqual(['a']);
    // An empty list isn't nullish, so `??` keeps it and the summary fields don't step in.
    expect(getSummaryFields({ ...schema, labelFields: [] })).toEqual([]);
  });
});
