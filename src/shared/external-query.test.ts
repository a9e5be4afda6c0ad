/*
 * Checks the GraphQL queries and variables meant for an external instance, both built from a
 * schema that is derived from the instance's own schema text. Queries are validated against the
 * very text they were derived from. Search parameters go through two stages, first coercion to the
 * declared types, then filling in what is required. Both stages can report what they dropped or
 * added, and the tests compare those reports along with the results.
 */
import { buildSchema, parse, printSchema, validate } from 'graphql';
import { describe, expect, it } from 'vitest';
import { schemaOf } from '../../engine/src/server/schema.ts';
import {
  buildEntityByRecordQuery,
  buildEntityQuery,
  buildSearchQuery,
  buildSearchVariables,
  coerceSearchParams,
  fillRequiredParams,
} from './external-query.ts';
import { derive, SMALL_INSTANCE } from './external-schema/test-instance.ts';

describe('the queries for an instance', () => {
  it.each([
    ['with every optional member', printSchema(schemaOf('person')), {}],
    ['with none', SMALL_INSTANCE, {}],
    ['whose source and time have other names', SMALL_INSTANCE, { source: 'dataSource', recordedAt: 'recorded_at' }],
  ])('ask only for what it defines: one %s', (_case, schemaText, roles) => {
    const schema = derive(schemaText, roles);
    // The second search query asks for a rule set even where the instance takes none. The builder
    // has to leave the variable out there, because validation rejects an input member that the
    // schema doesn't define.
    const documents = [
      buildSearchQuery(schema),
      buildSearchQuery(schema, true),
      buildEntityQuery(schema),
      buildEntityByRecordQuery(schema),
    ];
    for (const document of documents) expect(validate(buildSchema(schemaText), parse(document))).toEqual([]);
  });

  it('name a rule set and a page where they can', () => {
    const large = derive(printSchema(schemaOf('person')));
    expect(buildSearchQuery(large, true)).toContain('searchRules: $searchRules');
    expect(buildSearchQuery(large)).not.toContain('searchRules');
    expect(buildSearchVariables(large, {}, 2, 25, 'related')).toMatchObject({
      page: 2,
      pageSize: 25,
      searchRules: 'related',
    });
    // The page, its size and the rule set are all passed in, yet only the parameters remain: the
    // query for this instance declares no variables for the others.
    expect(Object.keys(buildSearchVariables(derive(SMALL_INSTANCE), {}, 2, 25, 'related'))).toEqual(['parameters']);
  });
});

const { search, required } = derive(SMALL_INSTANCE);

// A comma followed by one digit is a decimal point, so "12,5" is 12.5, but "12,500" could also
// mean thousands and is dropped with a report. Blank text for a number or boolean is dropped
// without one. Text counts as a JSON list only if writing the parsed items again gives the same
// text: the 20-digit number would lose digits, so it stays a single text.
it.each([
  ['a word for yes', { isActive: ' Yes ' }, { isActive: true }, []],
  ['a word for no', { isActive: '0' }, { isActive: false }, []],
  ['no truth value', { isActive: 'maybe' }, {}, ['isActive: not a valid boolean']],
  ['a number as text', { minAge: ' 12.5 ' }, { minAge: 12.5 }, []],
  ['a day as people write it', { birthDate: '1.2.1980' }, { birthDate: '1980-02-01' }, []],
  ['a year alone', { birthDate: '1980' }, { birthDate: '1980' }, []],
  ['a number with a comma', { minAge: '12,5' }, { minAge: 12.5 }, []],
  ['a number that may be two', { minAge: '12,500' }, {}, ['minAge: not a valid number']],
  ['no number', { minAge: '12 apples' }, {}, ['minAge: not a valid number']],
  ['blanks where no text goes', { minAge: ' ', isActive: '' }, {}, []],
  ['an empty text', { full_name: '' }, { full_name: '' }, []],
  ['a number for a text', { full_name: 5 }, { full_name: '5' }, []],
  ['one item for a list', { tags: 'a' }, { tags: ['a'] }, []],
  ['the list of a JSON file', { tags: '["a, b",7,null]' }, { tags: ['a, b', '7'] }, []],
  [
    'a text that is no list',
    { tags: '[a]', codes: '[12345678901234567890]' },
    { tags: ['[a]'], codes: ['[12345678901234567890]'] },
    [],
  ],
  ['blank items', { tags: ['a', ' ', null, 'b'], codes: [''] }, { tags: ['a', 'b'] }, []],
  [
    'nested parameters',
    { homeAddress: { city: 7, zip: [1] }, x: {} },
    { homeAddress: { city: '7', zip: [1] }, x: {} },
    [],
  ],
  ['null', { full_name: null, unknown: null }, {}, []],
])('gives %s the type that the instance declares', (_case, parameters, expected, reports) => {
  const reported: string[] = [];
  expect(coerceSearchParams(parameters, search, (path, reason) => reported.push(`${path}: ${reason}`))).toEqual(
    expected,
  );
  expect(reported).toEqual(reports);
});

describe('the parameters that an instance requires', () => {
  it('are filled in and reported, without a change to what the caller holds', () => {
    const reported: string[] = [];
    // The street isn't required but has to survive when the missing city is added beside it in the
    // same block.
    const parameters = { homeAddress: { street: { name: 'Am Markt' } }, codes: 'A' };
    const filled = fillRequiredParams(parameters, required, (path, reason) => reported.push(`${path}: ${reason}`));
    expect(filled).toEqual({
      dataSource: '',
      isActive: false,
      codes: ['A'],
      homeAddress: { street: { name: 'Am Markt' }, city: '' },
    });
    // Only neutral values that aren't text are reported, so the empty source and city and the
    // wrapped code cause no report.
    expect(reported).toEqual(['isActive: required boolean with no schema default, sending false']);
    // Adding the city to the caller's own address object would show here, since a shallow copy of
    // the parameters still shares that object.
    expect(parameters).toEqual({ homeAddress: { street: { name: 'Am Markt' } }, codes: 'A' });
  });

  it('stay as given, even when they are false, 0 or blank', () => {
    const scalars = [
      { path: 'flag', type: 'boolean' },
      { path: 'count', type: 'number' },
      { path: 'name', type: 'text' },
      { path: 'source', type: 'text' },
    ] as const;
    // Only an empty text counts as missing, so the single blank in the name is kept.
    const given = { flag: false, count: 0, name: ' ', source: 'crm' };
    expect(fillRequiredParams(given, { scalars, objects: [] })).toEqual(given);
    // The path "source" is the one text that gets a default name in place of an empty text. The
    // instance above calls its member "dataSource", which is why it was filled with an empty text
    // there.
    expect(fillRequiredParams({}, { scalars, objects: [] })).toEqual({
      flag: false,
      count: 0,
      name: '',
      source: 'amblet',
    });
  });
});
