/*
 * Checks the way of a case from its links to the request and the verdicts. The first tables cover
 * where links are placed, how one score is called, and how the calls for all pairs become groups
 * or a reason to leave the case. The last test builds evidence that goes past several limits at
 * once and checks that the request passes the schema unchanged.
 */
import { expect, it } from 'vitest';
import { assessmentRequestSchema } from '../../../../../../shared/ipc-contracts/ai.ts';
import type { Record as EntityRecord } from '../../../../../../shared/record-fields.ts';
import { getUseCaseConfig } from '../../../../../../shared/use-cases.ts';
import type { ReviewCase, ReviewDecision } from '../../../../../review/engine.ts';
import { buildReviewCaseEvidence } from '../../../../../review/evidence.ts';
import { toAssessmentRequest } from './assessment-request.ts';
import { type CasePartition, type CasePlacement, caseParts } from './case-parts.ts';
import { callPair, decideParts } from './decide-parts.ts';

/** Parts A, B and so on, each with the records "a1", "a2" and so on of its letter. */
const parts = (...sizes: number[]) =>
  sizes.map((size, at) => {
    // The string has eight letters, so at most eight parts can be made.
    const letter = 'ABCDEFGH'[at]!;
    return { letter, recordIds: Array.from({ length: size }, (_, n) => `${letter.toLowerCase()}${n + 1}`) };
  });
/**
 * Splits at the hyphen, so ids in these tests must not contain one. A version such as the ":3" in
 * "a1:3" stays on the id, and `caseParts` has to ignore it.
 */
const links = (...pairs: string[]) => pairs.map((pair) => ({ a: pair.split('-')[0]!, b: pair.split('-')[1]! }));

/**
 * One string for either form: the reason if the case is left, otherwise the kind followed by the
 * kinds of its links, joined by commas.
 */
const outcomeOf = (placement: CasePlacement) =>
  placement.kind === 'leave' ? placement.reason : `${placement.kind} ${placement.parts.links.map(({ kind }) => kind)}`;

// Each reason is reached by itself: "x" belongs to no part, seven parts are one more than the
// default limit of six, and in the last case no link touches part C.
it.each([
  ['in one part', parts(2), ['a1-a2'], 'single redundant'],
  ['between two parts, under a version', parts(2, 1), ['a1:3-b1', 'a1-a2'], 'split crossing,redundant'],
  ['to a record that is gone', parts(2, 1), ['a1-b1', 'a1-x'], 'records-missing'],
  ['between seven parts', parts(1, 1, 1, 1, 1, 1, 1), ['a1-b1'], 'too-many-parts'],
  ['past a part', parts(1, 1, 1), ['a1-b1'], 'unexplained-part'],
])('places links %s', (_case, found, pairs, expected) => {
  expect(outcomeOf(caseParts(found, links(...pairs)))).toBe(expected);
});

// Five levels put the middle at level 2. A score of 0.9 would do for "same", but 0.3 of the weight
// lies below the middle and only 0.25 is allowed. In the mirrored case, 0.26 lies above the
// middle, again over 0.25.
it.each([
  ['reaches the upper threshold', 0.75, [0, 0.25, 0, 0, 0.75], 'same'],
  ['reaches it but for rounding', 0.7499999999999999, [0, 0.25, 0, 0, 0.75], 'same'],
  ['is high over a split answer', 0.9, [0.3, 0, 0, 0, 0.7], 'unsure'],
  ['reaches the lower threshold', 0.25, [0.75, 0, 0, 0, 0.25], 'different'],
  ['is low over a split answer', 0.2, [0.74, 0, 0, 0, 0.26], 'unsure'],
  ['is in the middle', 0.5, [0, 0, 1, 0, 0], 'unsure'],
])('calls a score that %s', (_case, score, distribution, expected) => {
  const pair = { a: 'A', b: 'B', score, confidence: null, distribution };
  expect(callPair(pair, { keepAt: 0.75, rejectAt: 0.25 })).toBe(expected);
});

/**
 * All weight on one level, so that no call is blurred by a split answer: the top level for "same",
 * the bottom one for "different", the middle one for "unsure".
 */
const SCORES = { '=': [0, 0, 0, 0, 1], '/': [1, 0, 0, 0, 0], '?': [0, 0, 1, 0, 0] };

// The links connect A with B and A with C, but never B with C. So "B=C" can only hold if both are
// joined through A; with "A/C" they are not, and the answers are inconsistent.
it.each([
  ['joins two and parts the third', ['A=B', 'A/C', 'B/C'], 'a1-b1 a1-a2 AB C'],
  ['sees that the answers contradict each other', ['A=B', 'B=C', 'A/C'], 'inconsistent'],
  ['can’t join parts that no link connects', ['A/B', 'A/C', 'B=C'], 'inconsistent'],
  ['says that an answer is unsure before that others contradict it', ['A=B', 'B?C', 'A/C'], 'unsure'],
  ['needs an answer for each two', ['A=B', 'A/C'], 'missing-answer'],
])('%s', (_case, answers, expected) => {
  // The link a1-a2 lies within part A. It has no score of its own and is kept in the first case
  // because a part is always together with itself.
  const placement = caseParts(parts(2, 1, 1), links('a1-b1', 'a1-a2', 'a2-c1'));
  const scores = answers.map(([a, sign, b]) => {
    const distribution = SCORES[sign as keyof typeof SCORES];
    // The index of the full level over the top index 4 gives the score: 1 for "=", 0.5 for "?" and
    // 0 for "/".
    return { a: a!, b: b!, score: distribution.indexOf(1) / 4, confidence: 1, distribution };
  });
  const decision = decideParts((placement as { parts: CasePartition }).parts, scores, { keepAt: 0.75, rejectAt: 0.25 });
  const kept = decision.ok && decision.verdicts.filter(({ keep }) => keep).map(({ a, b }) => `${a}-${b}`);
  const groups = decision.ok && decision.groups.map((group) => group.join(''));
  expect(decision.ok ? [kept, groups].flat().join(' ') : decision.reason).toBe(expected);
});

it('puts a case to the service by counts, and within what it takes', () => {
  const config = getUseCaseConfig('person');
  const person = (id: string, fields: Partial<EntityRecord>): EntityRecord => ({ id, source: 'crm', ...fields });
  // The addresses run from 9 down to 1, against the expected order, so the test notices if the
  // values are not sorted before the cut to eight.
  const emails = Array.from({ length: 9 }, (_, at) =>
    person(`a${at}`, { firstName: 'anna', email: `${9 - at}@a.example` }),
  );
  // The record a9 ties the nine others together. Without the link between a9 and b1 the entity
  // falls into a part of ten records and a part of one.
  const entity = {
    id: 'e',
    records: [
      ...emails,
      person('a9', { firstName: ' ANNA ', dateOfBirth: '1970-01-01', phone: '+49 1' }),
      person('b1', { firstName: 'Anna', dateOfBirth: '1970-01-01', phone: '+49 2', source: 'shop'.repeat(100) }),
    ],
    edges: [...emails.map(({ id }) => `${id}:a9:EMAIL`), 'a9:b1:NAME'],
  };
  // The links name b1 first although it ends up in part B, which forces the swap of ends. There
  // are 201 of them, one more than a pair may send.
  const reviewCase: ReviewCase = {
    id: 'c',
    status: 'OPEN',
    createdAt: '',
    recordIDs: ['b1'],
    entityID: 'e',
    candidates: [
      {
        entityID: 'e',
        links: Array.from({ length: 201 }, () => ({ a: 'b1', b: 'a9', rules: [{ id: 'NAME', score: 1 }] })),
      },
    ],
  };
  // Both the 21 decisions and the 300 verdicts in each are over their limits. The verdicts name
  // one record under a version and one that the entity doesn't have.
  const history: ReviewDecision[] = Array.from({ length: 21 }, (_, at) => ({
    id: String(at),
    decidedAt: '2026-03-01T08:00:00Z',
    actor: { kind: 'AGENT', id: 'agent', name: 'Model' },
    reason: 'x'.repeat(20_000),
    verdicts: Array.from({ length: 300 }, () => ({ a: 'a1:2', b: 'gone', keep: false })),
  }));
  const descriptions = new Map([['NAME', 'Same name']]);
  const evidence = buildReviewCaseEvidence({ reviewCase, entity, config, descriptions, history });
  const placement = caseParts(evidence.components, reviewCase.candidates[0]!.links) as { parts: CasePartition };
  const request = toAssessmentRequest({ evidence, config, parts: placement.parts });

  // Parsing throws if the schema refuses the request, and the comparison shows that it drops or
  // changes nothing either.
  expect(assessmentRequestSchema.shape.request.parse(request)).toEqual(request);
  // Only the phone is disjoint. Part B has no email, and the date of birth is a placeholder on
  // both sides, so neither field is listed.
  expect(request).toMatchObject({
    useCase: 'person',
    identifying: ['firstName', 'lastName', 'email', 'dateOfBirth'],
    entity: { records: 11, parts: 2, sources: { crm: 10, ['shop'.repeat(75)]: 1 } },
    rules: { NAME: 'Same name' },
    pairs: [{ a: 'A', b: 'B', disjoint: ['phone'] }],
  });
  const [{ profile }, { links: crossing, shared }] = [request.parts[0]!, request.pairs[0]!];
  // Three spellings of the name, one with spaces around it, end up as a single value with ten
  // records in part A and one in part B.
  expect(profile.find(({ field }) => field === 'firstName')).toEqual({
    field: 'firstName',
    values: [{ value: 'Anna', records: 10 }],
    missing: 0,
  });
  expect(profile.find(({ field }) => field === 'email')).toMatchObject({ missing: 1 });
  // The first character identifies each address. All nine occur once, so the text decides the
  // order and the ninth is cut.
  expect(profile.find(({ field }) => field === 'email')!.values.map(({ value }) => value[0])).toEqual([...'12345678']);
  expect(profile.find(({ field }) => field === 'dateOfBirth')!.values).toEqual([
    { value: '1970-01-01', records: 1, placeholder: true },
  ]);
  expect(shared).toEqual([{ field: 'firstName', values: [{ value: 'Anna', a: 10, b: 1 }] }]);
  expect(crossing[0]!.rules).toEqual(['NAME']);
  // The record of part A stands first, however the case names the two.
  expect(crossing[0]!.comparison).toContainEqual({ field: 'phone', a: '+49 1', b: '+49 2', status: 'conflict' });
  expect(request.history).toHaveLength(20);
  expect(request.history[0]).toMatchObject({ decidedAt: '2026-03-01', decidedBy: 'AI' });
  expect(request.history[0]!.verdicts[0]).toEqual({ a: 'A', b: 'outside', kept: false });
});
