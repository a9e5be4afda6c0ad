/*
 * Asks an instance by GraphQL introspection which types it has, and derives from them the schema
 * that the Amblet works with. One query fetches a fixed set of types, then further queries follow
 * the input types nested in these, level by level. The result is kept apart from the roles that
 * the user chose, so schemaOf can derive a schema again for other roles without asking the
 * instance.
 */
import { messageOf } from '../../shared/error-message.ts';
import {
  ENTITY_TYPE,
  type IntrospectedType,
  MUTATION_TYPE,
  type NestedTypes,
  nestedInputTypeNames,
  QUERY_TYPE,
  RECORD_INPUT_TYPE,
  RECORD_TYPE,
  REVIEW_CANDIDATE_TYPE,
  SEARCH_INPUT_TYPE,
  SEARCH_OUTPUT_TYPE,
  SEARCH_PARAMS_TYPE,
} from '../../shared/external-schema/introspected-type.ts';
import { deriveExternalSchema, type ExternalSchema, type InstanceTypes } from '../../shared/external-schema.ts';
import type { ExternalFieldRoles } from '../../shared/ipc-contracts/self-run-profiles.ts';
import { log } from '../logger.ts';
import type { PostOptions } from '../saas/graphql-post.ts';
import { type InstanceTarget, instanceGraphql } from './transport.ts';

/** The endpoint answers, and refuses to describe itself. */
export class NoIntrospectionError extends Error {
  override readonly name = 'NoIntrospectionError';
}

const TYPE_BODY = `{
  name
  inputFields { name description defaultValue type { ...Reference } }
  fields { name description args { defaultValue type { kind } } type { ...Reference } }
}`;
/**
 * Three steps of ofType reach the named type behind [String!]!, which is NON_NULL, LIST, NON_NULL
 * and then String. A type that is wrapped more deeply would arrive without its name.
 */
const REFERENCE = `
fragment Reference on __Type { ...Named ofType { ...Named ofType { ...Named ofType { ...Named } } } }
fragment Named on __Type { kind name enumValues { name } }`;

/**
 * Each type gets an alias, because one query can't select __type several times under the same key
 * with different arguments.
 */
const typesDocument = (operation: string, names: Iterable<[alias: string, typeName: string]>) =>
  `query ${operation} {
  ${[...names].map(([alias, typeName]) => `${alias}: __type(name: "${typeName}") ${TYPE_BODY}`).join('\n')}
}${REFERENCE}`;

/**
 * The aliases are the keys of InstanceTypes, so the answer has that shape as it comes. A key that
 * is missing here fails to compile.
 */
const TYPE_NAMES: { readonly [alias in keyof InstanceTypes]: string } = {
  searchParams: SEARCH_PARAMS_TYPE,
  searchInput: SEARCH_INPUT_TYPE,
  searchOutput: SEARCH_OUTPUT_TYPE,
  entity: ENTITY_TYPE,
  record: RECORD_TYPE,
  recordInput: RECORD_INPUT_TYPE,
  query: QUERY_TYPE,
  mutation: MUTATION_TYPE,
  reviewCandidate: REVIEW_CANDIDATE_TYPE,
};
const INSTANCE_SCHEMA = typesDocument('AmbletInstanceSchema', Object.entries(TYPE_NAMES));

/**
 * With the first query this makes the limit of five: 1 + 4. Input types that are nested deeper
 * don't get into the map.
 */
const MAX_LEVELS = 4;

/** What an instance tells of itself; the user's choices aren't in it. */
export interface IntrospectedInstance {
  readonly types: InstanceTypes;
  readonly nested: NestedTypes;
}

/** At most five requests, however deep its types are nested. */
export async function introspectInstance(target: InstanceTarget, options?: PostOptions): Promise<IntrospectedInstance> {
  const types = await instanceGraphql<InstanceTypes>(target, INSTANCE_SCHEMA, undefined, options).catch((error) => {
    const reason = messageOf(error);
    // Only a refusal whose text speaks of introspection becomes the special error; a lost
    // connection or a refused token is thrown on as it was.
    if (!/introspection|__type|__schema/i.test(reason)) throw error;
    throw new NoIntrospectionError(
      `the endpoint does not allow GraphQL introspection, which the Amblet needs to derive its schema (${reason})`,
    );
  });
  const nested = new Map<string, IntrospectedType | null>();
  let found: readonly (IntrospectedType | null)[] = [types.searchParams, types.record, types.recordInput];
  for (let level = 0; level < MAX_LEVELS; level++) {
    // A name that was asked for before is left out, even if its answer was null. So types that
    // refer to each other in a circle end the loop early.
    const names = [...new Set(found.flatMap(nestedInputTypeNames))].filter((name) => !nested.has(name));
    if (names.length === 0) break;
    // The aliases start again at t0 in each round, so an answer can be read only with the pairs of
    // its own round.
    const aliases = names.map((name, index): [string, string] => [`t${index}`, name]);
    const document = typesDocument('AmbletInstanceNestedTypes', aliases);
    const answer = await instanceGraphql<{ [alias: string]: IntrospectedType | null }>(target, document, {}, options);
    for (const [alias, name] of aliases) nested.set(name, answer[alias] ?? null);
    found = Object.values(answer);
  }
  return { types, nested };
}

/** Fails for an instance that could be neither searched nor read. */
export function schemaOf(
  { types, nested }: IntrospectedInstance,
  label: string,
  chosenRoles: ExternalFieldRoles | null,
): ExternalSchema {
  // Checked before anything is derived, so that a missing type gets its own message and isn't
  // reported as a type without usable fields.
  if (!types.searchParams) throw new Error('the instance exposes no SearchParams input type');
  const onSkip = (fieldId: string, reason: string) => log.info(`[external] skipping field ${fieldId}: ${reason}`);
  const schema = deriveExternalSchema(types, nested, chosenRoles, { label, onSkip });
  if (schema.search.fields.length === 0) throw new Error('SearchParams carries no field the Amblet can render');
  if (schema.record.fields.length === 0) throw new Error('Record carries no field the Amblet can read');
  return schema;
}
