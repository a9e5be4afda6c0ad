/*
 * Runs the event log on a real store in a temporary folder, opened anew for each test. Helpers
 * append events within a transaction and, where it is to succeed, commit before they publish. The
 * tests go to the limits of what is kept and check what subscribers and fetching readers then get.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { EntityEvent } from '../engine.ts';
import { EventLog } from './event-log.ts';
import { Store } from './store.ts';

const dir = mkdtempSync(join(tmpdir(), 'events-'));
let store: Store;
let log: EventLog;
beforeEach(async () => {
  store = await Store.open(dir, 'person');
  log = new EventLog(store);
});
afterEach(() => {
  store.close();
  rmSync(dir, { recursive: true });
});

function append(count: number): void {
  store.begin();
  log.append(new Array(count).fill({ type: 'DELETE', data: { entities: [], obsoleteEntities: [] } }));
}

function happen(count: number): void {
  append(count);
  store.commit();
  log.publish();
}

it('refuses a subscriber when it has forgotten some of what he missed', async () => {
  const start = log.lastTimestamp;
  happen(1);
  const first = log.lastTimestamp;
  happen(9_999);

  const told: EntityEvent[] = [];
  log.subscribe((event) => told.push(event), start);
  // Number 10,001 is one too many, but number 1 stays while the subscriber has yet to read it.
  // Once he has caught up, the next event removes 1 and 2, so whoever saw just the first has
  // missed one.
  happen(1); // while he reads the others
  await expect.poll(() => log.isSent).toBe(true);
  happen(1);
  expect(told.map(({ timestamp }) => timestamp)).toEqual([...new Set(told.map(({ timestamp }) => timestamp))].sort());
  expect([told.length, told.at(-1)?.timestamp]).toEqual([10_002, log.lastTimestamp]);
  expect(() => log.subscribe(() => {}, first)).toThrow('not all events');
});

it('passes over no event that was damaged on the disk: who missed it is refused', () => {
  const start = log.lastTimestamp;
  happen(2);
  const second = log.lastTimestamp;
  happen(1);
  // Nine characters cut the JSON off within its first key. A subscriber from the start would need
  // event 2, while one who has seen it can go on with 3.
  store.prepare('UPDATE events SET data = substr(data, 1, 9) WHERE number = 2').run();
  expect(() => log.subscribe(() => {}, start)).toThrow('not all events');
  log.subscribe(() => {}, second)();
  expect(log.offer(10)).toHaveLength(2);
});

it('keeps fewer events when they are long', () => {
  const recordIDs = Array.from({ length: 100_000 }, (_, number) => `record ${number}`);
  const entities = [{ id: 'large', recordIDs, obsoleteRecordIDs: [] }];
  store.begin();
  // One event takes about 1.5 million bytes, so the 50 million that are kept hold 33 of the 40.
  for (let count = 0; count < 40; count++) log.append([{ type: 'UPDATE', data: { entities, obsoleteEntities: [] } }]);
  store.commit();
  log.publish();
  const { count } = store.prepare<{ count: number }>('SELECT count(*) AS count FROM events').get()!;
  expect(count).toBeGreaterThan(20);
  expect(count).toBeLessThan(40);
  expect(new EventLog(store).lastTimestamp).toBe(log.lastTimestamp);
});

it('forgets the events of a change that could not be stored', async () => {
  const start = log.lastTimestamp;
  happen(1);
  append(2);
  store.rollBack();
  // Without this, the log would count up to 3 while the table ends at 1, and the subscriber below
  // would look for events that don't exist.
  log.drop();
  const told: EntityEvent[] = [];
  log.subscribe((event) => told.push(event), start);
  await expect.poll(() => log.isSent).toBe(true);
  happen(1);
  expect(told).toHaveLength(2);
  log.subscribe(() => {}, told[1]!.timestamp);
});

it('offers what was not acknowledged again after a while, also when the clock is set back', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  happen(1);
  const now = Date.now();
  const offeredAt = (minutes: number) => {
    vi.setSystemTime(now + minutes * 60_000);
    return log.offer(10).length;
  };
  // Offered at 0, the event is hidden until minute 3: not offered at 2, but again at 3, then
  // hidden until 6. Seen from -57, that is more than three minutes ahead, so it is offered at
  // once.
  expect([0, 2, 3, -57].map(offeredAt)).toEqual([1, 0, 1, 1]);
  vi.useRealTimers();
});
