import { randomUUID } from 'node:crypto';
import type { EntityEvent, LoggedEvent } from '../engine.ts';
import type { Store } from './store.ts';

const KEPT_EVENTS = 10_000;
/** For a store that nobody ever subscribes to: the first subscriber gets no more than these. */
const KEPT_FOR_SUBSCRIBER = 100_000;
const REPLAYED_MS = 10_000;
const HIDDEN_MS = 3 * 60_000;
const REPLAY_PAGE = 200;

type Listener = (event: EntityEvent) => void;
type EventRow = { number: number; type: EntityEvent['type']; timestamp: number; data: string };

/** The events in their order: for the subscription as they happen, and for readers who fetch and acknowledge them. */
export class EventLog {
  readonly #statements;
  readonly #listeners = new Set<Listener>();
  #unsent: EntityEvent[] = [];
  #lastNumber: number;
  #lastTimestamp: number;
  /** Where the first subscription begins; null once somebody has received what was logged before. */
  #replayFrom: number | null;
  #replayTo: Listener | null = null;

  constructor(store: Store) {
    this.#statements = {
      insert: store.prepare('INSERT INTO events (number, type, timestamp, data) VALUES (?, ?, ?, ?)'),
      prune: store.prepare('DELETE FROM events WHERE number <= ?'),
      page: store.prepare('SELECT number, type, timestamp, data FROM events WHERE number >= ? ORDER BY number LIMIT ?'),
      offered: store.prepare(`SELECT number, type, timestamp, data FROM events
        WHERE number > ? AND acknowledged = 0 AND hidden_until <= ? ORDER BY number LIMIT ?`),
      hide: store.prepare('UPDATE events SET ack_token = ?, hidden_until = ? WHERE number = ?'),
      acknowledge: store.prepare('UPDATE events SET acknowledged = 1, ack_token = NULL WHERE ack_token = ?'),
    };
    const last = store.prepare('SELECT number, timestamp FROM events ORDER BY number DESC LIMIT 1').get();
    this.#lastNumber = (last?.number as number | undefined) ?? 0;
    this.#lastTimestamp = (last?.timestamp as number | undefined) ?? 0;
    const first = store
      .prepare('SELECT number FROM events WHERE timestamp >= ? ORDER BY number LIMIT 1')
      .get(this.#lastTimestamp - REPLAYED_MS);
    this.#replayFrom = (first?.number as number | undefined) ?? 1;
  }

  /** Part of the transaction that made the change; `publish` follows its commit. */
  append(events: readonly Pick<EntityEvent, 'type' | 'data'>[]): void {
    for (const { type, data } of events) {
      // Readers compare no finer than a millisecond, and drop the second of two equal events.
      this.#lastTimestamp = Math.max(Date.now(), this.#lastTimestamp + 1);
      this.#lastNumber++;
      this.#statements.insert.run(this.#lastNumber, type, this.#lastTimestamp, JSON.stringify(data));
      this.#unsent.push({ type, timestamp: new Date(this.#lastTimestamp).toISOString(), data });
    }
    if (events.length) {
      const kept = this.#replayFrom === null ? KEPT_EVENTS : KEPT_FOR_SUBSCRIBER;
      this.#statements.prune.run(this.#lastNumber - kept);
    }
  }

  publish(): void {
    const events = this.#unsent;
    this.#unsent = [];
    for (const event of events) for (const listener of this.#listeners) listener(event);
  }

  /** The transaction that made them failed. */
  drop(): void {
    this.#unsent = [];
  }

  /** Whether subscribers have received all there is. */
  get isSent(): boolean {
    return this.#replayTo === null;
  }

  subscribe(onEvent: Listener): () => void {
    const listener: Listener = (event) => onEvent(event); // one of its own, should somebody subscribe twice
    if (this.#replayFrom === null || this.#replayTo) {
      this.#listeners.add(listener);
    } else {
      this.#replayTo = listener;
      this.#replayLater(listener, this.#replayFrom);
    }
    return () => {
      this.#listeners.delete(listener);
      if (this.#replayTo === listener) this.#replayTo = null;
    };
  }

  /** Nobody is told anything any more. */
  close(): void {
    this.#listeners.clear();
    this.#replayTo = null;
  }

  /** The oldest events that nobody has acknowledged or is about to; to be called within a transaction. */
  offer(limit: number): LoggedEvent[] {
    const now = Date.now();
    const rows = this.#statements.offered.all(this.#lastNumber - KEPT_EVENTS, now, limit) as unknown as EventRow[];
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

  /** Sends the log page by page, with requests served in between; what happens meanwhile is found in the log as well. */
  #replayLater(listener: Listener, from: number): void {
    setImmediate(() => {
      if (this.#replayTo !== listener) return;
      const rows = this.#statements.page.all(from, REPLAY_PAGE) as unknown as EventRow[];
      for (const row of rows) listener(eventOf(row));
      if (this.#replayTo !== listener) return;
      const next = (rows.at(-1)?.number ?? this.#lastNumber) + 1;
      if (next <= this.#lastNumber) return this.#replayLater(listener, next);
      this.#replayFrom = null;
      this.#replayTo = null;
      this.#listeners.add(listener);
    });
  }
}

function eventOf({ type, timestamp, data }: EventRow): EntityEvent {
  return { type, timestamp: new Date(timestamp).toISOString(), data: JSON.parse(data) };
}
