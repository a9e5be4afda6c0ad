/*
 * Takes review cases through claim, decision and release against an engine that raises a case for
 * a doubtful pair of records. A claim locks the entity in the engine and is also noted in the
 * queue's list of locks, and the tests compare both sides, since an entry in one without the other
 * would leave an entity blocked. Most tests share one queue and engine, so cases of earlier tests
 * are still there and each test adds a pair of its own. A decision needs a claim made here by the
 * same actor. The last test starts a second engine that holds doubtful records apart.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { openBulkEngine } from '../../src/renderer/connection/bulk-engine.ts';
import { disassembleRecords, waitForAssemblyReady } from '../../src/renderer/connection/vandrel-graphql.ts';
import { loadReviewEntity } from '../../src/renderer/review/case-entities.ts';
import { caseImpact } from '../../src/renderer/review/case-facts.ts';
import { claimReviewCase, ReviewCaseBusyError, resolveReviewCase } from '../../src/renderer/review/claims.ts';
import type { ReviewActor, ReviewEngine } from '../../src/renderer/review/engine.ts';
import { loadReviewCaseEvidence } from '../../src/renderer/review/evidence.ts';
import {
  createReviewCase,
  findReviewCase,
  listReviewCases,
  listReviewDecisions,
  onReviewChanged,
} from '../../src/renderer/review/queue.ts';
import { releaseLeftLocks, releaseReviewCase } from '../../src/renderer/review/releases.ts';
import { DoubtfulQueue } from './doubtful-queue.ts';

let queue: DoubtfulQueue;
let engine: ReviewEngine;
beforeAll(async () => {
  queue = await DoubtfulQueue.start('review');
  engine = queue.engine;
});
afterAll(() => queue.end());
// The stubbed globals are taken away after each test, so the bridge has to be set up anew for the
// next.
beforeEach(() => queue.stubBridge());
afterEach(() => vi.unstubAllGlobals());

const rita: ReviewActor = { kind: 'HUMAN', id: 'local:rita', name: 'Rita' };
const otto: ReviewActor = { kind: 'AGENT', id: 'agent:otto/local:rita', name: 'Otto' };

/**
 * Adds a pair and finds the case it raised. The case names the second record of the pair first,
 * and that id tells it from cases of other tests.
 */
async function raisedCase() {
  const ids = await queue.addPair();
  const { cases } = await listReviewCases(engine);
  return { ids, reviewCase: cases.find(({ recordIDs }) => recordIDs[0] === ids[1])! };
}

it('decides a case that was claimed here', async () => {
  const { ids, reviewCase } = await raisedCase();
  const changed = vi.fn();
  const stop = onReviewChanged(changed);
  const decision = { engine, caseId: reviewCase.id, actor: rita, reason: 'two people' };
  const verdicts = [{ a: ids[0], b: ids[1], keep: false }];
  // The verdicts are complete, so the missing claim is the sole reason for the refusal.
  await expect(resolveReviewCase({ ...decision, verdicts })).rejects.toThrow(/not claimed here/);

  const claim = await claimReviewCase({ engine, caseId: reviewCase.id, actor: rita });
  // There are no candidates because the engine has already joined the pair in one entity, which
  // the record count of 2 below confirms.
  expect(claim).toMatchObject({ claimed: true, stale: false, candidateEntityIds: [] });
  const record = { caseId: reviewCase.id, entityId: claim.entityId, lock: claim.lock };
  expect(queue.locks).toEqual([{ ...record, actorId: rita.id }]);
  // The lock is held here but belongs to Rita, so Otto can't decide with it.
  await expect(resolveReviewCase({ ...decision, actor: otto, verdicts })).rejects.toThrow(/not claimed here/);
  expect(await findReviewCase(engine, reviewCase.id, ['CLAIMED'])).toMatchObject({ claimedBy: rita });
  // Rejecting the one link splits the two records into parts of one each, hence the parts [1, 1].
  expect(await loadReviewCaseEvidence(engine, reviewCase)).toMatchObject({
    entity: { id: claim.entityId, recordCount: 2 },
    links: [
      {
        rules: [
          { id: 'FIRST_NAME', score: expect.closeTo(0.984, 3) },
          { id: 'LAST_NAME', score: expect.closeTo(0.984, 3) },
          { id: 'PHONE', description: 'Same phone number', score: expect.closeTo(0.984, 3) },
        ],
        matching: 3,
        conflicting: 1,
        ifRejected: { kind: 'peel', parts: [1, 1] },
      },
    ],
    components: [{ letter: 'A' }, { letter: 'B' }],
    history: [],
  });

  // A decision without verdicts is refused, and the lock stays so that the user can try again.
  await expect(resolveReviewCase({ ...decision, verdicts: [] })).rejects.toThrow(/^input\.verdicts: .* no verdict$/);
  expect(queue.locks).toHaveLength(1);
  // A lock handed in by the caller has to be the one that is held, or a decision could rest on a
  // claim that is long gone.
  const freed = { ...decision, verdicts, lock: 'of a claim that others have freed' };
  await expect(resolveReviewCase(freed)).rejects.toThrow(/not claimed here/);
  queue.locks = [record]; // as an older version has left it
  expect(await resolveReviewCase({ ...decision, verdicts })).toEqual({ triggered: true });
  expect(queue.locks).toEqual([]);
  // Two notices fit the one claim and the one decision; the four refused attempts in between add
  // none.
  expect(changed).toHaveBeenCalledTimes(2);
  stop();
  // The list mixes in an id with a suffix and an empty one, and the answer is still exactly one
  // decision.
  const { decisions } = await listReviewDecisions(engine, { recordIds: [`${ids[0]}:1`, ids[0], ''] });
  expect(decisions).toMatchObject([{ actor: rita, reason: 'two people' }]);
  // Claiming a decided case is no error: it comes back as stale and leaves no lock behind.
  expect(await claimReviewCase({ engine, caseId: reviewCase.id, actor: rita })).toMatchObject({ stale: true });
  expect(queue.locks).toEqual([]);
});

it('waits for an entity that somebody else reviews, and gives up in the end', async () => {
  const { reviewCase } = await raisedCase();
  // A second case on the same entity. Otto's claim of it blocks the first case too, as the lock is
  // on the entity and not on the case.
  const byHand = await createReviewCase({ engine, entityId: reviewCase.entityID });
  await claimReviewCase({ engine, caseId: byHand.caseId, actor: otto });
  const claim = { engine, caseId: reviewCase.id, actor: rita };
  await expect(claimReviewCase({ ...claim, retryDelaysMs: [1, 1] })).rejects.toThrow(ReviewCaseBusyError);
  const stop = new AbortController();
  // Aborting ends the wait with the same error as running out of retries, so callers have one case
  // to handle.
  const stopped = claimReviewCase({ ...claim, signal: stop.signal });
  stop.abort();
  await expect(stopped).rejects.toThrow(ReviewCaseBusyError);

  // 600 delays of 100 ms allow up to a minute. The promise is not awaited yet, because the release
  // that it waits for comes on the next line.
  const waiting = claimReviewCase({ ...claim, retryDelaysMs: Array(600).fill(100) });
  await releaseReviewCase({ engine, caseId: byHand.caseId });
  expect(await waiting).toMatchObject({ claimed: true });
  await releaseReviewCase({ engine, caseId: reviewCase.id });
  expect(queue.locks).toEqual([]);
});

it('leaves no entity locked when the lock can’t be recorded', async () => {
  const { reviewCase } = await raisedCase();
  queue.addLock.mockRejectedValueOnce(new Error('the disk is full'));
  // With no delays there is a single try, so an entity left locked by the failed claim would make
  // Otto's claim fail at once.
  const claim = { engine, caseId: reviewCase.id, retryDelaysMs: [] };
  await expect(claimReviewCase({ ...claim, actor: rita })).rejects.toThrow('the disk is full');
  expect(await claimReviewCase({ ...claim, actor: otto })).toMatchObject({ claimed: true });
});

it('releases what an earlier run left claimed, but not what is claimed again by now', async () => {
  const [left, again] = [await raisedCase(), await raisedCase()];
  for (const { reviewCase } of [left, again]) {
    await claimReviewCase({ engine, caseId: reviewCase.id, actor: rita });
  }
  // The engine is wrapped so that the second case is claimed in the middle of the pass, at the
  // moment the first is released. The claim goes to the unwrapped engine.
  const pass = releaseLeftLocks(
    {
      ...engine,
      // While the first one is released, the user opens the second one.
      async releaseCase(input) {
        await claimReviewCase({ engine, caseId: again.reviewCase.id, actor: rita });
        return engine.releaseCase(input);
      },
    },
    new AbortController().signal,
  );
  await pass;
  // The lock of the second case is now a new claim, so the pass has to leave it in the list and in
  // the engine.
  expect(queue.locks.map(({ caseId }) => caseId)).toEqual([again.reviewCase.id]);
  expect(await findReviewCase(engine, left.reviewCase.id)).toMatchObject({ status: 'OPEN' });
  expect(await findReviewCase(engine, again.reviewCase.id)).toMatchObject({ status: 'CLAIMED' });
});

it('draws a case from what the engine knows now', async () => {
  const { ids, reviewCase } = await raisedCase();
  // Reset here so that the requests for adding the pair don't count, just those of the two reads
  // below.
  queue.requests = 0;
  const read = () => loadReviewEntity(engine, reviewCase);
  expect((await Promise.all([read(), read()])).map((entity) => entity?.records.length)).toEqual([2, 2]);
  expect(queue.requests).toBe(2);
  const bulk = openBulkEngine(queue.url);
  await disassembleRecords(bulk, { recordIDs: [ids[0]] });
  // The removal is worked off in the background; a read before it is done could still find both
  // records.
  await waitForAssemblyReady(bulk);
  // The earlier answer had two records, so this one can't come from a cache. With both records
  // gone the read gives null.
  expect((await read())?.records).toHaveLength(1);
  await disassembleRecords(bulk, { recordIDs: [ids[1]] });
  await waitForAssemblyReady(bulk);
  bulk.close();
  expect(await read()).toBeNull();
});

it('draws entities as one that the engine holds apart, and joins them', async () => {
  // Needs an engine of its own for the other join strategy. The hook at the top ends the shared
  // queue alone, hence the finally block.
  const held = await DoubtfulQueue.start('held-back', { joinStrategy: 'defer' });
  try {
    // Points the bridge at this queue, so the lock is noted in its list and not in the shared one.
    held.stubBridge();
    const [first, second] = await held.addPair();
    const reviewCase = (await listReviewCases(held.engine)).cases[0]!;
    const decision = { engine: held.engine, caseId: reviewCase.id, actor: rita };
    const claim = await claimReviewCase(decision);
    expect(held.locks[0]?.candidateEntityIds).toEqual(claim.candidateEntityIds);
    const drawn = (await loadReviewEntity(held.engine, reviewCase))!;
    // The record that raised the case is drawn first. The map follows that order: the claimed
    // entity, then its candidates.
    expect(drawn.records.map(({ id }) => id)).toEqual([second, first]);
    expect([...drawn.entityOf!.values()]).toEqual([claim.entityId, ...claim.candidateEntityIds]);
    expect(caseImpact(reviewCase, drawn)).toEqual({ kind: 'peel', parts: [1, 1], groups: 0 });

    // Keeping the link makes the engine join what it held apart, so the first record's entity now
    // has both. An empty reason is accepted.
    await resolveReviewCase({ ...decision, reason: '', verdicts: [{ a: first, b: second, keep: true }] });
    expect((await held.engine.entityByRecord(first))?.records).toHaveLength(2);
  } finally {
    await held.end();
  }
});
