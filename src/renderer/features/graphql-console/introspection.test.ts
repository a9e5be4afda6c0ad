/*
 * Runs the introspection against a small schema within the process, then against answers that hold
 * no schema. The first test also takes types from the index to check how they are written and
 * whether one can go to them.
 */
import { buildSchema, graphqlSync } from 'graphql';
import { expect, it } from 'vitest';
import { fetchIntrospection, SCHEMA_ROOT_KEY } from './introspection.ts';
import { isNavigable, typeRefToString } from './type-ref.ts';

/**
 * It has no subscription, and `all` has both a wrapped type and an argument with a built-in one.
 */
const schema = buildSchema('type Query { all(first: Int): [Query!]! } type Mutation { add: ID }');

it('lists the kinds of operation that an engine has, and its types', async () => {
  const { byName, graphqlSchema } = await fetchIntrospection({
    run: async ({ query }) => ({ status: 200, body: graphqlSync({ schema, source: query }) }),
  });
  // `toMatchObject` compares the length of arrays too, so a third operation would fail here.
  expect(byName.get(SCHEMA_ROOT_KEY)).toMatchObject({ fields: [{ name: 'query' }, { name: 'mutation' }] });
  expect(graphqlSchema?.getQueryType()?.name).toBe('Query');

  const query = byName.get('Query');
  if (query?.kind !== 'OBJECT') throw new Error('no query type');
  const all = query.fields[0]!;
  expect([typeRefToString(all.type), isNavigable(all.type)]).toEqual(['[Query!]!', true]);
  expect([typeRefToString(all.args[0]!.type), isNavigable(all.args[0]!.type)]).toEqual(['Int', false]);
  // An incomplete type is still written, with `Unknown` for the name.
  expect([typeRefToString({ kind: 'LIST', ofType: {} }), isNavigable(null)]).toEqual(['[Unknown]', false]);
});

it.each([
  ['errors', { errors: [{ message: 'a' }, { message: 'b' }] }, 'a; b'],
  ['no schema', { data: {} }, 'Introspection returned no __schema (is it disabled?).'],
  ['nothing', null, 'Introspection returned no __schema (is it disabled?).'],
])('says why there is no schema: an answer with %s', async (_case, body, message) => {
  await expect(fetchIntrospection({ run: async () => ({ status: 200, body }) })).rejects.toThrow(message);
});
