import type { Entity } from '../../shared/record-fields.ts';
import type { LinkVerdict, ReviewCandidate, ReviewCase, ReviewEngine } from './engine.ts';
import { bareRecordId, linkKeys, linkPairKey } from './impact.ts';

// Most cases ask about links within one entity. Two kinds reach further: the engine held a join back until someone
// decides ("deferred"), or someone made the case by hand, for one entity or for two that no rule links.

/** What a review draws. */
export interface ReviewEntity extends Entity {
  /** Where several entities are drawn as one: the entity that each record is in now. */
  readonly entityOf?: ReadonlyMap<string, string>;
}

/** Several entities drawn as if they were joined. */
export interface CombinedEntity extends ReviewEntity {
  readonly entityOf: ReadonlyMap<string, string>;
}

/** Each read of a deleted record finds nothing and still takes a request. */
const MAX_MISSING_READS = 20;

type Candidates = Pick<ReviewCase, 'candidates'>;

export function hasDeferredJoin({ candidates }: Candidates): boolean {
  return candidates.some(({ deferred }) => deferred);
}

/** The other entity of a case that was made by hand for two. */
export function isManualCandidate({ recordIDs }: Pick<ReviewCandidate, 'recordIDs'>): boolean {
  return Boolean(recordIDs?.length);
}

export function hasManualJoin({ candidates }: Candidates): boolean {
  return candidates.some(isManualCandidate);
}

/** Cases that the engine raised always ask about a link. */
export function isManualCase({ candidates }: Candidates): boolean {
  return candidates.length > 0 && candidates.every(({ links, deferred }) => links.length === 0 && !deferred);
}

/** Whether the case asks about more than one entity. */
export function hasCandidateEntities(reviewCase: Candidates): boolean {
  return hasDeferredJoin(reviewCase) || hasManualJoin(reviewCase);
}

export function deferredLinks({ candidates }: Candidates) {
  return candidates.filter(({ deferred }) => deferred).flatMap(({ links }) => links);
}

export function deferredLinkKeys(reviewCase: Candidates): Set<string> {
  return linkKeys(deferredLinks(reviewCase));
}

/** The held-back links as the edges that they would be. */
export function deferredLinkEdges(reviewCase: Candidates): string[] {
  return deferredLinks(reviewCase).flatMap(({ a, b, rules }) =>
    rules.map(({ id }) => `${bareRecordId(a)}:${bareRecordId(b)}:${id}`),
  );
}

export function combineCandidateEntities(
  base: Entity,
  candidates: readonly (Entity | null)[],
  reviewCase: Candidates,
): CombinedEntity {
  const entityOf = new Map(base.records.map(({ id }) => [bareRecordId(id), base.id]));
  const records = [...base.records];
  const edges = new Set(base.edges);
  const seen = new Set([base.id]);
  for (const candidate of candidates) {
    if (!candidate || seen.has(candidate.id)) continue;
    seen.add(candidate.id);
    for (const record of candidate.records) {
      const id = bareRecordId(record.id);
      if (entityOf.has(id)) continue;
      entityOf.set(id, candidate.id);
      records.push(record);
    }
    for (const edge of candidate.edges) edges.add(edge);
  }
  for (const edge of deferredLinkEdges(reviewCase)) edges.add(edge);
  return { id: base.id, records, edges: [...edges], entityOf };
}

/** The entities that the held-back links lead to now; null where none of a candidate's records is left. */
export function loadCandidateEntities(
  engine: Pick<ReviewEngine, 'entityByRecord'>,
  { candidates }: Candidates,
): Promise<(Entity | null)[]> {
  return Promise.all(
    candidates
      .filter(({ deferred }) => deferred)
      .map(async ({ links }) => {
        for (const recordId of new Set(links.map(({ b }) => bareRecordId(b)))) {
          const entity = recordId && (await engine.entityByRecord(recordId));
          if (entity) return entity;
        }
        return null;
      }),
  );
}

/**
 * The entities that a case made by hand is about now, which are those that its claim locks. Null when nothing is left
 * to decide: a side's records are gone, or all are in one entity.
 */
export async function loadManualCaseEntities(
  engine: Pick<ReviewEngine, 'entityByRecord'>,
  reviewCase: Pick<ReviewCase, 'recordIDs' | 'candidates'>,
): Promise<Entity[] | null> {
  const entities = new Map<string, Entity>();
  const covered = new Set<string>();
  let missing = 0;
  const isThere = async (recordId: string): Promise<boolean> => {
    if (covered.has(recordId)) return true;
    if (missing >= MAX_MISSING_READS) return false;
    const entity = await engine.entityByRecord(recordId);
    if (!entity) {
      missing++;
      return false;
    }
    if (!entities.has(entity.id)) entities.set(entity.id, entity);
    for (const { id } of entity.records) covered.add(bareRecordId(id));
    return true;
  };
  const isAnyThere = async (recordIds: readonly string[]): Promise<boolean> => {
    let isAny = false;
    for (const id of recordIds.map(bareRecordId)) if (id && (await isThere(id))) isAny = true;
    return isAny;
  };
  const hasOwn = await isAnyThere(reviewCase.recordIDs);
  const hasOther = await isAnyThere(reviewCase.candidates.flatMap(({ recordIDs }) => recordIDs ?? []));
  if (!hasOwn) return null;
  if (hasManualJoin(reviewCase) && (!hasOther || entities.size < 2)) return null;
  return [...entities.values()];
}

/** Whether the two records are in different entities now. */
export function crossesEntities(entityOf: ReadonlyMap<string, string> | undefined, a: string, b: string): boolean {
  const [entityA, entityB] = [entityOf?.get(bareRecordId(a)), entityOf?.get(bareRecordId(b))];
  return entityA !== undefined && entityB !== undefined && entityA !== entityB;
}

export function joinsDeferredCandidate(reviewCase: Candidates, verdicts: readonly LinkVerdict[]): boolean {
  const deferred = deferredLinkKeys(reviewCase);
  return verdicts.some(({ a, b, keep }) => keep && deferred.has(linkPairKey(a, b)));
}

export function joinsEntities(
  entityOf: ReadonlyMap<string, string> | undefined,
  verdicts: readonly LinkVerdict[],
): boolean {
  return verdicts.some(({ a, b, keep }) => keep && crossesEntities(entityOf, a, b));
}

/** What the case is about now, found through its records; null when they are gone. */
export async function loadReviewEntity(engine: ReviewEngine, reviewCase: ReviewCase): Promise<ReviewEntity | null> {
  if (isManualCase(reviewCase)) {
    const [first, ...others] = (await loadManualCaseEntities(engine, reviewCase)) ?? [];
    if (!first) return null;
    return others.length > 0 ? combineCandidateEntities(first, others, reviewCase) : first;
  }
  const recordId = bareRecordId(reviewCase.recordIDs[0] ?? '');
  const entity = recordId ? await engine.entityByRecord(recordId) : null;
  if (!entity || !hasCandidateEntities(reviewCase)) return entity;
  return combineCandidateEntities(entity, await loadCandidateEntities(engine, reviewCase), reviewCase);
}
