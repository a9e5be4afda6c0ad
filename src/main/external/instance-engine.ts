import {
  type AnsweredEntity,
  type EntityEngine,
  type SearchPage,
  withDuplicateEdges,
} from '../../shared/entity-engine.ts';
import {
  buildEntityByRecordQuery,
  buildEntityQuery,
  buildSearchQuery,
  buildSearchVariables,
} from '../../shared/external-query.ts';
import type { ExternalSchema } from '../../shared/external-schema.ts';
import { log } from '../logger.ts';
import { SaasApiError } from '../saas/graphql-post.ts';
import type { RuleInfo } from './config-sync.ts';
import { type InstanceTarget, instanceGraphql } from './transport.ts';

/** The instance takes no rule set by its name, or has none of this name. */
export class SearchRulesError extends Error {
  override readonly name = 'SearchRulesError';
  readonly reason: 'unsupported' | 'unknown';
  readonly ruleSet: string;

  constructor(reason: SearchRulesError['reason'], ruleSet: string) {
    super(
      reason === 'unsupported'
        ? `This profile does not accept a named search rule set, so "${ruleSet}" cannot be used.`
        : `This profile's rule config defines no "${ruleSet}" search rule set.`,
    );
    this.reason = reason;
    this.ruleSet = ruleSet;
  }
}

/** A schema may let a list be null, and services answer so where there is nothing to list. */
const listed = <Item>(list: readonly Item[] | null | undefined): Item[] => (list ?? []).filter((item) => item !== null);

/** Services that count beyond 32 bits tell a number as a text. */
function countOf(total: unknown): number | undefined {
  const count = typeof total === 'string' && total.trim() !== '' ? Number(total) : total;
  return typeof count === 'number' && Number.isFinite(count) ? count : undefined;
}

/** An instance as a reader of entities, also for a thread that has nothing but its schema and a way to its tokens. */
export function createInstanceEngine(
  target: InstanceTarget,
  schema: ExternalSchema,
  rules?: RuleInfo | undefined,
): EntityEngine {
  const { capabilities } = schema;
  const reported = new Set<string>();
  /** A screening searches 100,000 times by the same columns. */
  const report = (path: string, reason: string) => {
    if (reported.has(path)) return;
    reported.add(path);
    log.info(`[external] search parameter ${path}: ${reason}`);
  };
  const readEntity = async (document: string, id: string, options?: { signal?: AbortSignal }) => {
    const answer = await instanceGraphql<{ [field: string]: { entity: AnsweredEntity | null } | null }>(
      target,
      document,
      { id },
      options,
    );
    const entity = Object.values(answer)[0]?.entity;
    if (!entity?.id) return null;
    const answered = { ...entity, records: listed(entity.records), edges: listed(entity.edges) };
    return withDuplicateEdges(answered, rules?.duplicateLinkRules);
  };

  const engine: EntityEngine = {
    async search(params, { page, pageSize, searchRules, strictRules, signal }) {
      // Without pages the first answer was the whole one.
      if (page > 1 && !capabilities.paging) return { entities: [] };
      const search = async (ruleSet?: string): Promise<SearchPage> => {
        const variables = buildSearchVariables(schema, params, page, pageSize, ruleSet, report);
        const document = buildSearchQuery(schema, ruleSet !== undefined);
        const { search: found } = await instanceGraphql<{ search: SearchPage | null }>(target, document, variables, {
          signal,
        });
        // Some may answer nothing where they can't tell: that isn't the same as "none found".
        if (!found?.entities) throw new Error('The instance gave no answer to the search.');
        const entities = listed(found.entities).map((entity) => ({ ...entity, records: listed(entity.records) }));
        return { ...found, entities, totalCount: capabilities.paging ? countOf(found.totalCount) : entities.length };
      };
      if (searchRules === undefined) return search();
      const isUnknown = rules?.searchRuleSetNames.includes(searchRules) === false;
      if (!capabilities.searchRules || isUnknown) {
        if (strictRules) throw new SearchRulesError(capabilities.searchRules ? 'unknown' : 'unsupported', searchRules);
        if (isUnknown) log.info(`[external] no search rule set ${searchRules}, searching by the default rules`);
        return search();
      }
      try {
        return await search(searchRules);
      } catch (error) {
        const isRefusal = error instanceof SaasApiError && error.status !== 0;
        if (strictRules || !isRefusal) throw error;
        log.info(`[external] search rule set ${searchRules} was rejected, searching by the default rules`);
        return search();
      }
    },
    async count(params) {
      return (await engine.search(params, { page: 1, pageSize: 1 })).totalCount ?? undefined;
    },
    entity: (id, options) => readEntity(buildEntityQuery(schema), id, options),
    entityByRecord: (recordId, options) => readEntity(buildEntityByRecordQuery(schema), recordId, options),
  };
  return engine;
}
