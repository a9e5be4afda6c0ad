import type { Changes } from './changes.ts';
import type { EntityGraph } from './entity-graph.ts';
import type { Linker } from './linking.ts';
import type { ReadAhead } from './read-ahead.ts';
import type { RecordStore } from './record-store.ts';
import type { Settlement } from './settlement.ts';
import { Trickle } from './trickle.ts';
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
  readonly #trickle = new Trickle();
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
    settlement: Settlement;
    waiting: WaitingRecords;
  }) {
    this.#parts = parts;
  }

  /**
   * Ends early when somebody calls, but not before `minRecords` are linked, nor while others wait for that. What fails
   * here fails for good: nobody is there to be told, and the record would be in the way for ever. Gives false for records
   * of an import, and true for a few that come now and then.
   */
  step(minRecords: number): boolean {
    const { changes, settlement, waiting } = this.#parts;
    this.#announceNext();
    const { count, areFew } = changes.run(() => {
      const count = this.#linkSome(minRecords);
      const areFew = this.#trickle.isOnly(count, performance.now());
      if (areFew) settlement.judgeFew();
      return { count, areFew };
    });
    this.#rate.add(count, performance.now());
    const given = waiting.turnsGiven;
    const due = this.#patient.filter(({ turn }) => turn <= given);
    this.#patient = this.#patient.filter(({ turn }) => turn > given);
    for (const { goOn } of due) goOn();
    return areFew;
  }

  /** Gives a record what it waits for. Called within a transaction. */
  link({ member, content }: Turn): void {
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
      linker.link(member);
    } else if (due) {
      records.revise(member.arrival, due);
      linker.revise(member, readAhead.valuesOf(due.content));
    }
  }

  /** Settles when as many records as `waiting.turnsDue` counted have had their turn. */
  async turnOf(turn: number): Promise<void> {
    if (this.#parts.waiting.turnsGiven >= turn) return;
    await new Promise<void>((goOn) => this.#patient.push({ turn, goOn }));
  }

  minutesLeft(): number | null {
    const { waiting } = this.#parts;
    return this.#rate.minutesFor(waiting.count, performance.now());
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
    return count;
  }
}
