/*
 * Turns a GraphQL schema text into the same derived schema that a real instance would give,
 * without a server. The text is built into a schema, each type is asked for by name through an
 * introspection query, and the nested types are gathered round by round before everything goes to
 * `deriveExternalSchema`. The lookup function that `introspect` returns is the one link between
 * these steps, so whatever else needs types takes it as an argument.
 */
import { buildSchema, graphqlSync } from 'graphql';
import type { ExternalFieldRoles } from '../ipc-contracts/self-run-profiles.ts';
import { deriveExternalSchema, type ExternalSchema, type InstanceTypes } from './external-schema.ts';
import { type IntrospectedType, nestedInputTypeNames } from './introspected-type.ts';

const NAMED = 'kind name enumValues { name }';
/**
 * Four levels are just enough for the deepest usual wrapping: `[String!]!` is non-null, list,
 * non-null and then `String`. With one level less the innermost name would be missing.
 */
const REFERENCE = `${NAMED} ofType { ${NAMED} ofType { ${NAMED} ofType { ${NAMED} } } }`;
const MEMBER = `name type { ${REFERENCE} }`;

/** Introspects a schema text as we do with an instance. */
export function introspect(schemaText: string): (typeName: string) => IntrospectedType | null {
  const schema = buildSchema(schemaText);
  return (typeName) => {
    // One query serves both kinds of type: `inputFields` is null for an output type and `fields`
    // is null for an input type. A name that the schema lacks gives a null `__type`, not an error.
    const source = `{ __type(name: "${typeName}") { name inputFields { ${MEMBER} defaultValue } fields { ${MEMBER} args { type { kind } defaultValue } } } }`;
    const { data, errors } = graphqlSync({ schema, source });
    // `graphqlSync` returns errors of the query instead of throwing them, so they are raised here,
    // before `data` is read.
    if (errors) throw errors[0];
    return (data as { __type: IntrospectedType | null }).__type;
  };
}

export function nestedTypes(typeOf: (name: string) => IntrospectedType | null, ...roots: (IntrospectedType | null)[]) {
  const nested = new Map<string, IntrospectedType | null>();
  for (let next = roots; next.length > 0; ) {
    // Names already in the map are dropped, which ends the loop for types that refer to
    // themselves, such as `parent: Record`.
    const names = new Set(next.flatMap(nestedInputTypeNames).filter((name) => !nested.has(name)));
    next = [...names].map(typeOf);
    // `next` was mapped from the same set, so both have the same order and the index pairs a name
    // with its type. A null is stored as well, and the name is not looked up again.
    [...names].forEach((name, at) => {
      nested.set(name, next[at]!);
    });
  }
  return nested;
}

export function derive(schemaText: string, roles?: ExternalFieldRoles): ExternalSchema {
  const typeOf = introspect(schemaText);
  // Types that a schema text leaves out become null: `SMALL_INSTANCE` has no `Mutation` and no
  // `ReviewCandidate`.
  const types: InstanceTypes = {
    searchParams: typeOf('SearchParams'),
    searchInput: typeOf('SearchInput'),
    searchOutput: typeOf('SearchOutput'),
    entity: typeOf('Entity'),
    record: typeOf('Record'),
    recordInput: typeOf('RecordInput'),
    query: typeOf('Query'),
    mutation: typeOf('Mutation'),
    reviewCandidate: typeOf('ReviewCandidate'),
  };
  return deriveExternalSchema(types, nestedTypes(typeOf, types.searchParams, types.record, types.recordInput), roles);
}

/** An instance of people as its owner shaped them: other names, lists, and no optional member that it could do without. */
export const SMALL_INSTANCE = `
  scalar Time
  scalar Date
  type Query { search(input: SearchInput!): SearchOutput! entity(input: ByID!): Found! entityByRecord(input: ByID!): Found! }
  input ByID { id: ID! }
  type Found { entity: Entity }
  input SearchInput { parameters: SearchParams! }
  type SearchOutput { entities: [Entity!]! }
  type Entity { id: ID! records: [Record!]! }
  input SearchParams {
    dataSource: String!
    full_name: String
    birthDate: Date
    isActive: Boolean!
    minAge: Int! = 18
    tags: [String!]
    codes: [String!]!
    homeAddress: AddressInput!
    workAddress: AddressInput
    otherAddresses: [AddressInput!]
  }
  input AddressInput { street: StreetInput city: String! }
  input StreetInput { name: String! }
  type Record {
    id: ID!
    dataSource: String
    recorded_at: String
    full_name: String
    birthDate: Date
    isActive: Boolean
    shoeSize: Float
    tags: [String!]
    homeAddress: Address
    otherAddresses: [Address!]
    parent: Record
    normalized: Normalized
  }
  type Address { street: Street city: String }
  type Street { name: String }
  type Normalized { full_name: String dataSource: String homeAddress: Address }
  input RecordInput { id: ID! dataSource: String full_name: String }
`;
