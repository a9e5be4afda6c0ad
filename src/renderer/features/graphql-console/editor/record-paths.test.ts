/*
 * Checks two things on a small schema: which paths a record offers, and where in a query such a
 * path is asked for. The second part marks the cursor in the query's text and compares the stretch
 * that a completion would replace, and whether paths through lists are allowed there.
 */
import { buildSchema } from 'graphql';
import { expect, it } from 'vitest';
import { fieldStringContext, recordFieldPaths } from './record-paths.ts';

const schema = buildSchema(`
  type Query { entity(id: ID, field: String): Entity, find(where: [FilterCondition!], fields: [String!]): Entity }
  type Entity { recordInsights: RecordInsights }
  type RecordInsights {
    frequencyDistribution(field: String!, id: String, number: [Int]): [Int]
    first(sort: [SortCriteria!], filter: [FilterCondition!]): Record
  }
  input FilterCondition { field: String!, equals: String! }
  input SortCriteria { field: String! }
  type Record {
    id: ID!
    tags: [String!]!
    address: Address
    "where it was"
    places: [Place!]!
    holder: Holder
    duplicates: [Record]
  }
  type Address { city: String }
  type Place { name: String, at: Address }
  union Holder = Address | Place
`);

// `address` is missing itself, since a single object only leads on to its fields. `holder` is a
// union and isn't entered, and `duplicates` leads back to the record, so it ends there.
it('lists the paths of a record', () => {
  expect(recordFieldPaths(schema).map(({ path, type }) => `${path} ${type}`)).toEqual([
    'id ID',
    'tags [String]',
    'address.city String',
    'places [Place]',
    'places.*.name String',
    'places.*.at.city String',
    'holder Holder',
    'duplicates [Record]',
  ]);
  // These are the two below `places.*`; `places` itself has no star before it.
  expect(recordFieldPaths(schema).filter(({ viaList }) => viaList)).toHaveLength(2);
});

// At `a.b.c` four types are on the way, so `d` isn't entered, and as a single object it gives no
// path of its own either.
it('leads no deeper than four names', () => {
  const deep = buildSchema(`
    type Query { a: Int }
    type Record { a: A, x: Int } type A { b: B, x: Int } type B { c: C, x: Int } type C { d: D, x: Int } type D { x: Int }
  `);
  expect(recordFieldPaths(deep).map(({ path }) => path)).toEqual(['a.b.c.x', 'a.b.x', 'a.x', 'x']);
});

const insights = (inner: string) => `{ entity { recordInsights { ${inner} } } }`;

// The cursor is "|"; what a path would replace stands in the answer, "*" for paths through lists.
it.each<[string, string, string | null]>([
  ['an empty text', insights('frequencyDistribution(field: "|")'), '* '],
  ['within a path', insights('frequencyDistribution(field: "addr|ess.city")'), '* address.city'],
  ['before the closing quote', insights('frequencyDistribution(field: "a|")'), '* a'],
  ['an open text at the end of its line', insights('frequencyDistribution(field: "ad|\n'), '* ad'],
  ['an open text before the rest of a path', insights('frequencyDistribution(field: "a|b.*.c) { x }'), '* ab.*.c'],
  ['on the opening quote', insights('frequencyDistribution(field: |"a")'), null],
  ['after the closing quote', insights('frequencyDistribution(field: "a"|)'), null],
  ['a block text', insights('frequencyDistribution(field: """|""")'), null],
  ['another argument', insights('frequencyDistribution(id: "|")'), null],
  ['another type', insights('frequencyDistribution(field: "a", number: ["|"])'), null],
  ['a sort criterion', insights('first(sort: [{ field: "|" }])'), 'a value: '],
  ['a filter', insights('first(filter: { field: "|" })'), 'a value: '],
  ['a filter elsewhere', '{ find(where: [{ field: "i|" }]) }', 'a value: i'],
  ['the same name elsewhere', '{ entity(field: "|") }', null],
  ['fields elsewhere', '{ find(fields: ["|"]) }', null],
])('knows where a path is asked for: %s', (_case, marked, expected) => {
  // Only the first bar is the cursor, and it is taken out before the text is read.
  const offset = marked.indexOf('|');
  const text = marked.replace('|', '');
  const found = fieldStringContext(text, offset, schema);
  // From `"addr|ess.city"` the whole `address.city` is replaced, not just what stands before the
  // cursor. An open text reaches as far as a path could go on: `a|b.*.c) { x }` ends at the
  // parenthesis. A filter counts under any field, whereas `fields` counts only within the insights
  // or a filter.
  expect(found && `${found.wildcards ? '* ' : 'a value: '}${text.slice(found.from, found.to)}`).toBe(expected);
});
