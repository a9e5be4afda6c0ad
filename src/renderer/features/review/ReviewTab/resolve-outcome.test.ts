/*
 * Checks `resolveOutcome` with one table of situations that a single test body runs through. Each
 * row gives a name, the expected outcome, the case, the verdicts, whether links came or went, and
 * the entity as it was decided on. Small builders make the cases and graphs over the records a, b
 * and c, and the rows share them unchanged.
 */
import { expect, it } from 'vitest';
import type { ReviewEntity } from '../../../review/case-entities.ts';
import type { LinkVerdict, ReviewCandidate, ReviewCase } from '../../../review/engine.ts';
import { resolveOutcome } from './resolve-outcome.ts';

/**
 * `entity('a:b b:c')` has the two edges a–b and b–c. All three records are there whatever the
 * edges, so one without an edge is a component of its own. Without `entityOf` they count as one
 * entity.
 */
const entity = (edges: string, entityOf?: Record<string, string>): ReviewEntity => ({
  id: 'e',
  records: ['a', 'b', 'c'].map((id) => ({ id, source: 'crm' })),
  edges: edges.split(' ').map((pair) => `${pair}:NAME`),
  ...(entityOf && { entityOf: new Map(Object.entries(entityOf)) }),
});
const caseOf = (candidate: Partial<ReviewCandidate>) => {
  // The default link says `a:2` where records, edges and verdicts say `a`. A `links` in the
  // argument replaces it, as the candidate is spread last.
  const links = [{ a: 'a:2', b: 'b', rules: [] }];
  return { candidates: [{ entityID: 'e', links, ...candidate }] } as Partial<ReviewCase> as ReviewCase;
};
const raised = caseOf({});
/**
 * b–c is still an open question here. With a–c rejected, only b–c holds c, and it doesn't count:
 * {a, b} and {c} are two components for one entity, so the outcome is `splitting`.
 */
const twoLinks = {
  ...caseOf({ links: ['b', 'c'].map((b) => ({ a: 'a', b, rules: [] })) }),
  openLinks: [{ a: 'b', b: 'c' }],
};
const deferred = caseOf({ deferred: true });
/**
 * Names a record but no link, so nothing but the verdict connects a and b.
 */
const joining = caseOf({ recordIDs: ['b'], links: [] });
// The order a is with the father b, and may be the son's, who is c.
const ofEither = {
  candidates: [...raised.candidates, ...caseOf({ deferred: true, links: [{ a: 'a', b: 'c', rules: [] }] }).candidates],
} as ReviewCase;
const keep = { a: 'a', b: 'b', keep: true };
const reject = { ...keep, keep: false };
const [keepOther, rejectOther] = [true, false].map((keep) => ({ a: 'a', b: 'c', keep })) as [LinkVerdict, LinkVerdict];
/**
 * Two entities, {a, c} and {b}. Rejecting a–b leaves two components, which is no split; rejecting
 * a–c as well leaves three, which is one.
 */
const apart = { a: 'e', b: 'f', c: 'e' };
const withFather = entity('a:b a:c', { a: 'e', b: 'e', c: 'f' });

// Rows with `triggered` set are tested for joining and splitting first and fall through if neither
// applies: the triangle is still one component without a–b, hence `nothingApart`.
it.each([
  ['a chain that breaks', 'splitting', raised, [reject], true, entity('a:b b:c')],
  ['a triangle that holds', 'nothingApart', raised, [reject], true, entity('a:b b:c a:c')],
  [
    'a rejected record that only an open question holds',
    'splitting',
    twoLinks,
    [keep, { ...reject, b: 'c' }],
    true,
    entity('a:b b:c'),
  ],
  ['links of which only one is an edge', 'kept', twoLinks, [keep, { ...keep, b: 'c' }], false, entity('a:b b:c')],
  ['a link between two entities', 'joining', joining, [keep], true, entity('a:c', apart)],
  ['a link that was held back', 'joining', deferred, [keep], true, entity('a:c a:b', apart)],
  ['a link that no rule makes', 'joining', raised, [keep, { a: 'a', b: 'c', keep: true }], true, entity('a:b b:c')],
  [
    'one entity of two that breaks',
    'splitting',
    deferred,
    [reject, { ...reject, b: 'c' }],
    true,
    entity('a:c a:b', apart),
  ],
  ['a held-back link that is only remembered', 'keptApart', deferred, [reject], true, entity('a:c a:b', apart)],
  [
    'a link that there was none of, rejected within one entity',
    'nothingApart',
    raised,
    [keep, { a: 'a', b: 'c', keep: false }],
    false,
    entity('a:b b:c'),
  ],
  ['no verdict', 'closed', raised, [], false, entity('a:b b:c')],
  ['a join that was right', 'kept', raised, [keep], false, entity('a:b b:c')],
  ['two entities that stay two', 'keptApart', deferred, [reject], false, entity('a:c a:b', apart)],
  ["two entities that someone doesn't join by hand", 'keptApart', joining, [reject], false, entity('a:c', apart)],
  ['a link within one of two entities', 'closed', joining, [keepOther], false, entity('a:c', apart)],
  ['an order that stays with the father', 'closed', ofEither, [keep, rejectOther], false, withFather],
  ['an order that goes to the son', 'joining', ofEither, [reject, keepOther], true, withFather],
  ['an order of neither', 'splitting', ofEither, [reject, rejectOther], true, withFather],
] as const)('tells what became of %s: %s', (_case, outcome, reviewCase, verdicts, triggered, decidedOn) => {
  expect(resolveOutcome(reviewCase, verdicts, triggered, decidedOn)).toBe(outcome);
});
