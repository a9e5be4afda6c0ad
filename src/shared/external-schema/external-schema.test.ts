/*
 * Pins down what becomes of an instance's introspection: labels, search and record configurations,
 * roles, the shape for writing, and selection text. Most cases take a schema as GraphQL text and
 * send it through `derive`; the rest call a single function with plain values. SMALL_INSTANCE is
 * shared, and several cases edit it with `replace`, which leaves the text as it is when nothing
 * matches. A change to its wording can therefore make such a case test the unedited schema.
 */
import { printSchema } from 'graphql';
import { describe, expect, it } from 'vitest';
import { schemaOf } from '../../../engine/src/server/schema.ts';
import { humanizeFieldName, humanizeGroupName } from './field-labels.ts';
import { autoDetectRoles, resolveFieldRoles, sourceQueryField } from './field-roles.ts';
import { selectionFrom } from './record-selection.ts';
import { buildSchemaConfig } from './schema-config.ts';
import { derive, introspect, nestedTypes, SMALL_INSTANCE } from './test-instance.ts';

// "APIKey2Value" is split twice: first before "Value", after a digit, then between "API" and
// "Key2". Small words stay lower except in first place, hence "Of the People" but "Date of Birth".
// "__" leaves no words at all, so the name itself is the label.
it.each([
  ['firstName', 'First Name'],
  ['sourceID', 'Source ID'],
  ['date_of_birth', 'Date of Birth'],
  ['dateOfBirth', 'Date of Birth'],
  ['recordedAt', 'Recorded at'],
  ['APIKey2Value', 'API Key2 Value'],
  ['of-the__people', 'Of the People'],
  ['__', '__'],
])('labels the field %s "%s"', (name, label) => {
  expect(humanizeFieldName(name)).toBe(label);
});

it('names a block after its type', () => {
  expect(humanizeGroupName('AddressInput')).toBe('Address');
  // Cutting the ending off "Input" leaves nothing, so the whole type name has to serve as the
  // heading.
  expect(humanizeGroupName('Input')).toBe('Input');
});

describe('the schema of an instance', () => {
  const { search, record, required } = derive(SMALL_INSTANCE);
  // Both blocks have the same type, so only the prefix of the ids differs; label and group don't
  // tell them apart.
  const address = (block: string) => [
    { id: `${block}.street.name`, label: 'Street Name', type: 'text', group: 'Address' },
    { id: `${block}.city`, label: 'City', type: 'text', group: 'Address' },
  ];

  it('is searched by the fields of its parameters', () => {
    expect(search).toEqual({
      id: 'custom',
      label: 'Custom Schema',
      summaryFields: ['dataSource', 'full_name', 'birthDate'],
      fields: [
        { id: 'dataSource', label: 'Data Source', type: 'text', group: 'Entity' },
        { id: 'full_name', label: 'Full Name', type: 'text', group: 'Entity' },
        { id: 'birthDate', label: 'Birth Date', type: 'date', group: 'Entity' },
        { id: 'isActive', label: 'Is Active', type: 'boolean', group: 'Entity' },
        { id: 'minAge', label: 'Min Age', type: 'number', group: 'Entity' },
        { id: 'tags', label: 'Tags', type: 'text', group: 'Entity', list: true },
        { id: 'codes', label: 'Codes', type: 'text', group: 'Entity', list: true },
        ...address('homeAddress'),
        ...address('workAddress'),
      ],
    });
  });

  it('tells which of its fields are searched, cleaned and dated', () => {
    const flags = record.fields.map(({ id, type, normalized, searchable, queryField }) => {
      // Flags that aren't set are filtered out, so a row lists just what applies. `searchable` is
      // compared with false because a field without the flag counts as searchable.
      return [id, type, normalized && 'normalized', searchable === false && 'shown only', queryField].filter(Boolean);
    });
    // `recorded_at` is detected as a role and gets our id, keeping its own name as `queryField`.
    // `dataSource` doesn't match "source" by name, so without a choice it remains an ordinary
    // field. `shoeSize` and `otherAddresses` have no counterpart among the search fields above and
    // are only shown.
    expect(flags).toEqual([
      ['id', 'text', 'shown only'],
      ['dataSource', 'text', 'normalized'],
      ['recordedAt', 'datetime', 'shown only', 'recorded_at'],
      ['full_name', 'text', 'normalized'],
      ['birthDate', 'date'],
      ['isActive', 'boolean'],
      ['shoeSize', 'number', 'shown only'],
      ['homeAddress.street.name', 'text', 'normalized'],
      ['homeAddress.city', 'text', 'normalized'],
      ['otherAddresses.street.name', 'text', 'shown only'],
      ['otherAddresses.city', 'text', 'shown only'],
    ]);
  });

  it('insists on parameters without a default, but on none inside an optional block', () => {
    // `homeAddress.city` is demanded because its block is itself in `objects`; the same city under
    // `workAddress` is not, since that block may be left out.
    expect(required).toEqual({
      scalars: [
        { path: 'dataSource', type: 'text' },
        { path: 'isActive', type: 'boolean' },
        { path: 'codes', type: 'text', list: true },
        { path: 'homeAddress.city', type: 'text' },
      ],
      objects: ['homeAddress'],
    });
  });

  it('offers what it defines', () => {
    expect(new Set(Object.values(derive(SMALL_INSTANCE).capabilities))).toEqual(new Set([false]));
    const { capabilities } = derive(printSchema(schemaOf('person')));
    expect(Object.entries(capabilities).filter(([, offered]) => !offered)).toEqual([]);
    // The filter above would also find nothing in an empty object; the count rules that out.
    expect(Object.keys(capabilities)).toHaveLength(13);
  });
});

it('says why it leaves a member out', () => {
  const typeOf = introspect(`
    type Query { root: Root }
    type Root { grid: [[[String!]!]!] list: [String] any: Any self: Root unknown: Hidden a: A }
    union Any = A | B
    type Hidden { x: Int }
    type A { b: B }
    type B { c: C }
    type C { value: String d: D }
    type D { value: String }
  `);
  // Null stands for a type that is referred to but not described, which has to be skipped with a
  // reason of its own.
  const root = typeOf('Root');
  const nested = nestedTypes(typeOf, root).set('Hidden', null);
  const skipped: string[] = [];
  const { fields } = buildSchemaConfig(root, nested, { onSkip: (id, reason) => skipped.push(`${id}: ${reason}`) });
  expect(fields.map(({ id }) => id)).toEqual(['a.b.c.value']);
  // `grid` has six wrappers around its String, and a union is neither value nor object, so both
  // end as unresolvable. `list` is refused because `scalarLists` isn't passed here, as it is for
  // search parameters. `a.b.c.value` is the fourth level and stays; anything inside `d` would be
  // the fifth.
  expect(skipped).toEqual([
    'grid: unresolvable type',
    'list: list fields have no search input',
    'any: unresolvable type',
    'self: type Root is recursive',
    'unknown: nested type Hidden was not introspected',
    'a.b.c.d: nested deeper than 4 levels',
  ]);
  expect(buildSchemaConfig(null).fields).toEqual([]);
});

describe('the roles of fields', () => {
  it('are detected by name, and the choice of the user comes first while its field is there', () => {
    // "source_" and "Source" both reduce to "source", and the first in the list wins.
    expect(autoDetectRoles(['id', 'Recorded-At', 'source_', 'Source'])).toEqual({
      source: 'source_',
      recordedAt: 'Recorded-At',
    });
    const names = ['source', 'origin', 'recordedAt'];
    expect(resolveFieldRoles(names, { source: 'origin' })).toEqual({ source: 'origin', recordedAt: 'recordedAt' });
    // A chosen name that is gone falls back to detection, while null means that the instance has
    // no such field, so that role is missing from the result.
    expect(resolveFieldRoles(names, { source: 'gone', recordedAt: null })).toEqual({ source: 'source' });
    expect(resolveFieldRoles(names, null)).toEqual({ source: 'source', recordedAt: 'recordedAt' });
  });

  it('never take the id of another field', () => {
    // Puts plain fields named like both roles beside the chosen ones. Each id is then taken, so
    // the chosen fields keep their own names, `recorded_at` isn't turned into a datetime, and
    // nothing needs renaming.
    const instance = SMALL_INSTANCE.replace('parent: Record', 'recordedAt: Int source: String');
    const { record, ingest } = derive(instance, { source: 'dataSource', recordedAt: 'recorded_at' });
    const types = Object.fromEntries(record.fields.map(({ id, type }) => [id, type]));
    expect(types).toMatchObject({ dataSource: 'text', source: 'text', recorded_at: 'text', recordedAt: 'number' });
    expect(sourceQueryField(record)).toBe('source');
    expect(ingest.renames).toEqual({});
  });

  it('tell where the instance keeps the source', () => {
    const { record } = derive(SMALL_INSTANCE, { source: 'dataSource' });
    expect(sourceQueryField(record)).toBe('dataSource');
    expect(sourceQueryField(derive(SMALL_INSTANCE).record)).toBeNull();
  });

  // Rewrites the body of RecordInput, keeping its head through `$1`. The dot doesn't match a line
  // break, so the type has to stand on one line. `record` takes the place of the `parent` member
  // in Record, and by default just removes it.
  const withInput = (members: string, record = '') =>
    SMALL_INSTANCE.replace(/(input RecordInput \{).*\}/, `$1 id: ID! ${members} }`).replace('parent: Record', record);
  const chosen = { source: 'dataSource' };
  // The source goes to the first declared name out of three: the one behind our id `source`, the
  // chosen one, then plain "source". With a block called `source`, no field gets that id, so the
  // chosen `dataSource` is next. Without a readable input type every name counts as declared,
  // hence both renames in the last case.
  it.each([
    ['under its own names', withInput('dataSource: String recorded_at: Time'), 'dataSource', ['source', 'recordedAt']],
    ['without a field for them', withInput(''), null, []],
    ['with a plain source only', withInput('source: String'), 'source', []],
    ['with a source of its own beside it', withInput('dataSource: String source: String', 'source: ID'), 'source', []],
    [
      'with a block of that name',
      withInput('dataSource: String source: AddressInput', 'source: Address'),
      'dataSource',
      [],
    ],
    [
      'of which it tells nothing',
      SMALL_INSTANCE.replace('RecordInput', 'Other'),
      'dataSource',
      ['source', 'recordedAt'],
    ],
  ])('shape the records for an instance %s', (_case, schemaText, sourceField, renamed) => {
    const { ingest } = derive(schemaText, chosen);
    expect([ingest.sourceField, Object.keys(ingest.renames)]).toEqual([sourceField, renamed]);
  });

  it('neither label an entity nor are searched by', () => {
    const { record } = derive(SMALL_INSTANCE, chosen);
    expect(record.summaryFields).toEqual(['full_name', 'birthDate', 'isActive']);
    // Only fields renamed by a role have a `queryField`, so two values of false cover exactly
    // source and time.
    expect(record.fields.filter(({ queryField }) => queryField).map(({ searchable }) => searchable)).toEqual([
      false,
      false,
    ]);
  });
});

it('labels people by the names in a block, and leaves out what needs arguments', () => {
  // `age` is dropped because its argument is non-null without a default; `size` can be asked for
  // without one. The selection puts plain fields before blocks, so `size` comes ahead of `name`
  // there, unlike in the list of fields.
  const { record, recordSelection } = derive(`
    type Query { record: Record }
    type Record {
      id: ID! gender: Gender name: Name age(unit: String!): Int size(unit: String = "cm"): Int
      normalized(how: String!): Record
    }
    enum Gender { FEMALE MALE }
    type Name { given: String family: String }
  `);
  expect(record.summaryFields).toEqual(['name.given', 'name.family']);
  expect(record.fields.map(({ id }) => id)).toEqual(['id', 'gender', 'name.given', 'name.family', 'size']);
  expect(recordSelection).toBe('id gender size name { given family }');
});

// Only a top-level id is aliased: `source` becomes "source: origin", but `a.source` stays. An id
// with any part that isn't a GraphQL name is dropped whole, as its braces would become query
// syntax.
it.each([
  [['id', 'address.city', 'a.b.c', 'email', 'address.street'], 'id email address { city street } a { b { c } }'],
  [['source', 'a.source'], 'source: origin a { source }'],
  [['id } } evil { x', 'a.b }', 'email'], 'email'],
  [[], ''],
])('asks for %j', (ids, selection) => {
  expect(selectionFrom(ids, new Map([['source', 'origin']]))).toBe(selection);
});
