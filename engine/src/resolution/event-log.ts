import { randomUUID } from 'node:crypto';
import { EngineError, type EntityEvent, type LoggedEvent } from '../engine.ts';
import type { Store } from './store.ts';

const KEPT_EVENTS = 10_000;
/** Each change of an entity names all of its records: thousands of events of a large one would outgrow the records. */
const KEPT_BYTES = 50_000_000;
const HIDDEN_MS = 3 * 60_000;
const REPLAY_PAGE = 200;

type Listener = (event: EntityEvent) => void;
type EventRow = { number: number; type: EntityEvent['type']; timestamp: number; data: string };

/** What the log holds: the numbers of its oldest and its newest event, when that was, and the size of all. */
interface Extent {
  first: number;
  last: number;
  timestamp: number;
  bytes: number;
}

/** The events in their order: for the subscription as they happen, and for readers who fetch and acknowledge them. */
export class EventLog {
  readonly #statements;
  readonly #listeners = new Set<Listener>();
  /** Those who still read what was logged before they came, and the number of the event that each reads next. */
  readonly #behind = new Map<Listener, number>();
  #unsent: EntityEvent[] = [];
  #extent: Extent;
  /** Without the transaction under way. */
  #storedExtent: Extent;

  constructor(store: Store) {
    this.#statements = {
      insert: store.prepare('INSERT INTO events (number, type, timestamp, data) VALUES (?, ?, ?, ?)'),
      delete: store.prepare<{ bytes: number }>(
        'DELETE FROM events WHERE number = ? RETURNING octet_length(data) AS bytes',
      ),
      page: store.prepare<EventRow>(
        'SELECT number, type, timestamp, data FROM events WHERE number >= ? ORDER BY number LIMIT ?',
      ),
      // Damaged on the disk.
      unreadable: store.prepare('SELECT 1 FROM events WHERE number >= ? AND NOT json_valid(data) LIMIT 1'),
      firstAfter: store.prepare<EventRow>('SELECT * FROM events WHERE timestamp > ? ORDER BY number LIMIT 1'),
      offered: store.prepare<EventRow>(`SELECT number, type, timestamp, data FROM events
        WHERE number > ? AND acknowledged = 0 AND hidden_until NOT BETWEEN ? AND ? AND json_valid(data)
        ORDER BY number LIMIT ?`),
      hide: store.prepare('UPDATE events SET ack_token = ?, hidden_until = ? WHERE number = ?'),
      acknowledge: store.prepare('UPDATE events SET acknowledged = 1, ack_token = NULL WHERE ack_token = ?'),
    };
    this.#extent = store
      .prepare<Extent>(`SELECT ifnull(min(number), 1) AS first, ifnull(max(number), 0) AS last,
        ifnull(max(timestamp), 0) AS timestamp, ifnull(sum(octet_length(data)), 0) AS bytes FROM events`)
      .get()!;
    this.#storedExtent = this.#extent;
  }

  /** Where somebody who has just looked at the entities has to subscribe from. */
  get lastTimestamp(): string {
    return new Date(this.#extent.timestamp).toISOString();
  }

  /** Part of the transaction that made the change; `publish` follows its commit. */
  append(events: readonly Pick<EntityEvent, 'type' | 'data'>[]): void {
    for (const { type, data } of events) {
      // Readers compare no finer than a millisecond, and drop the second of two equal events.
      const timestamp = Math.max(Date.now(), this.#extent.timestamp + 1);
      const text = JSON.stringify(data);
      const { first, last, bytes } = this.#extent;
      this.#extent = { first, last: last + 1, timestamp, bytes: bytes + Buffer.byteLength(text) };
      this.#statements.insert.run(last + 1, type, timestamp, text);
      this.#unsent.push({ type, timestamp: new Date(timestamp).toISOString(), data });
    }
    if (events.length) this.#prune();
  }

  publish(): void {
    const events = this.#unsent;
    this.#unsent = [];
    this.#storedExtent = this.#extent;
    for (const event of events) for (const listener of this.#listeners) listener(event);
  }

  /** The transaction that made them failed: whoever reads the log would wait for them in vain. */
  drop(): void {
    this.#unsent = [];
    this.#extent = this.#storedExtent;
  }

  /** Whether subscribers have received all there is. */
  get isSent(): boolean {
    return this.#behind.size === 0;
  }

  /** All events later than `after`, or null for those from now on. */
  subscribe(onEvent: Listener, after: string | null): () => void {
    const listener: Listener = (event) => onEvent(event); // one of its own, should somebody subscribe twice
    const next = after === null ? this.#extent.last + 1 : this.#numberAfter(after);
    if (next > this.#extent.last) {
      this.#listeners.add(listener);
    } else {
      this.#behind.set(listener, next);
      this.#catchUp(listener);
    }
    return () => {
      this.#listeners.delete(listener);
      this.#behind.delete(listener);
    };
  }

  /** Nobody is told anything any more. */
  close(): void {
    this.#listeners.clear();
    this.#behind.clear();
  }

  /** The oldest events that nobody has acknowledged or is about to; to be called within a transaction. */
  offer(limit: number): LoggedEvent[] {
    const now = Date.now();
    // One that is hidden for longer was so before the clock was set back.
    const rows = this.#statements.offered.all(this.#extent.last - KEPT_EVENTS, now + 1, now + HIDDEN_MS, limit);
    return rows.map((row) => {
      const ackToken = randomUUID();
      this.#statements.hide.run(ackToken, now + HIDDEN_MS, row.number);
      return { ackToken, ...eventOf(row) };
    });
  }

  acknowledge(tokens: readonly string[]): { acknowledged: number; invalidAckTokens: string[] } {
    const invalidAckTokens = tokens.filter((token) => !this.#statements.acknowledge.run(token).changes);
    return { acknowledged: tokens.length - invalidAckTokens.length, invalidAckTokens };
  }

  #prune(): void {
    let { first, last, bytes } = this.#extent;
    // The newest one tells the next run the time, and others are still to be read by a subscriber.
    const firstNeeded = Math.min(last, ...this.#behind.values());
    while (first < firstNeeded && (last - first >= KEPT_EVENTS || bytes > KEPT_BYTES)) {
      bytes -= this.#statements.delete.get(first++)?.bytes ?? 0;
    }
    this.#extent = { ...this.#extent, first, bytes };
  }

  /** A subscriber who missed one event would be wrong for good, so he is told when the log doesn't reach back to him. */
  #numberAfter(after: string): number {
    const time = Date.parse(after);
    if (!(time <= this.#extent.timestamp)) throw new EngineError(`after: no event of "${after}" is known here`);
    const first = this.#statements.firstAfter.get(time);
    if (!first) return this.#extent.last + 1;
    const [oldest] = this.#statements.page.all(0, 1);
    const isCutOff = first.number === oldest!.number && first.number > 1;
    if (isCutOff || this.#statements.unreadable.get(first.number)) {
      throw new EngineError(`after: not all events since "${after}" are kept any more`);
    }
    return first.number;
  }

  /** Sends the log page by page, with requests served in between; what happens meanwhile is found in the log as well. */
  #catchUp(listener: Listener): void {
    setImmediate(() => {
      const from = this.#behind.get(listener);
      if (from === undefined) return;
      const rows = this.#statements.page.all(from, REPLAY_PAGE);
      for (const row of rows) listener(eventOf(row));
      if (!this.#behind.has(listener)) return;
      const next = rows.at(-1)!.number + 1;
      if (next <= this.#extent.last) {
        this.#behind.set(listener, next);
        this.#catchUp(listener);
      } else {
        this.#behind.delete(listener);
        this.#listeners.add(listener);
      }
    });
  }
}

function eventOf({ type, timestamp, data }: EventRow): EntityEvent {
  return { type, timestamp: new Date(timestamp).toISOString(), data: JSON.parse(data) };
}
