import type { Changes } from './changes.ts';
import type { EntityGraph, Member } from './entity-graph.ts';
import type { Linker } from './linking.ts';
import type { ReadAhead } from './read-ahead.ts';
import type { RecordStore } from './record-store.ts';
import type { Turn, WaitingRecords } from './waiting-records.ts';
import { WorkRate } from './work-rate.ts';

const STEP_RECORDS = 200;
const STEP_MS = 25;
/** Of the records that wait, those behind the next few are read ahead; one message costs as much as reading several. */
const READ_AHEAD = { from: 32, to: 2000, together: 16 };

/** Links the waiting records step by step, each step a transaction of its own. */
export class BackgroundLinking {
  readonly #parts;
  readonly #rate = new WorkRate();
  /** The turn up to which the values of new records are read ahead. */
  #announcedTo = 0;
  /** Those who wait until the records up to theirs have had their turn. */
  #patient: { turn: number; goOn: () => void }[] = [];

  constructor(parts: {
    changes: Changes;
    graph: EntityGraph;
    isCalled: () => boolean;
    linker: Linker;
    readAhead: ReadAhead;
    records: RecordStore;
    waiting: WaitingRecords;
  }) {
    this.#parts = parts;
  }

  /**
   * Ends early when somebody calls, but not before `minRecords` are linked, nor while others wait for that. What fails
   * here fails for good: nobody is there to be told, and the record would be in the way for ever.
   */
  step(minRecords: number): void {
    const { changes, waiting } = this.#parts;
    if (!waiting.count) return;
    this.#announceNext();
    this.#rate.add(
      changes.run(() => this.#linkSome(minRecords)),
      performance.now(),
    );
    const given = waiting.turnsGiven;
    const due = this.#patient.filter(({ turn }) => turn <= given);
    if (!due.length) return;
    this.#patient = this.#patient.filter(({ turn }) => turn > given);
    for (const { goOn } of due) goOn();
  }

  /** Gives a record what it waits for. Called within a transaction. */
  link({ member, content, isSecond = false }: Turn): void {
    const { graph, waiting, linker, readAhead, records } = this.#parts;
    if (graph.record(member.id) !== member) return; // it went while it waited
    if (!member.entity) {
      // Read only now: whoever submitted it doesn't wait for that.
      if (content !== null) linker.arrive(member, readAhead.valuesOf(content));
      return;
    }
    if (member.entity.lockedBy !== null) return; // its time comes when the lock ends
    const due = waiting.take(member);
    if (due?.content === null) {
      if (isSecond) linker.giveSecondTurn(member);
      else linker.link(member, { isFirstTurn: true });
    } else if (due) {
      records.revise(member.arrival, due);
      linker.revise(member, readAhead.valuesOf(due.content));
    }
  }

  /** Gives records that came with a request their second turn at once: the answer shows where they belong. */
  finish(members: readonly Member[]): void {
    for (const member of members) this.link({ member, content: null, isSecond: true });
  }

  /** Settles when as many records as `waiting.turnsDue` counted have had their turn. */
  async turnOf(turn: number): Promise<void> {
    if (this.#parts.waiting.turnsGiven >= turn) return;
    await new Promise<void>((goOn) => this.#patient.push({ turn, goOn }));
  }

  minutesLeft(): number | null {
    const { waiting } = this.#parts;
    return this.#rate.minutesFor(waiting.count + waiting.laterCount, performance.now());
  }

  /** No step will follow soon: nobody has to wait for one. */
  stop(): void {
    for (const { goOn } of this.#patient.splice(0)) goOn();
  }

  #announceNext(): void {
    const { readAhead, waiting } = this.#parts;
    const from = Math.max(this.#announcedTo, waiting.turnsGiven + READ_AHEAD.from);
    const to = Math.min(waiting.turnsDue, waiting.turnsGiven + READ_AHEAD.to);
    if (to - from < READ_AHEAD.together) return;
    readAhead.announce(waiting.contentsOf(from, to));
    this.#announcedTo = to;
  }

  #linkSome(minRecords: number): number {
    const { isCalled } = this.#parts;
    const end = performance.now() + STEP_MS;
    let count = 0;
    while (count < STEP_RECORDS) {
      const next = this.#parts.waiting.next();
      if (!next) break;
      this.link(next);
      count++;
      if (performance.now() >= end || (count >= minRecords && !this.#patient.length && isCalled())) break;
    }
    if (this.#parts.waiting.count === 0 && this.#parts.waiting.laterCount === 0)
      for (const member of this.#parts.linker.takeUndecided()) this.#parts.waiting.linkLater(member, 0);
    return count;
  }
}
