/*
 * Lets a real engine supply doubtful pairs and a local AI service answer for them, then compares
 * the report of an automatic run with what the engine holds afterwards. Every test goes through
 * `run`, which fills in default options and checks after each run that no case is still claimed
 * and no lock is left. The tests share one queue, so open cases have to be decided before the next
 * test counts its own. `stop` is read when a run or a request starts, so a test that aborts it
 * needs a new controller before it runs again.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { Assess } from '../../src/renderer/features/review/ReviewTab/AutoResolve/run/assess-case.ts';
import {
  type AutoResolveOptions,
  runAutoResolve,
} from '../../src/renderer/features/review/ReviewTab/AutoResolve/run/run.ts';
import { COHERENCE_TIERS, IMPACT_KINDS } from '../../src/renderer/features/review/ReviewTab/AutoResolve/run/scan.ts';
import type { ReviewEngine } from '../../src/renderer/review/engine.ts';
import { listReviewCases, listReviewDecisions } from '../../src/renderer/review/queue.ts';
import { AI_KEY, AiService } from '../ai-service.ts';
import { DoubtfulQueue } from './doubtful-queue.ts';

const service = await AiService.start();
vi.stubEnv('VANDREL_AI_SERVICE_URL', service.url);
/**
 * Imported only once the address is in the environment. A static import would be evaluated before
 * the stub, and the module might then miss the address.
 */
const jev = await import('../../src/main/ai-tools/assess.ts');

let queue: DoubtfulQueue;
beforeAll(async () => {
  queue = await DoubtfulQueue.start('auto-resolve');
});
afterAll(async () => {
  await queue.end();
  service.close();
});

let stop: AbortController;
beforeEach(() => {
  queue.stubBridge();
  stop = new AbortController();
  service.delayMs = 0;
  service.levels = () => SAME;
});
// A test may have aborted its signal, so cleaning up takes a new one. Keeping everything closes
// the cases left open, which would otherwise spoil the open counts of the next test.
afterEach(async () => {
  stop = new AbortController();
  await run({ strategy: 'keep-all' });
  vi.unstubAllGlobals();
});

const SAME = [0, 0, 0, 0, 1];
const DIFFERENT = [1, 0, 0, 0, 0];
/**
 * The score expected of this answer is 0.7, which lies between `rejectAt` 0.25 and `keepAt` 0.75,
 * so the case is neither kept nor rejected.
 */
const SPLIT = [0.3, 0, 0, 0, 0.7];

const ask: Assess = (request) => jev.assess(AI_KEY, request, stop.signal);

async function run(options: Partial<AutoResolveOptions> = {}) {
  const report = await runAutoResolve({
    engine: queue.engine,
    strategy: 'assess',
    assess: ask,
    filters: { minSize: null, maxSize: null, impacts: IMPACT_KINDS, coherence: COHERENCE_TIERS },
    maxCases: Number.POSITIVE_INFINITY,
    keepAt: 0.75,
    rejectAt: 0.25,
    initiator: { kind: 'HUMAN', id: 'local:rita', name: 'Rita' },
    reasonFor: ({ model }) => `by ${model}`,
    signal: stop.signal,
    ...options,
  });
  // Whatever became of it, no entity stays locked.
  expect((await listReviewCases(queue.engine, { status: 'CLAIMED' })).cases).toEqual([]);
  expect(queue.locks).toEqual([]);
  // A detail takes the place of the plain outcome where there is one, so a failed case shows its
  // message, such as the one with 401, in this list.
  return { ...report, outcomes: report.results.map(({ outcome, detail }) => detail ?? outcome) };
}

const openCount = async () => (await listReviewCases(queue.engine)).openCount;

it('decides what the AI service is clear about, and stops when the key is refused', async () => {
  const pairs = [await queue.addPair(), await queue.addPair(), await queue.addPair(), await queue.addPair()];
  const answers = [SAME, SPLIT, DIFFERENT];
  service.levels = () => answers.shift()!;
  let asked = 0;
  // The first three requests carry the valid key and use up the three answers; the fourth is
  // refused and ends the run.
  const assess: Assess = (request) => jev.assess(++asked < 4 ? AI_KEY : 'revoked', request, stop.signal);
  const report = await run({ assess });
  expect(report.outcomes).toEqual(['kept', 'unsure', 'rejected', expect.stringContaining('401')]);
  expect(report).toMatchObject({ outcome: 'stopped', stopReason: 'unauthorized', counts: { scanned: 4, errors: 1 } });
  expect(report.results[1]!.pairs).toEqual([{ a: 'A', b: 'B', score: 0.7, confidence: 0.7, call: 'unsure' }]);
  // The unsure case and the one whose request was refused both stay open.
  expect(await openCount()).toBe(2);
  const { decisions } = await listReviewDecisions(queue.engine, { recordIds: pairs.flat() });
  expect(decisions).toMatchObject([
    { reason: 'by jev-2026-11', verdicts: [{ keep: false }] },
    { reason: 'by jev-2026-11', verdicts: [{ keep: true }] },
  ]);
});

it('skips what an import has changed since it was read', async () => {
  const [corrected, joined] = [await queue.addPair(), await queue.addPair()];
  // Taken in turn, one per assessment, while the case has been read but not yet decided. The first
  // rewrites a record of a pair, the second adds a third record that shares name and phone with
  // another pair.
  const changes = [
    () => queue.submit({ id: corrected[0], firstName: 'Otto', lastName: 'Lund' }),
    () => queue.submit({ id: 'another', ...queue.personOf(joined), email: `${joined[0]}@example.org` }),
  ];
  const assess: Assess = async (request) => {
    await changes.shift()?.();
    return ask(request);
  };
  const report = await run({ assess });
  expect(report.outcomes).toEqual(['stale', 'changed']);
  expect(report.counts.skipped).toBe(2);
});

it.each(['keep-all', 'reject-all'] as const)('decides every case of an entity in one run (%s)', async (strategy) => {
  const pair = await queue.addPair();
  await queue.submit({ id: `third${pair[0]}`, ...queue.personOf(pair), email: 'third@example.org' });
  // Whoever is one with both leaves nothing to ask about these.
  expect((await run({ strategy })).outcomes).toEqual(strategy === 'keep-all' ? ['kept'] : ['rejected', 'rejected']);
  expect(await openCount()).toBe(0);
});

it('leaves a record to people that can be of either of two, and goes on', async () => {
  const households = [
    ['Anna', 'Lund', 'Ulm'],
    ['Clara', 'Berger', 'Kiel'],
    ['Greta', 'Steinfeld', 'Jena'],
    ['Ida', 'Moritz', 'Trier'],
  ] as const;
  for (const [firstName, lastName, city] of households) {
    const person = { firstName, lastName, street: 'Hauptstraße', houseNumber: '5', city };
    await queue.submit({ ...person, id: `mother in ${city}`, dateOfBirth: '1950-03-14' });
    await queue.submit({ ...person, id: `daughter in ${city}`, dateOfBirth: '1978-11-02' });
    // Without a date of birth this record fits both others, whose dates differ. Four such cases in
    // a row also show that exclusions don't count towards the three errors that stop a run.
    await queue.submit({ ...person, id: `either in ${city}` });
  }
  const report = await run({ strategy: 'keep-all' });
  expect(report.outcomes).toEqual(['excluded', 'excluded', 'excluded', 'excluded']);
  expect(report).toMatchObject({ outcome: 'complete', counts: { left: 4, errors: 0 } });
  expect(await openCount()).toBe(4);
  // Keeping leaves these cases open, so the clean-up after the test wouldn't close them; rejecting
  // does.
  await run({ strategy: 'reject-all' });
});

it('ends at once when it is canceled, whatever is under way', async () => {
  await queue.addPair();
  await queue.addPair();
  service.delayMs = 60_000;
  // The service keeps its log from test to test, and the poll below counts from zero.
  service.asked.length = 0;
  const asking = run();
  await expect.poll(() => service.asked).toHaveLength(1);
  stop.abort();
  expect(await asking).toMatchObject({ outcome: 'canceled', results: [] });
  await expect.poll(() => service.asked[0]!.isAbandoned).toBe(true);

  stop = new AbortController();
  // Aborts between the claim and the decision. The run then has to give the case back, which the
  // checks in `run` would notice if it didn't.
  const claimCase: ReviewEngine['claimCase'] = async (input) => {
    const claim = await queue.engine.claimCase(input);
    stop.abort();
    return claim;
  };
  expect(await run({ engine: { ...queue.engine, claimCase }, strategy: 'keep-all' })).toMatchObject({
    outcome: 'canceled',
    results: [],
  });
  expect(await openCount()).toBe(2);
});

it('stops after three errors in a row, between which nothing worked', async () => {
  for (let pair = 0; pair < 6; pair++) await queue.addPair();
  // Two errors, then `too-large`, which leaves its case without being an error and breaks the row,
  // then three errors that stop the run: five errors and one case left.
  const codes = ['failed', 'failed', 'too-large', 'failed', 'unavailable', 'failed'] as const;
  let asked = 0;
  const report = await run({ assess: async () => ({ ok: false, code: codes[asked++]!, detail: 'down' }) });
  expect(report.outcomes).toEqual(['down', 'down', 'too-large', 'down', 'down', 'down']);
  expect(report).toMatchObject({ outcome: 'stopped', stopReason: 'errors', counts: { left: 1, errors: 5 } });
});
