import { EngineError } from '../engine.ts';
import type { PreparedRecord } from '../prepared-record.ts';
import type { Changes } from './changes.ts';
import { isDiskFull, isStoreFailure } from './store.ts';
import type { Stored, Submissions } from './submissions.ts';

type Request = Submission | { run: () => void };

interface Submission {
  records: readonly PreparedRecord[];
  resolve: (stored: Stored) => void;
  reject: (error: unknown) => void;
}

/** The requests that change something, carried out in the order in which they came; each is answered after its commit. */
export class Requests {
  readonly #changes: Changes;
  readonly #submissions: Submissions;
  readonly #makeRoom: () => void;
  readonly #onWaiting: () => void;
  #waiting: Request[] = [];

  /** `makeRoom` is called when the disk is full. */
  constructor(
    changes: Changes,
    submissions: Submissions,
    { makeRoom, onWaiting }: { makeRoom: () => void; onWaiting: () => void },
  ) {
    this.#changes = changes;
    this.#submissions = submissions;
    this.#makeRoom = makeRoom;
    this.#onWaiting = onWaiting;
  }

  get isWaiting(): boolean {
    return this.#waiting.length > 0;
  }

  submit(records: readonly PreparedRecord[]): Promise<Stored> {
    return new Promise((resolve, reject) => this.#add({ records, resolve, reject }));
  }

  /** A transaction of its own, since a refusal in its middle has to take all of it back. */
  change<T>(work: () => T): Promise<T> {
    return this.whenDue(() => {
      try {
        return this.#withRoom(() => this.#changes.run(work));
      } catch (error) {
        throw refusalOf('change', error);
      }
    });
  }

  whenDue<T>(work: () => T): Promise<T> {
    return new Promise((resolve, reject) => {
      this.#add({
        run() {
          try {
            resolve(work());
          } catch (error) {
            reject(error);
          }
        },
      });
    });
  }

  /** Whether there were any. */
  carryOut(): boolean {
    const requests = this.#waiting;
    this.#waiting = [];
    let submissions: Submission[] = [];
    for (const request of requests) {
      if ('records' in request) {
        submissions.push(request);
        continue;
      }
      this.#storeTogether(submissions);
      submissions = [];
      request.run();
    }
    this.#storeTogether(submissions);
    return requests.length > 0;
  }

  /** Without it, nothing could be deleted from a full disk. */
  #withRoom<T>(work: () => T): T {
    try {
      return work();
    } catch (error) {
      if (!isDiskFull(error)) throw error;
      this.#makeRoom();
      return work();
    }
  }

  #add(request: Request): void {
    this.#waiting.push(request);
    this.#onWaiting();
  }

  /** Submissions that arrived together share one transaction: a commit each would halve their rate. */
  #storeTogether(submissions: readonly Submission[]): void {
    if (!submissions.length) return;
    const answers: (() => void)[] = [];
    try {
      this.#changes.run(() => {
        for (const { records, resolve, reject } of submissions) {
          try {
            const stored = this.#submissions.store(records);
            answers.push(() => resolve(stored));
          } catch (error) {
            if (!(error instanceof EngineError)) throw error;
            answers.push(() => reject(error));
          }
        }
      });
    } catch (error) {
      const refusal = refusalOf('records', error);
      for (const { reject } of submissions) reject(refusal);
      return;
    }
    for (const answer of answers) answer();
  }
}

/** What the file says of itself helps the caller too: a full disk, for example. */
export function refusalOf(what: 'change' | 'records', error: unknown): unknown {
  return isStoreFailure(error)
    ? new EngineError(`the ${what} can't be stored: ${error.message}`, { cause: error })
    : error;
}
