import type { EntityEvent } from '../engine.ts';
import type { EngineClient } from './engine-calls.ts';

type Events = AsyncIterableIterator<{ entityEvents: EntityEvent }>;

/**
 * The engine's events as a subscription reads them. Not an async generator: that one ends only
 * when the next event comes, and a reader who left would be served until then.
 */
export async function eventsOf(engine: Pick<EngineClient, 'subscribe'>, after: string | null): Promise<Events> {
  type Step = IteratorResult<{ entityEvents: EntityEvent }, undefined>;
  let waiting: EntityEvent[] = [];
  let nextWaiting = 0;
  let reader: ((step: Step) => void) | null = null;
  let isOver = false;

  const unsubscribe = await engine.subscribe((event) => {
    if (reader) reader({ done: false, value: { entityEvents: event } });
    else waiting.push(event);
    reader = null;
  }, after);

  const events: Events = {
    next() {
      const event = waiting[nextWaiting++];
      if (event) return Promise.resolve({ done: false, value: { entityEvents: event } });
      waiting = [];
      nextWaiting = 0;
      if (isOver) return Promise.resolve({ done: true, value: undefined });
      return new Promise((resolve) => {
        reader = resolve;
      });
    },
    return() {
      unsubscribe();
      isOver = true;
      waiting = [];
      reader?.({ done: true, value: undefined });
      return Promise.resolve({ done: true, value: undefined });
    },
    [Symbol.asyncIterator]: () => events,
  };
  return events;
}
