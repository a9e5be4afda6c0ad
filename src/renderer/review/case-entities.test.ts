/*
 * Checks how the entities behind a review case are found and drawn together. A small engine made
 * of fixed entities answers by record id and notes each request, so the tests can check both what
 * was found and what was asked for. The cases cover joins that were held back, cases made by hand,
 * and records that have since been merged, split or deleted.
 */
import { expect, it } from 'vitest';
import type { Entity } from '../../shared/record-fields.ts';
import {
  combineCandidateEntities,
  crossesEntities,
  isManualCase,
  joinsDeferredCandidate,
  loadCandidateEntities,
  loadManualCaseEntities,
} from './case-entities.ts';
import type { ReviewCandidate } from './engine.ts';

/**
 * Joins the first record to each later one: `a`, `b` and `c` would give the edges `a:b:R1` and
 * `a:c:R1`.
 */
const entity = (id: string, ...recordIds: string[]): Entity => ({
  id,
  records: recordIds.map((recordId) => ({ id: recordId, source: 'crm' })),
  edges: recordIds.slice(1).map((recordId) => `${recordIds[0]}:${recordId}:R1`),
});

/** Finds entities by their records, and counts the requests. */
function holding(...entities: Entity[]) {
  const asked: string[] = [];
  return {
    asked,
    async entityByRecord(recordId: string) {
      asked.push(recordId);
      // Compares whole ids, so a request for `a:2` would find nothing where the entity holds `a`:
      // the code under test has to ask with the bare id.
      return entities.find(({ records }) => records.some(({ id }) => id === recordId)) ?? null;
    },
  };
}

const link = (a: string, b: string) => ({ a, b, rules: [{ id: 'R2', score: 1 }] });
const candidate = (members: Partial<ReviewCandidate>): ReviewCandidate => ({
  entityID: 'E',
  deferred: false,
  recordIDs: [],
  links: [],
  ...members,
});

it('draws entities with a held-back join as one', async () => {
  const reviewCase = {
    candidates: [
      candidate({ deferred: true, links: [link('a:2', 'gone'), link('a:2', 'c')] }),
      candidate({ deferred: true, links: [link('a:2', 'b')] }), // merged into the first since
      candidate({ deferred: true, links: [link('a:2', 'gone')] }),
      candidate({ links: [link('a:2', 'b')] }),
    ],
  };
  const own = entity('E1', 'a', 'b');
  const engine = holding(own, entity('E2', 'c', 'd'));
  const candidates = await loadCandidateEntities(engine, reviewCase);
  // One entry for each deferred candidate, in order. The first gets past `gone` and finds E2
  // through `c`, the second leads back to E1 through `b`, and the third finds nothing. The fourth
  // isn't deferred and has no entry.
  expect(candidates.map((found) => found?.id)).toEqual(['E2', 'E1', undefined]);

  const combined = combineCandidateEntities(own, candidates, reviewCase);
  expect(combined.id).toBe('E1');
  expect(combined.records.map(({ id }) => id)).toEqual(['a', 'b', 'c', 'd']);
  // The edges of both entities come first, then the held-back links with bare ids. `a:gone` occurs
  // in two candidates but is drawn once, and it stays although its record is missing.
  expect(combined.edges).toEqual(['a:b:R1', 'c:d:R1', 'a:gone:R2', 'a:c:R2', 'a:b:R2']);
  // `a:2` counts as `a`, which belongs to E1, while `c` belongs to E2. Without a map of entities
  // no link crosses.
  expect(crossesEntities(combined.entityOf, 'a:2', 'c')).toBe(true);
  expect(crossesEntities(combined.entityOf, 'a', 'b')).toBe(false);
  expect(crossesEntities(undefined, 'a', 'c')).toBe(false);
});

it('knows which verdicts join what was held back', () => {
  const reviewCase = {
    candidates: [candidate({ links: [link('a', 'b')] }), candidate({ deferred: true, links: [link('a', 'c:2')] })],
  };
  // The sides are swapped against the links, and `c:2` is written as `c`: a verdict has to match
  // its link all the same.
  const verdicts = (ab: boolean, ac: boolean) => [
    { a: 'b', b: 'a', keep: ab },
    { a: 'c', b: 'a', keep: ac },
  ];
  expect(joinsDeferredCandidate(reviewCase, verdicts(false, false))).toBe(false);
  expect(joinsDeferredCandidate(reviewCase, verdicts(true, true))).toBe(true);
  expect(isManualCase(reviewCase)).toBe(false);
});

// The second list holds the other entity's records, and is empty for a case about one. A missing
// record is passed over as long as another leads somewhere: `a`, `c` and `x` give E1 and E2. In a
// case about two, both sides must lead to different entities, so `a` against `b`, both in E1,
// gives undefined.
it.each([
  ['one entity', ['a', 'b'], [], ['E1']],
  ['one that has come apart since', ['a', 'c', 'x'], [], ['E1', 'E2']],
  ['one whose records are gone', ['x', ''], [], undefined],
  ['two', ['a', 'b'], ['c'], ['E1', 'E2']],
  ['two of which one is gone', ['a'], ['x'], undefined],
  ['two that are one by now', ['a'], ['b'], undefined],
])('reads what a case made by hand for %s is about', async (_case, recordIDs, others, expected) => {
  const engine = holding(entity('E1', 'a', 'b'), entity('E2', 'c', 'd'));
  const entities = await loadManualCaseEntities(engine, { recordIDs, candidates: [candidate({ recordIDs: others })] });
  expect(entities?.map(({ id }) => id)).toEqual(expected);
});

it('reads no record twice, and stops looking for deleted ones', async () => {
  const engine = holding(entity('E1', 'a', 'b'));
  const gone = Array.from({ length: 30 }, (_, at) => `x${at}`);
  const byHand = { recordIDs: ['a:2', 'b', ...gone, 'b:3'], candidates: [candidate({})] };
  expect(await loadManualCaseEntities(engine, byHand)).toHaveLength(1);
  // Asking for `a` brings E1, which also holds `b`, so neither `b` nor `b:3` is asked for. Of the
  // 30 missing records 20 are tried, `x0` to `x19`, which makes 21 requests.
  expect(engine.asked).toEqual(['a', ...gone.slice(0, 20)]);
});
