import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import type { EntityEvent } from '../engine.ts';
import { EventLog } from './event-log.ts';
import { Store } from './store.ts';

it('refuses a subscriber when it has forgotten some of what he missed', async ({ onTestFinished }) => {
  const dir = mkdtempSync(join(tmpdir(), 'events-'));
  const store = await Store.open(dir, 'person');
  onTestFinished(() => {
    store.close();
    rmSync(dir, { recursive: true });
  });
  const log = new EventLog(store);
  const start = log.lastTimestamp;
  const happen = (count: number) => {
    store.begin();
    log.append(new Array(count).fill({ type: 'DELETE', data: { entities: [], obsoleteEntities: [] } }));
    store.commit();
    log.publish();
  };
  happen(1);
  const first = log.lastTimestamp;
  happen(9_999);

  const told: EntityEvent[] = [];
  log.subscribe((event) => told.push(event), start);
  happen(1); // while he reads the others
  await expect.poll(() => log.isSent, { timeout: 15_000 }).toBe(true);
  happen(1);
  expect(told.map(({ timestamp }) => timestamp)).toEqual([...new Set(told.map(({ timestamp }) => timestamp))].sort());
  expect([told.length, told.at(-1)?.timestamp]).toEqual([10_002, log.lastTimestamp]);
  expect(() => log.subscribe(() => {}, first)).toThrow('not all events');
});
