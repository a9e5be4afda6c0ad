/*
 * Provides review tests with a local engine whose pairs it joins but has doubts about, together
 * with the `window` bridge that the review code calls. `start` waits for the engine and hands its
 * address to the constructor. After that, `stubBridge` has to run before reviews that use the
 * bridge, `addPair` and `submit` fill the engine, and `end` shuts it down. Records go in through
 * connections of their own, apart from the review engine whose requests are counted.
 */
import { vi } from 'vitest';
import { VandrelRuntime } from '../../src/main/vandrel/runtime.ts';
import { openBulkEngine } from '../../src/renderer/connection/bulk-engine.ts';
import { localEngineAt } from '../../src/renderer/connection/local-engine.ts';
import { submitRecord, waitForAssemblyReady } from '../../src/renderer/connection/vandrel-graphql.ts';
import { createLocalReviewEngine, type ReviewEngine } from '../../src/renderer/review/engine.ts';
import type { LocalEngine } from '../../src/shared/entity-engine.ts';
import type { ReviewLockRecord } from '../../src/shared/ipc-contracts/preferences.ts';
import { getUseCaseConfig } from '../../src/shared/use-cases.ts';
import { toRecordInput } from '../../src/shared/vandrel-adapters.ts';

/** A real engine for people with doubtful links to review, and what the main process keeps of claimed cases. */
export class DoubtfulQueue {
  readonly engine: ReviewEngine;
  readonly url: string;
  requests = 0;
  locks: ReviewLockRecord[] = [];
  /**
   * Keeps at most one lock per case: a new one replaces the old and moves to the end. Being a
   * mock, it also lets tests look at the calls.
   */
  readonly addLock = vi.fn(async (_key: string, lock: ReviewLockRecord) => {
    this.locks = [...this.locks.filter(({ caseId }) => caseId !== lock.caseId), lock];
    return this.locks;
  });
  readonly #runtime: VandrelRuntime;
  /**
   * Never reset, so each pair gets a name and number of its own, even when tests share the queue.
   */
  #households = 0;

  private constructor(runtime: VandrelRuntime, url: string, profileId: string) {
    this.#runtime = runtime;
    this.url = url;
    const engine = localEngineAt(url);
    // Stands between the review engine and the real one to count requests. Those made by `submit`
    // don't pass through here.
    const counted: LocalEngine = {
      ask: (...request) => {
        this.requests++;
        return engine.ask(...request);
      },
    };
    this.engine = createLocalReviewEngine(counted, profileId, 'person', getUseCaseConfig('person'));
  }

  /** "defer" holds the doubtful joins back. */
  static async start(profileId: string, options: { joinStrategy?: 'defer' } = {}): Promise<DoubtfulQueue> {
    const runtime = new VandrelRuntime();
    const state = await runtime.activate({ id: profileId, name: profileId, useCaseId: 'person', ...options });
    if (state.status !== 'ready') throw new Error(JSON.stringify(state));
    return new DoubtfulQueue(runtime, state.endpointUrl, profileId);
  }

  end = () => this.#runtime.shutdown();

  /** What reviews ask of the main process. */
  stubBridge(): void {
    // Starts without locks, but leaves the request count and the recorded calls of `addLock` as
    // they are.
    this.locks = [];
    const review = {
      listLocks: async () => this.locks,
      addLock: this.addLock,
      removeLock: async (_key: string, caseId: string) => {
        this.locks = this.locks.filter((lock) => lock.caseId !== caseId);
        return this.locks;
      },
    };
    const useCaseRules = { get: async () => [{ id: 'PHONE', description: 'Same phone number' }] };
    // Stays in place until the globals are unstubbed, which is up to the test.
    vi.stubGlobal('window', { vandrel: { review, useCaseRules, analytics: { track: async () => {} } } });
  }

  /** Two records that share a name and a phone number but no e-mail address: the engine joins them and asks. */
  async addPair(): Promise<[string, string]> {
    const number = ++this.#households;
    const ids: [string, string] = [`a${number}`, `b${number}`];
    for (const id of ids) await this.submit({ id, ...this.personOf(ids), email: `${id}@example.org` });
    return ids;
  }

  /** What the records of a pair share. */
  personOf([id]: readonly [string, string]) {
    // Works from the number in the id alone: "a3" and "b3" both give 3, hence the name "Bergc" (96
    // + 3 is the code of "c") and the phone number "+49 30 1234530". Numbers 1 to 26 give the
    // letters a to z.
    const number = Number(id.slice(1));
    const lastName = `Berg${String.fromCharCode(96 + number)}`;
    return { firstName: 'Anna', lastName, phone: `+49 30 12345${number}0` };
  }

  async submit(record: { id: string; [field: string]: string }): Promise<void> {
    const bulk = openBulkEngine(this.url);
    await submitRecord(bulk, 'person', toRecordInput(record, 'person'));
    // Returns only after the engine has dealt with the record, so the next call finds its links
    // and cases.
    await waitForAssemblyReady(bulk);
    bulk.close();
  }
}
