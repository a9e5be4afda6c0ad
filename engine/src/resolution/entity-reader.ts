/*
 * Turns entities of the graph into what callers get to see, and finds them by a search. The index
 * yields single records; the search gathers them into entities, ranks these, keeps no more than
 * the page can need and passes the winners on to be shown with the parts asked for. Texts come
 * from the record store, and values from the graph if it has them. A search leaves a mark on the
 * entities that it has met.
 */
import { EngineError, type EntityPart, type EntityView, type SearchOptions, type SearchResult } from '../engine.ts';
import type { RuleBook } from '../matching/rule-book.ts';
import type { Values } from '../matching/texts.ts';
import type { Handle } from '../matching/value-index.ts';
import type { SearchParameters } from '../record.ts';
import type { Edges } from './edges.ts';
import { type Entity, type EntityGraph, firstArrival, inOrder, type Member } from './entity-graph.ts';
import { FirstOfMany } from './first-of-many.ts';
import type { RecordStore } from './record-store.ts';

/** Answers that show entities. */
export class EntityReader {
  readonly #parts;
  /**
   * Number of the latest search. An entity marked with it has been dealt with, which spares a set
   * of those seen and any clearing of marks between searches.
   */
  #searches = 0;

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
        ? rules.consistencyValues(members.map((member) => graph.valuesOf(member) ?? this.#readValues(member)))
        : null,
    };
  }

  /** While the engine starts, entities are asked for before the index has their values. */
  #readValues({ arrival }: Member): Values {
    return this.#parts.rules.values(JSON.parse(this.#parts.records.texts(arrival).content));
  }

  /** The entities that hold the records, each once. */
  viewsOf(members: readonly Member[], parts: readonly EntityPart[]): EntityView[] {
    // Several records may name the same entity, and one without an entity gives null, which is
    // dropped below.
    const entities = new Set(members.map(({ entity }) => entity));
    return [...entities].filter((entity) => entity !== null).map((entity) => this.view(entity, parts));
  }

  search(parameters: SearchParameters, { page, pageSize, searchRules, parts }: SearchOptions): SearchResult {
    const { graph } = this.#parts;
    const { index } = graph;
    const found = index.search(parameters, searchRules);
    if (!found) {
      const names = index.searchRuleSetNames.map((name) => `"${name}"`).join(', ');
      throw new EngineError(`input.searchRules: there is no "${searchRules}", only ${names}`);
    }
    // Page 3 of 20 needs the best 60, of which those after the first 40 are shown.
    const best = new FirstOfMany<Ranked, Rank>(page * pageSize, byRank);
    const search = ++this.#searches;
    let totalCount = 0;
    for (const handle of found.hits) {
      const entity = graph.recordAt(handle).entity!;
      if (entity.lastSearch === search) continue;
      entity.lastSearch = search;
      if (found.isSomebodyElse(entity.members)) continue;
      totalCount++;
      // The count comes first, so a page size of 0 gives the total without any entity.
      if (pageSize === 0) continue;
      // A common value finds tens of thousands, and nearly all of them could not be on the page with the best of scores.
      const first = firstArrival(entity);
      // Full score, the most points and a hit for each member are the best that the entity could
      // reach. If even that is behind, its real score need not be worked out.
      if (best.isBehind({ hitScore: 1, score: found.mostPoints, hitCount: entity.members.length, first })) continue;
      const handles = entity.members.flatMap((member) => (found.hits.has(member.handle) ? member.handle : []));
      best.offer({ ...found.scoreOf(handles), hitCount: handles.length, first, entity, handles });
    }
    return {
      totalCount,
      entities: best.take((page - 1) * pageSize).map(({ entity, handles, score, hitScore }) => ({
        ...this.view(entity, parts),
        score,
        hitScore,
        ...(parts.includes('hits') && {
          hits: Object.fromEntries(handles.map((handle) => [graph.recordAt(handle).id, found.rulesOf(handle)])),
        }),
      })),
    };
  }
}

interface Rank {
  hitScore: number;
  score: number;
  hitCount: number;
  first: number;
}

interface Ranked extends Rank {
  entity: Entity;
  handles: readonly Handle[];
}

/**
 * Higher comes first in the scores and the number of hits; among equals the earlier arrival wins,
 * which keeps the order the same from page to page.
 */
function byRank(a: Rank, b: Rank): number {
  return b.hitScore - a.hitScore || b.score - a.score || b.hitCount - a.hitCount || a.first - b.first;
}
