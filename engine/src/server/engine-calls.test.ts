import { EventEmitter } from 'node:events';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { MessageChannel } from 'node:worker_threads';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type Engine, EngineError, type EntityEvent } from '../engine.ts';
import { answerCalls, callerOn, type EngineClient, engineClient } from './engine-calls.ts';
import { eventsOf } from './event-stream.ts';

const listeners = new Set<(event: EntityEvent) => void>();
let largeReads = 0;
const engine = {
  placed: Promise.resolve(),
  loaded: Promise.resolve(),
  entity(id: string) {
    if (id === 'busy') throw new EngineError('vandrel.entity_busy: Rita holds it');
    if (id === 'large') return { id, records: new Array(2_000).fill({ id: `r${++largeReads}` }), edges: [] };
    if (id === 'broken') throw new TypeError('Anna Schmidt is not iterable');
    return null;
  },
  subscribe(listener: (event: EntityEvent) => void, after: string | null) {
    if (after) throw new EngineError('after: that was long ago');
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
} as unknown as Engine;

const sent = new Int32Array(1);
let client: EngineClient;
let channel: MessageChannel;
let refuseCalls: () => void;
beforeEach(() => {
  channel = new MessageChannel();
  refuseCalls = answerCalls(engine, channel.port2, sent);
  client = engineClient(channel.port1, { sent });
});
afterEach(() => channel.port1.close());

it('answers each call with its own result, and tells callers what concerns them only', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const answers = await Promise.allSettled(['unknown', 'busy', 'broken'].map((id) => client.call('entity', id, [])));
  expect(answers).toEqual([
    { status: 'fulfilled', value: null },
    { status: 'rejected', reason: new EngineError('vandrel.entity_busy: Rita holds it') },
    { status: 'rejected', reason: new EngineError('internal error') },
  ]);
  expect(log).toHaveBeenCalledOnce();
  expect(String(log.mock.calls[0])).toMatch(/TypeError\n\s+at .*entity/);
  expect(String(log.mock.calls[0])).not.toContain('Anna');
  log.mockRestore();
});

it('counts the calls that a busy thread has not received', async () => {
  const answer = client.call('entity', 'unknown', []);
  await nextTurn();
  expect(sent[0]).toBe(1);
  await answer;
  expect(sent[0]).toBe(0);
});

it('stops the events of a reader who leaves while he waits for the next one', async () => {
  const events = await eventsOf(client, null);
  const first = events.next();
  const event = { type: 'CREATE' } as EntityEvent;
  for (const listener of listeners) listener(event);
  expect(await first).toEqual({ done: false, value: { entityEvents: event } });

  const next = events.next();
  await nextTurn();
  await events.return?.();
  expect(await next).toEqual({ done: true, value: undefined });
  await expect.poll(() => listeners.size).toBe(0);
});

it('reads one large entity at a time, and none for callers who have gone', async () => {
  const connection = new EventEmitter();
  const caller = callerOn(connection);
  const answers = Array.from({ length: 5 }, () => client.read(caller, 'entity', 'large', ['recordIDs']));
  await answers[0];
  connection.emit('close');
  const settled = await Promise.allSettled(answers);
  expect(settled.map(({ status }) => status)).toEqual(['fulfilled', ...new Array(4).fill('rejected')]);
  expect(await client.read(undefined, 'entity', 'unknown', [])).toBeNull();
  expect(largeReads).toBe(1);
});

it('tells a subscriber why he gets no events', async () => {
  await expect(eventsOf(client, '2026-01-01T00:00:00Z')).rejects.toThrow('after: that was long ago');
});

it('refuses what still arrives while the engine closes', async () => {
  refuseCalls();
  await expect(client.subscribe(() => {}, null)).rejects.toThrow('the engine is closing');
  await expect(client.call('entity', 'unknown', [])).rejects.toThrow('the engine is closing');
  expect(listeners.size).toBe(0);
});
