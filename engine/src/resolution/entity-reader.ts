import { EngineError, type EntityPart, type EntityView, type SearchOptions, type SearchResult } from '../engine.ts';
import type { Handle, RuleBook } from '../matching/rule-book.ts';
import type { SearchParameters } from '../record.ts';
import type { Edges } from './edges.ts';
import { type Entity, type EntityGraph, firstArrival, inOrder, type Member } from './entity-graph.ts';
import { getOrMake } from './get-or-make.ts';
import type { RecordStore } from './record-store.ts';

/** Answers that show entities. */
export class EntityReader {
  readonly #parts;

  constructor(parts: { rules: RuleBook; graph: EntityGraph; edges: Edges; records: RecordStore }) {
    this.#parts = parts;
  }

  view(entity: Entity, parts: readonly EntityPart[]): EntityView {
    const { records, edges, rules, graph } = this.#parts;
    const members = parts.length > 0 ? inOrder(entity.members) : [];
    return {
      id: entity.id,
      records: parts.includes('records')
        ? members.map(({ id, arrival }) => ({ id, texts: records.texts(arrival) }))
        : members.map(({ id }) => ({ id })),
      edges: parts.includes('edges') ? edges.textsOf(members) : [],
      consistencyValues: parts.includes('consistencyValues')
        ? rules.consistencyValues(members.map((member) => graph.valuesOf(member)))
        : null,
    };
  }

  /** The entities that hold the records, each once. */
  viewsOf(members: readonly Member[], parts: readonly EntityPart[]): EntityView[] {
    const entities = new Set(members.map(({ entity }) => entity));
    return [...entities].filter((entity) => entity !== null).map((entity) => this.view(entity, parts));
  }

  search(parameters: SearchParameters, { page, pageSize, searchRules, parts }: SearchOptions): SearchResult {
    const { graph } = this.#parts;
    const { index } = graph;
    const hits = index.search(parameters, searchRules);
    if (!hits) {
      const names = index.searchRuleSetNames.map((name) => `"${name}"`).join(', ');
      throw new EngineError(`input.searchRules: there is no "${searchRules}", only ${names}`);
    }
    const hitRecords = new Map<Entity, Handle[]>();
    for (const handle of hits.rulesByRecord.keys()) {
      getOrMake(hitRecords, graph.recordAt(handle).entity!, () => []).push(handle);
    }
    const ranked = [...hitRecords].map(([entity, handles]) => ({
      entity,
      handles,
      first: firstArrival(entity),
      ...hits.scoreOf(
        handles,
        entity.members.map(({ handle }) => handle),
      ),
    }));
    ranked.sort(
      (a, b) =>
        b.hitScore - a.hitScore || b.score - a.score || b.handles.length - a.handles.length || a.first - b.first,
    );
    return {
      totalCount: ranked.length,
      entities: ranked.slice((page - 1) * pageSize, page * pageSize).map(({ entity, handles, score, hitScore }) => ({
        ...this.view(entity, parts),
        score,
        hitScore,
        ...(parts.includes('hits') && {
          hits: Object.fromEntries(
            handles.map((handle) => [graph.recordAt(handle).id, hits.rulesByRecord.get(handle)!]),
          ),
        }),
      })),
    };
  }
}
