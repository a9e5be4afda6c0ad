/*
 * Drives a real `ReviewDesk` against an in-memory queue and checks what the desk shows, which
 * engine calls it makes and which lock records remain. `beforeEach` builds a desk that has been
 * entered, `connectTo` gives it an engine and waits for the first listing, and `done` lets an
 * action finish under fake timers. The shared `locks` array is the stored record of claims behind
 * `window.vandrel.review`, while a queue's own `locks` map holds what its engine accepts. Tests
 * change the queue between steps to play other reviewers, failures and slow answers.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ReviewLockRecord } from '../../../../shared/ipc-contracts/preferences.ts';
import type { ReviewEntity } from '../../../review/case-entities.ts';
import type { ReviewActor, ReviewCase, ReviewEngine } from '../../../review/engine.ts';
import { returnClaims } from '../../../review/releases.ts';
import { ReviewDesk } from './review-desk.ts';

const ida: ReviewActor = { kind: 'HUMAN', id: 'account:ida@nordhaf.example', name: 'Ida' };
const assistant: ReviewActor = { kind: 'AGENT', id: 'agent:model/account:ida@nordhaf.example', name: 'Model (Ida)' };
const entity: ReviewEntity = {
  id: 'e',
  records: ['x', 'y'].map((id) => ({ id, source: 'crm' })),
  edges: ['x:y:PHONE'],
};

/** A queue whose cases are busy, stale or slow when a test says so. */
class Queue {
  cases: ReviewCase[];
  readonly busy = new Set<string>();
  readonly stale = new Set<string>();
  readonly log: string[] = [];
  /**
   * By case id, the lock the engine accepts now. Overwriting an entry plays someone else taking
   * the case over, since the desk still holds the old lock.
   */
  readonly locks = new Map<string, string>();
  losesAnswers = false;
  /** Nothing can be written. */
  isFull = false;
  /** What the next claim or decision waits for. */
  until: Promise<void> = Promise.resolve();

  constructor(...ids: string[]) {
    this.cases = ids.map((id) => ({
      id,
      status: 'OPEN',
      createdAt: '2026-03-01T08:00:00Z',
      recordIDs: ['x'],
      entityID: 'e',
      candidates: [{ entityID: 'e', links: [{ a: 'x', b: 'y', rules: [] }] }],
    }));
  }

  /**
   * Puts a changed copy in the list instead of altering the case, so an object taken earlier with
   * `caseOf` keeps its listed state.
   */
  set(id: string, change: Partial<ReviewCase>): void {
    this.cases = this.cases.map((known) => (known.id === id ? { ...known, ...change } : known));
  }

  readonly engine = {
    storageKey: 'customers',
    // Gives one page whatever the filter; `openCount` counts the open cases even when claimed ones
    // are asked for.
    listCases: async ({ status = 'OPEN' }) => {
      const cases = this.cases.filter((known) => known.status === status);
      return { openCount: this.cases.filter((known) => known.status === 'OPEN').length, nextCursor: null, cases };
    },
    claimCase: async ({ id, actor }) => {
      // Waits before anything is logged or changed, so a test can let the reviewer leave while the
      // claim is still unanswered.
      await this.until;
      this.log.push(`claim ${id}`);
      if (this.busy.has(id)) throw new Error('vandrel.entity_busy: Otto reviews it');
      const stale = this.stale.has(id);
      // A stale claim leaves the case as it was listed: nothing is held by it.
      if (!stale) this.set(id, { status: 'CLAIMED', claimedBy: actor });
      this.locks.set(id, stale ? '' : `lock of ${id}`);
      return { entityID: 'e', candidateEntityIDs: [], lock: this.locks.get(id)!, stale };
    },
    releaseCase: async ({ id, lock }) => {
      this.log.push(`release ${id}`);
      if (id === 'stuck' || this.isFull) throw new Error('the disk is full');
      // Another lock is refused by an answer, not an error, and the case stays held. A release
      // without a lock skips this check and frees the case whoever holds it.
      if (lock && lock !== this.locks.get(id)) return { released: false };
      this.set(id, { status: 'OPEN', claimedBy: null });
      return { released: true };
    },
    resolveCase: async ({ id, lock }) => {
      await this.until;
      this.log.push(`resolve ${id} with the ${lock}`);
      if (lock !== this.locks.get(id)) throw new Error('it is held under another lock');
      this.cases = this.cases.filter((known) => known.id !== id);
      // Thrown after the case has been removed: the decision counts although the caller sees a
      // failure.
      if (this.losesAnswers) throw new Error('the connection was reset');
      return { triggered: true };
    },
  } as Partial<ReviewEngine> as ReviewEngine;

  caseOf = (id: string) => this.cases.find((known) => known.id === id)!;
}

let locks: ReviewLockRecord[];
let desk: ReviewDesk;
let leave: () => void;
beforeEach(() => {
  vi.useFakeTimers();
  locks = [];
  vi.stubGlobal('window', {
    vandrel: {
      analytics: { track: async () => {} },
      review: {
        listLocks: async () => locks,
        // These functions read the variable when called, so the fresh array from `beforeEach` is
        // the one they change. The storage key is ignored.
        addLock: async (_key: string, lock: ReviewLockRecord) => (locks = [...locks, lock]),
        removeLock: async (_key: string, caseId: string) => (locks = locks.filter((lock) => lock.caseId !== caseId)),
      },
    },
  });
  desk = new ReviewDesk();
  // Until it is entered, the desk counts as away and drops actions such as `open` without a word.
  leave = desk.enter();
});
afterEach(async () => {
  leave();
  // Giving a case back runs on after `leave` returns and still needs the stubbed `window`, so it
  // has to finish before the globals are restored.
  await vi.runAllTimersAsync();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

async function connectTo(queue: Queue): Promise<Queue> {
  desk.connect(queue.engine, ida);
  // `connect` starts reading the queue without waiting for it; `resolve` later takes its followers
  // from that listing.
  await vi.runAllTimersAsync();
  return queue;
}

/** Lets the clock run until it is done. */
async function done(action: Promise<unknown>): Promise<void> {
  // The clock goes first: awaiting an action that waits for a fake timer would never end.
  await vi.runAllTimersAsync();
  await action;
}

/**
 * Rejects the one link, x to y, that the queue gives its cases, which is why a successful decision
 * is expected to report `splitting`.
 */
const rejected = { verdicts: [{ a: 'x', b: 'y', keep: false }], note: '', entity, entityName: 'Anna Berg' };

it('shows a case as it is once it is claimed, not as it was listed', async () => {
  const queue = await connectTo(new Queue('one'));
  const listed = queue.caseOf('one');
  const links = [{ a: 'x', b: 'z', rules: [] }];
  // `listed` still has the link x to y. The desk must read the case again after claiming it to
  // show x to z.
  queue.set('one', { candidates: [{ entityID: 'e', links }] });
  await done(desk.open(listed));
  expect(desk.state.claimed?.candidates[0]?.links).toEqual(links);
});

// The desk tries at most three followers. With "two" busy and "three" stale, "four" is the third
// try and is claimed; with all three busy, "five" is never tried. `nextBusy` replaces the outcome
// of the decision only if one of the tries was busy, so three stale cases leave `splitting` in
// place.
it.each<[string, (queue: Queue) => void, claimed: string | undefined, notice: string]>([
  ['the next one', () => {}, 'two', 'splitting'],
  ['the first that is free', ({ busy, stale }) => void [busy.add('two'), stale.add('three')], 'four', 'splitting'],
  [
    'none after three that are busy',
    ({ busy }) => void ['two', 'three', 'four'].map((id) => busy.add(id)),
    undefined,
    'nextBusy',
  ],
  [
    'the fifth when the second has left the queue',
    (queue) => {
      // The desk still lists "two", but the reading after the decision drops it before tries are
      // counted: "three", "four" and "five" are the three.
      queue.cases = queue.cases.filter(({ id }) => id !== 'two');
      queue.stale.add('three').add('four');
    },
    'five',
    'splitting',
  ],
  [
    'none after three with nothing to decide',
    ({ stale }) => void ['two', 'three', 'four'].map((id) => stale.add(id)),
    undefined,
    'splitting',
  ],
])('goes on after a decision to %s', async (_case, prepare, claimed, notice) => {
  const queue = await connectTo(new Queue('one', 'two', 'three', 'four', 'five'));
  await done(desk.open(queue.caseOf('one')));
  // Comes after "one" is open, so the desk chooses its followers from a listing that knows nothing
  // of these changes.
  prepare(queue);
  await done(desk.resolve(rejected));
  expect(desk.state.claimed?.id).toBe(claimed);
  expect(desk.state.notice).toMatchObject({ key: notice });
  expect(locks.map(({ caseId }) => caseId)).toEqual(claimed ? [claimed] : []);
  expect(desk.state.busy).toBe(false);
});

it('gives back what is claimed when the reviewer leaves, also when the claim is answered later', async () => {
  const queue = await connectTo(new Queue('one', 'two'));
  await done(desk.open(queue.caseOf('one')));
  leave();
  await vi.runAllTimersAsync();
  expect([queue.caseOf('one').status, locks]).toEqual(['OPEN', []]);

  leave = desk.enter();
  const answer = Promise.withResolvers<void>();
  queue.until = answer.promise;
  const opening = desk.open(queue.caseOf('two'));
  // The desk is busy with the claim, so leaving gives nothing back itself; the claim's own action
  // has to do it once the answer is there.
  leave();
  answer.resolve();
  await done(opening);
  expect([queue.caseOf('two').status, desk.state.claimed, locks]).toEqual(['OPEN', null, []]);
});

it('gives a case back later that the engine can not take back at once', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const queue = await connectTo(new Queue('one'));
  await done(desk.open(queue.caseOf('one')));
  queue.isFull = true;
  leave();
  await vi.runAllTimersAsync();
  // The release fails again, and the lock record must outlast that, as the next call needs it to
  // return the case.
  await returnClaims(queue.engine);
  expect(locks).toHaveLength(1);
  queue.isFull = false;
  await returnClaims(queue.engine);
  expect([queue.caseOf('one').status, locks]).toEqual(['OPEN', []]);
});

it('keeps a decision that is under way when the reviewer leaves, and opens no other case', async () => {
  const queue = await connectTo(new Queue('one', 'two'));
  await done(desk.open(queue.caseOf('one')));
  // Drops the claim of "one", so the log compared below shows just what follows the decision.
  queue.log.length = 0;
  const answer = Promise.withResolvers<void>();
  queue.until = answer.promise;
  const deciding = desk.resolve(rejected);
  // The decision is under way, so no release may be sent. When it ends, the desk is away and
  // claims no follower, which leaves a single entry in the log.
  leave();
  await vi.runAllTimersAsync();
  answer.resolve();
  await done(deciding);
  expect(queue.log).toEqual(['resolve one with the lock of one']);
});

it('opens a case that is asked for while automatic runs are set up, but stops none for it', async () => {
  const queue = await connectTo(new Queue('one', 'two'));
  desk.startAutomatic();
  // The run is set up but not started: automatic without busy. The request therefore ends the
  // set-up and opens the case.
  desk.request({ caseId: 'one', token: 'rv1' });
  await vi.runAllTimersAsync();
  expect(desk.state).toMatchObject({ claimed: { id: 'one' }, automatic: false });

  await done(desk.switchTo(null));
  desk.startAutomatic();
  desk.runAutomatic(true);
  desk.request({ caseId: 'two', token: 'rv2' });
  // The run is over but its results are still on screen, so "two" goes on waiting until
  // `endAutomatic`.
  desk.runAutomatic(false);
  await vi.runAllTimersAsync();
  expect(desk.state).toMatchObject({ claimed: null, automatic: true, isCaseWaiting: true });
  desk.endAutomatic();
  await vi.runAllTimersAsync();
  expect(desk.state).toMatchObject({ claimed: { id: 'two' }, automatic: false, isCaseWaiting: false });
  expect(queue.log).toEqual(['claim one', 'release one', 'claim two']);
});

it('leaves a case to whoever has taken it over, and one that is decided already', async () => {
  const queue = await connectTo(new Queue('one', 'two'));
  await done(desk.open(queue.caseOf('one')));
  queue.locks.set('one', 'lock of Otto');
  // The refused case is still in the queue, so the error is passed on and the case stays shown.
  await done(desk.resolve(rejected));
  expect(desk.state).toMatchObject({ claimed: { id: 'one' }, notice: { message: 'it is held under another lock' } });
  // The release names the old lock, so Otto keeps the case, while the desk forgets it along with
  // its lock record.
  await done(desk.switchTo(null));
  expect([queue.caseOf('one').status, desk.state.claimed, locks]).toEqual(['CLAIMED', null, []]);

  await done(desk.open(queue.caseOf('two')));
  queue.losesAnswers = true;
  // Here the case can't be found after the error, so it counts as decided and the notice is
  // `caseGone` instead of the connection failure.
  await done(desk.resolve(rejected));
  expect([desk.state.claimed, desk.state.notice, locks]).toEqual([null, { key: 'caseGone' }, []]);
});

it('frees the other cases when one stays held, and says why', async () => {
  const queue = new Queue('stuck', 'one', 'two');
  for (const { id } of queue.cases) queue.set(id, { status: 'CLAIMED' });
  await connectTo(queue);
  // Each failure is caught by itself, so "stuck" coming first doesn't keep "one" and "two" from
  // being freed. The reading that follows leaves the notice standing.
  await done(desk.abandon(['stuck', 'one', 'two']));
  expect(desk.state.heldCases.map(({ id }) => id)).toEqual(['stuck']);
  expect(desk.state.notice).toEqual({ message: 'the disk is full' });
});

it('takes over a case that an assistant has prepared, and later proposals for it', async () => {
  const queue = await connectTo(new Queue('one', 'two'));
  queue.set('two', { status: 'CLAIMED', claimedBy: assistant });
  desk.request({ caseId: 'two', token: 'rv1' });
  await vi.runAllTimersAsync();
  expect(desk.state).toMatchObject({ claimed: { id: 'two', claimedBy: ida }, preset: { token: 'rv1' } });
  desk.request({ caseId: 'two', token: 'rv2' });
  // Needs no clock: for the case already shown, the request is swapped at once, without another
  // release or claim.
  expect(desk.state.preset?.token).toBe('rv2');
  expect(queue.log).toEqual(['release two', 'claim two']);

  queue.cases.push({ ...queue.caseOf('one'), id: 'new' });
  queue.busy.add('new');
  desk.request({ caseId: 'new', token: 'rv3' });
  // "two" is given back before "new" is tried, so a busy answer leaves nothing claimed and the
  // queue is read again, now with "new" in it.
  await vi.runAllTimersAsync();
  expect([desk.state.claimed, desk.state.notice]).toEqual([null, { key: 'busy' }]);
  expect(desk.state.cases.map(({ id }) => id)).toEqual(['one', 'two', 'new']);

  desk.request({ caseId: 'gone', token: 'rv4' });
  await vi.runAllTimersAsync();
  expect([desk.state.claimed, desk.state.notice]).toEqual([null, { key: 'caseGone' }]);
});
