/*
 * Holds the service against the general executor of the graphql library. Both work on the same
 * schema and stub operations, which serve one fixed entity. Each accepted query runs through
 * `graphqlSync`, through `answer` and through `check` followed by `execute`, and the three results
 * must agree as JSON. The second half sends faulty requests through `answer` and expects exactly
 * one message for each.
 */
import { type ExecutionArgs, graphqlSync } from 'graphql';
import { describe, expect, it } from 'vitest';
import { graphQLService } from './graphql-service.ts';
import type { Operations } from './operations.ts';
import { schemaOf } from './schema.ts';

/**
 * The double quote in the id has to be escaped in JSON, `firstName` is null and `address` has no
 * `lng`: answers put together as text could differ from the executor's in each of these.
 */
const record = {
  id: 'r"1',
  source: 'crm',
  firstName: null,
  address: { city: 'Köln', lat: 50.9 },
  normalized: { address: {} },
};
/**
 * The queries select `hits` and `edges` without subfields, so their values have to come out whole,
 * the object with its list as well as the empty list.
 */
const entity = {
  id: 'e',
  records: [record],
  edges: [],
  duplicates: {},
  hits: { r1: ['A'] },
  score: 0.5,
  consistencyValues: null,
};
const schema = schemaOf('person');
/**
 * Just the operations that the queries here reach. An unknown id gives an object whose `entity` is
 * null, not null in place of the object.
 */
const operations = {
  entity: ({ input }: { input: { id: string } }) => ({ entity: input.id === 'e' ? entity : null }),
  metrics: () => ({ assemblyStatus: { state: 'READY', estimatedTimeRemaining: null } }),
} as unknown as Operations;
const service = graphQLService(schema, operations);
/**
 * `JSON.stringify` leaves out members that are undefined, so a case without variables or operation
 * name sends a body that lacks them.
 */
const answer = async (query: unknown, variables?: unknown, operationName?: string) =>
  JSON.parse(await service.answer(JSON.stringify({ query, variables, operationName })));
/**
 * The cast holds for queries that pass `check`; for others it gives a list of errors. The trip
 * through JSON leaves plain data to compare.
 */
const answerOverSocket = async (query: string, variables: unknown) =>
  JSON.parse(JSON.stringify(await service.execute(service.check({ query, variables }) as ExecutionArgs)));

describe('answers like the general executor', () => {
  it.each([
    [
      'plain members',
      'query ($id: ID!) { entity(input: {id: $id}) { entity { id records { id address { city lat lng } } score hits edges } } }',
    ],
    ['an unknown id', '{ entity(input: {id: "?"}) { entity { id } } }'],
    [
      'aliases, fragments and members selected twice',
      `query ($id: ID!) { found: entity(input: {id: $id}) { __typename entity { ...E records { source } ... on Entity { nr: id } } } }
       fragment E on Entity { id records { ...R } } fragment R on Record { name: firstName address { city } address { lat } __typename }`,
    ],
    [
      'directives',
      'query ($id: ID!, $no: Boolean = false) { entity(input: {id: $id}) { entity { id @include(if: $no) edges @skip(if: $no) } } }',
    ],
    [
      'several root fields',
      'query ($id: ID!) { metrics { assemblyStatus { state } } entity(input: {id: $id}) { entity { id } } __typename }',
    ],
    ['introspection', '{ __type(name: "Record") { fields { name } } }'],
  ])('%s', async (_case, query) => {
    const variables = query.includes('$id') ? { id: 'e' } : {};
    // `graphqlSync` throws when a resolver gives a promise, so the stub operations have to return
    // their values directly.
    const expected = graphqlSync({ schema, source: query, rootValue: operations, variableValues: variables });
    // Without this line a query that fails alike on all ways would count as agreement.
    expect(expected.errors).toBeUndefined();
    expect(await answer(query, variables)).toEqual(JSON.parse(JSON.stringify(expected)));
    expect(await answerOverSocket(query, variables)).toEqual(JSON.parse(JSON.stringify(expected)));
  });
});

/** Fragments of which each asks for the next one several times. */
const nested = (type: string, count: number, spread: (next: string) => string, last: string) =>
  Array.from({ length: count }, (_, n) => {
    // The last fragment holds `last` and ends the chain. With 30 fragments that each spread the
    // next one twice, 29 of them double, so a short text asks for `id` 2^29 times, more than 500
    // million.
    return `fragment f${n} on ${type} { ${n + 1 < count ? spread(`...f${n + 1}`) : last} }`;
  }).join(' ');

describe('refuses with one sentence', () => {
  const submit = 'mutation ($input: SubmitInput!) { submit(input: $input) { recordsAdded } }';
  // Hides the record above. It has just enough members that each case below fails for the one
  // thing it changes.
  const record = { id: 'a', source: 'b', address: {} };
  // `deep(15)` puts `b` on the 16th level. The schema is not asked for `a` or `b` in the expected
  // message: the depth has to be reported alone, even for 20,000 levels.
  const deep = (levels: number) => `{ ${'a { '.repeat(levels)} b ${'}'.repeat(levels)} }`;
  it.each<[string, string, unknown?, string?]>([
    ['input: is missing', submit],
    ['input.records[1].source: is missing', submit, { input: { records: [record, { id: 'a', address: {} }] } }],
    ['input.records[0].id: {} is no ID', submit, { input: { records: [{ ...record, id: {} }] } }],
    ['input.records[0].firstName: 5 is no String', submit, { input: { records: [{ ...record, firstName: 5 }] } }],
    [
      'input.records[0].company: RecordInput has no such field',
      submit,
      { input: { records: [{ ...record, company: '' }] } },
    ],
    ['variables: must be an object', submit, []],
    ['query: is longer than 100 KB', `{ __typename } #${'x'.repeat(102_400)}`],
    ['query: is more than 15 levels deep', deep(15)],
    ['query: is more than 15 levels deep', deep(20_000)],
    [
      'query: asks for more than 20,000 fields',
      `{ entity(input: {id: "e"}) { entity { ...f0 } } } ${nested('Entity', 30, (next) => `${next} ${next}`, 'id')}`,
    ],
    [
      'query: asks for more than 20,000 fields',
      `{ __schema { types { ...f0 } } } ${nested('__Type', 15, (next) => `a: ofType { ${next} } b: ofType { ${next} }`, 'name')}`,
    ],
    ['Cannot spread fragment "f" within itself.', '{ ...f } fragment f on Query { ...f }'],
    ['operationName: the document has no operation "b"', 'query a { __typename }', {}, 'b'],
    ['query: subscriptions are served over WebSocket only', 'subscription { entityEvents { type } }'],
  ])('%s', async (message, query, variables, operationName) => {
    const { errors, data } = await answer(query, variables, operationName);
    // Compares the whole list, so a second message fails the case too.
    expect(errors.map((error: { message: string }) => error.message)).toEqual([message]);
    // A refused request has no `data` member at all, while an operation that fails when run
    // answers with `data: null`.
    expect(data).toBeUndefined();
  });
});
