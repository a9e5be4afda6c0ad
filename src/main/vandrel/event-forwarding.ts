import type { EntityEvent } from '../../shared/ipc-contracts/entity-events.ts';
import { broadcast } from '../broadcast.ts';
import { gathered } from './shared-run.ts';

const FORWARD_COALESCE_MS = 60;

/**
 * Hands events to the pages in bundles and in their order, each after the datasets that it changed have been written:
 * a page that reads them then finds what the event told of.
 */
export class EventForwarding {
  readonly #queue: { event: EntityEvent; isWritten: boolean }[] = [];
  readonly #bundle = gathered(FORWARD_COALESCE_MS, () => this.#sendWritten());

  async add(event: EntityEvent, datasets: Promise<unknown>): Promise<void> {
    const entry = { event, isWritten: false };
    this.#queue.push(entry);
    await datasets;
    entry.isWritten = true;
    this.#bundle.ask();
  }

  #sendWritten(): void {
    const waiting = this.#queue.findIndex(({ isWritten }) => !isWritten);
    this.#send(waiting === -1 ? this.#queue.length : waiting);
  }

  #send(count: number): void {
    const events = this.#queue.splice(0, count).map(({ event }) => event);
    if (events.length > 0) broadcast('entityStream.onEvent', { events });
  }

  /** Sends what is left at once: the connection that it belongs to ends. */
  end(): void {
    this.#send(this.#queue.length);
    this.#bundle.cancel();
  }
}
