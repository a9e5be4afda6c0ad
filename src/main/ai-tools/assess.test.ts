/*
 * Runs `assess` against a test service that keeps the requests it gets and answers with the levels
 * or failures a test has set. The cases cover the order of the pairs, which scores are accepted
 * and how a large case is trimmed. Requests come from one builder, whose value length decides how
 * much has to be cut.
 */
import { afterAll, beforeEach, expect, it, vi } from 'vitest';
import { AI_KEY, AiService } from '../../../test/ai-service.ts';
import type { AssessmentRequest } from '../../shared/ipc-contracts/ai.ts';

const service = await AiService.start();
afterAll(() => service.close());
vi.stubEnv('VANDREL_AI_SERVICE_URL', service.url);
/**
 * Imported only now because a static import would be evaluated before the address is stubbed, too
 * early for a module that reads it on loading.
 */
const { assess } = await import('./assess.ts');

beforeEach(() => {
  service.asked.length = 0;
  service.failures = [];
});

/** Every value list has 20 values of that length. */
function request({ pairs = 1, valueLength = 10 } = {}): AssessmentRequest {
  // The index in front keeps the values distinct, and the padding gives them the same length,
  // which makes the size of a case easy to work out.
  const values = Array.from({ length: 20 }, (_, index) => `${index}`.padEnd(valueLength, 'x'));
  const letters = ['A', 'B', 'C'];
  return {
    useCase: 'person',
    fields: [{ id: 'lastName', label: 'Last Name', type: 'text' }],
    identifying: ['lastName'],
    entity: { records: 40, parts: 2, sources: { crm: 40 } },
    rules: { N1: 'Same name' },
    parts: letters.map((part) => ({
      part,
      records: 20,
      sources: { crm: 20 },
      profile: [{ field: 'lastName', values: values.map((value) => ({ value, records: 1 })), missing: 0 }],
    })),
    pairs: [
      ['A', 'B'],
      ['A', 'C'],
      ['B', 'C'],
    ]
      .slice(0, pairs)
      .map(([a, b]) => ({
        a: a!,
        b: b!,
        links: [],
        shared: [{ field: 'lastName', values: values.map((value) => ({ value, a: 1, b: 1 })) }],
        disjoint: [],
      })),
    history: [],
  };
}

const assessed = (asked = request()) => assess(AI_KEY, asked, new AbortController().signal);

it('gives a score for every pair, in the order of the request', async () => {
  service.levels = (pair) =>
    [
      [0, 0, 0, 0, 1],
      [1, 0, 0, 0, 0],
      // They needn't sum to one exactly.
      [0.1, 0.1, 0.2, 0.3, 0.285],
    ][pair]!;
  const outcome = await assessed(request({ pairs: 3 }));
  // The third pair has probabilities of 0.985 in all, within the tolerance of 0.02. Its score is
  // 0.1 + 0.4 + 0.9 + 1.14 = 2.54 of 4 levels.
  expect(outcome).toEqual({
    ok: true,
    result: {
      model: 'jev-2026-11',
      pairs: [
        { a: 'A', b: 'B', score: 1, confidence: 1, distribution: [0, 0, 0, 0, 1] },
        { a: 'A', b: 'C', score: 0, confidence: 1, distribution: [1, 0, 0, 0, 0] },
        { a: 'B', b: 'C', score: 2.54 / 4, confidence: 0.3, distribution: expect.any(Array) },
      ],
    },
  });
  const { questions, state } = service.asked[0]!.body;
  expect(Object.keys(questions)).toEqual(['pair_0', 'pair_1', 'pair_2']);
  expect(questions.pair_1.criteria).toHaveLength(5);
  expect(Object.keys(state)).toEqual([
    'background',
    'useCase',
    'fields',
    'identifying',
    'entity',
    'rules',
    'parts',
    'pairs',
    'history',
  ]);
});

/**
 * An undefined model disappears in the JSON, which is why the rows below expect `jev-latest` in
 * the result.
 */
const answering = (answers: object, model?: string) => ({ status: 200, body: JSON.stringify({ answers, model }) });
const certain = { 0: 0, 1: 0, 2: 0, 3: 0, 4: 1 };

it.each([
  ['a score a little above the highest level', { score: 4.05, probabilities: { ...certain, 5: 1 } }, 1],
  ['probabilities of 0.98 in all', { score: 4, probabilities: { ...certain, 4: 0.98 } }, 1],
  ['probabilities of 0.97 in all', { score: 4, probabilities: { ...certain, 4: 0.97 } }, null],
  ['probabilities of nothing', { score: 0, probabilities: { ...certain, 4: 0 } }, null],
  ['a negative probability', { score: 4, probabilities: { ...certain, 0: -0.01 } }, null],
  ['a missing level', { score: 4, probabilities: { 4: 1 } }, null],
  ['a score that the probabilities don’t give', { score: 3, probabilities: { ...certain, 4: 0.5, 1: 0.5 } }, null],
])('reads %s', async (_case, answer, score) => {
  service.failures = [answering({ pair_0: answer })];
  expect(await assessed()).toMatchObject(
    score === null
      ? { ok: false, code: 'failed', detail: 'the answer was not a score for every pair' }
      : { ok: true, result: { model: 'jev-latest', pairs: [{ score, confidence: null }] } },
  );
});

it('takes no part of an answer that lacks a pair or is no JSON', async () => {
  service.failures = ['missing', { status: 200, body: 'ok' }];
  expect(await assessed(request({ pairs: 3 }))).toMatchObject({ ok: false, code: 'failed' });
  expect(await assessed()).toMatchObject({ ok: false, code: 'failed' });
});

// A case holds 80 long values: 20 in each of three profiles and 20 shared. With 1700 characters
// apiece, eight per profile still make 44 × 1700 = 74,800, above the limit of 72,000, while five
// make 35 × 1700 = 59,500. With 5000 the shared values have to shrink too, to 12 × 5000 = 60,000.
it.each([
  ['whole while it fits', 10, [20, 20]],
  ['with five values of a field', 1700, [5, 20]],
  ['with three values, also of the shared ones', 5000, [3, 3]],
])('sends a case %s', async (_case, valueLength, kept) => {
  await assessed(request({ valueLength }));
  const { parts, pairs } = service.asked[0]!.body.state;
  expect([parts[0].profile[0].values.length, pairs[0].shared[0].values.length]).toEqual(kept);
});

// Even the smallest cut keeps 12 values, here 108,000 characters.
it('sends nothing of a case that is too large even then, and tells its whole size', async () => {
  const outcome = await assessed(request({ valueLength: 9000 }));
  expect(outcome).toMatchObject({ ok: false, code: 'too-large' });
  const [, size] = /needs (\d+) characters even trimmed, at most 72000 fit/.exec(
    (outcome as { detail: string }).detail,
  )!;
  // The 80 values of the uncut case alone reach this number, so a size taken from a trimmed case
  // would fail.
  expect(Number(size)).toBeGreaterThan(80 * 9000);
  expect(service.asked).toEqual([]);
});
