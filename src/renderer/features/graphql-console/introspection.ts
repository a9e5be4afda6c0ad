/*
 * Asks an engine for its schema and makes an index of its types that views can browse. The hook
 * caches one result per connection; `fetchIntrospection` does the request and turns errors in the
 * answer into exceptions, which the hook hands on as the error of its query. `buildIndex` then
 * maps the types by name, adds a made-up root above them and tries to build a real schema from the
 * same data.
 */
import { type UseQueryResult, useQuery } from '@tanstack/react-query';
import {
  buildClientSchema,
  type GraphQLSchema,
  getIntrospectionQuery,
  type IntrospectionField,
  type IntrospectionQuery,
  type IntrospectionSchema,
  type IntrospectionType,
  TypeKind,
} from 'graphql';
import type { RunConsoleRequest } from './use-console-target.ts';

export const INTROSPECTION_QUERY = getIntrospectionQuery();

/** The type at the top, which no engine names: its fields are the kinds of operation. */
export const SCHEMA_ROOT_KEY = '__schemaRoot';
const SCHEMA_ROOT_LABEL = 'Schema';

export interface IntrospectionSource {
  /**
   * Tells connections apart in the cache. As a result never grows stale, two engines under one key
   * would share the first one's schema.
   */
  cacheKey: string;
  run: RunConsoleRequest;
}

export interface SchemaIndex {
  byName: ReadonlyMap<string, IntrospectionType>;
  /** Null when the engine's types don't make a schema; they can still be browsed. */
  graphqlSchema: GraphQLSchema | null;
}

/** One reading serves every view of a connection for as long as the page lives. */
export function useSchemaIntrospection(source: IntrospectionSource | null): UseQueryResult<SchemaIndex> {
  return useQuery({
    queryKey: ['gql-introspection', source?.cacheKey],
    // `source` is set whenever the query starts by itself, because `enabled` holds it back until
    // then.
    queryFn: () => fetchIntrospection(source!),
    enabled: source !== null,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: Number.POSITIVE_INFINITY,
    refetchOnWindowFocus: false,
    retry: false,
  });
}

export async function fetchIntrospection({ run }: Pick<IntrospectionSource, 'run'>): Promise<SchemaIndex> {
  const { body } = await run({ query: INTROSPECTION_QUERY, variables: {}, operationName: 'IntrospectionQuery' });
  // The body may be null, which ends as the error about a missing `__schema`.
  const { data, errors } = (body ?? {}) as {
    data?: Partial<IntrospectionQuery> | null;
    errors?: readonly { message: string }[];
  };
  // Errors win over data, even when the answer has both.
  if (errors?.length) throw new Error(errors.map(({ message }) => message).join('; '));
  if (!data?.__schema) throw new Error('Introspection returned no __schema (is it disabled?).');
  return buildIndex(data.__schema);
}

export function buildIndex(schema: IntrospectionSchema): SchemaIndex {
  const byName = new Map<string, IntrospectionType>();
  for (const type of schema.types) if (type.name) byName.set(type.name, type);
  // Operations that the engine lacks are left out, as are those whose type is not in its list.
  // With only `queryType: { name: 'Query' }`, the root has the single field `query`.
  const fields = (['query', 'mutation', 'subscription'] as const).flatMap((operation): IntrospectionField[] => {
    const name = schema[`${operation}Type`]?.name;
    if (name === undefined || !byName.has(name)) return [];
    return [
      {
        name: operation,
        args: [],
        type: { kind: TypeKind.OBJECT, name },
        isDeprecated: false,
        deprecationReason: null,
      },
    ];
  });
  // The key differs from the name, so an engine's own type called `Schema` keeps its entry.
  byName.set(SCHEMA_ROOT_KEY, {
    kind: TypeKind.OBJECT,
    name: SCHEMA_ROOT_LABEL,
    description: 'A GraphQL schema provides a root type for each kind of operation.',
    fields,
    interfaces: [],
  });
  return { byName, graphqlSchema: toGraphQLSchema(schema) };
}

function toGraphQLSchema(schema: IntrospectionSchema): GraphQLSchema | null {
  // A failure here costs only `graphqlSchema`; `byName` is complete by then.
  try {
    return buildClientSchema({ __schema: schema }, { assumeValid: true });
  } catch {
    return null;
  }
}
