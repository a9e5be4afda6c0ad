import { duplicateEdges } from './duplicate-edges.ts';
import type { Entity } from './record-fields.ts';
import type { UseCaseId } from './use-cases.ts';
import { toSearchParams } from './vandrel-adapters.ts';
import { entityQuery, SEARCH_COUNT_QUERY, searchQuery } from './vandrel-documents.ts';

/** An entity as a search answers it. */
export interface FoundEntity extends Pick<Entity, 'id' | 'records'> {
  readonly score?: number | null;
  /** How well the records that were hit match. */
  readonly hitScore?: number | null;
  /** The rules by which each record was hit. */
  readonly hits?: Readonly<Record<string, readonly string[]>> | null;
}

/** The values to search for, each at its field's path. */
export type SearchParams = { readonly [path: string]: unknown };

interface ReadOptions {
  signal?: AbortSignal;
}

export interface SearchOptions extends ReadOptions {
  page: number;
  pageSize: number;
  /** The name of a search rule set; the default rules without one. */
  searchRules?: string | undefined;
  /** An instance that can't search by them fails, in place of searching by its default rules. */
  strictRules?: boolean;
}

export interface SearchPage {
  entities: readonly FoundEntity[];
  /** Absent where the engine doesn't tell. */
  totalCount?: number | null;
}

/** The entities of whatever is connected. What is refused, rejects with the engine's words. */
export interface EntityEngine {
  search(params: SearchParams, options: SearchOptions): Promise<SearchPage>;
  /** How many entities a search would find; `undefined` where the engine doesn't tell. */
  count(params: SearchParams): Promise<number | undefined>;
  entity(id: string, options?: ReadOptions): Promise<Entity | null>;
  /** The entity that holds a record. */
  entityByRecord(recordId: string, options?: ReadOptions): Promise<Entity | null>;
}

/** A way to the local engine. The type of an answer follows from the document. */
export interface LocalEngine {
  /** Fails with the engine's own words when it refuses. */
  ask<Data>(document: string, variables?: object, options?: ReadOptions): Promise<Data>;
}

/** The engine folds records that tell the same into one; their links to it are told apart from the edges. */
export type AnsweredEntity = Omit<Entity, 'edges'> & {
  /** Older instances know none. */
  edges?: readonly string[];
  duplicates?: Record<string, unknown> | null;
};

export function createLocalEntityEngine(engine: LocalEngine, useCaseId: UseCaseId): EntityEngine {
  const readEntity = async (field: 'entity' | 'entityByRecord', id: string, options?: ReadOptions) => {
    type Answer = { found: { entity: AnsweredEntity | null } | null };
    const { found } = await engine.ask<Answer>(entityQuery(field, useCaseId), { id }, options);
    return found?.entity ? withDuplicateEdges(found.entity) : null;
  };
  return {
    async search(params, { signal, strictRules: _, ...page }) {
      const input = { parameters: toSearchParams(params, useCaseId), ...page };
      const options = signal ? { signal } : {};
      return (await engine.ask<{ search: SearchPage }>(searchQuery(useCaseId), { input }, options)).search;
    },
    async count(params) {
      const input = { parameters: toSearchParams(params, useCaseId), page: 1, pageSize: 1 };
      return (await engine.ask<{ search: { totalCount: number } }>(SEARCH_COUNT_QUERY, { input })).search.totalCount;
    },
    entity: (id, options) => readEntity('entity', id, options),
    entityByRecord: (recordId, options) => readEntity('entityByRecord', recordId, options),
  };
}

export function withDuplicateEdges(
  { duplicates, edges = [], ...entity }: AnsweredEntity,
  linkRules?: Parameters<typeof duplicateEdges>[1],
): Entity {
  return { ...entity, edges: [...edges, ...duplicateEdges(duplicates, linkRules)] };
}
