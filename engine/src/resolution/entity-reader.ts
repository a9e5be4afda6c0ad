import { EngineError, type EntityView, type SearchResult } from '../engine.ts';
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

  view(entity: Entity): EntityView {
    const { records, edges, rules, graph } = this.#parts;
    const members = inOrder(entity.members);
    return {
      id: entity.id,
      records: members.map((member) => records.view(member)),
      edges: edges.textsOf(entity),
      consistencyValues: rules.consistencyValues(members.map((member) => graph.valuesOf(member))),
    };
  }

  /** The entities that hold the records, each once. */
  viewsOf(members: readonly Member[]): EntityView[] {
    const entities = new Set(members.map(({ entity }) => entity));
    return [...entities].filter((entity) => entity !== null).map((entity) => this.view(entity));
  }

  search(
    parameters: SearchParameters,
    { page, pageSize, searchRules }: { page: number; pageSize: number; searchRules: string },
  ): SearchResult {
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
        ...this.view(entity),
        score,
        hitScore,
        hits: Object.fromEntries(handles.map((handle) => [graph.recordAt(handle).id, hits.rulesByRecord.get(handle)!])),
      })),
    };
  }
}
