import { beforeEach, expect, it, vi } from 'vitest';
import type { EntityStreamPayload } from '../../shared/entity-events.ts';
import type { EntityEvent } from '../../shared/ipc-contracts/entity-events.ts';
import { broadcastTo } from '../broadcast.ts';
import { EventForwarding } from './event-forwarding.ts';

const bundles: string[] = [];

beforeEach(() => {
  vi.useFakeTimers();
  bundles.length = 0;
  broadcastTo(() => [
    {
      send: (_event, payload) =>
        bundles.push((payload as EntityStreamPayload).events!.map(({ timestamp }) => timestamp).join(' ')),
    },
  ]);
  return () => vi.useRealTimers();
});

const event = (timestamp: string): EntityEvent => ({
  type: 'UPDATE',
  timestamp,
  data: { entities: [], obsoleteEntities: [] },
});

it('sends events in bundles and in order, each after its datasets, and what is left at the end', async () => {
  const forwarding = new EventForwarding();
  const slow = Promise.withResolvers<void>();
  for (const name of ['1', '2', '3']) void forwarding.add(event(name), Promise.resolve());
  void forwarding.add(event('slow'), slow.promise);
  // Its datasets are written at once, yet it stands behind `slow`: the first bundle stops at index
  // 3, and both go together 60 ms after `slow` resolves.
  void forwarding.add(event('quick'), Promise.resolve());
  await vi.advanceTimersByTimeAsync(59);
  expect(bundles).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect(bundles).toEqual(['1 2 3']);
  slow.resolve();
  await vi.advanceTimersByTimeAsync(60);
  expect(bundles).toEqual(['1 2 3', 'slow quick']);
  // These datasets are never written, so only `end` can send the event, without waiting for them
  // or for the timer.
  void forwarding.add(event('last'), new Promise(() => {}));
  forwarding.end();
  expect(bundles.at(-1)).toBe('last');
});
