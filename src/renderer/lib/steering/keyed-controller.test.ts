/*
 * Checks who receives a request, how long one waits for a view, and whose report stands under a
 * key. A request that is taken leaves the controller only in a later timer, so the tests that ask
 * what remains let real timers run first.
 */
import { expect, it } from 'vitest';
import { makeKeyedController } from './keyed-controller.ts';

/**
 * The controller sets its timer earlier and without a delay, so it has run once this resolves.
 */
const afterTimers = () => new Promise((resolve) => setTimeout(resolve, 1));

it('hands a request to all views of the key, or keeps the last one for the next view', async () => {
  const controller = makeKeyedController<string | null>();
  const seen: unknown[] = [];
  const stop = controller.subscribe('records', (payload) => seen.push(payload));
  controller.subscribe('records', (payload) => seen.push(payload));
  controller.request('records', 'now');
  expect(seen).toEqual(['now', 'now']);
  expect(controller.consumePending('records')).toBeUndefined();
  // Two views are subscribed, yet neither is called: the request is kept for the view to come.
  controller.request('records', 'later', { forNext: true });
  expect(seen).toEqual(['now', 'now']);
  expect(controller.consumePending('records')).toEqual({ value: 'later' });
  stop();

  controller.request('other', 'first');
  // Without a merge the later request replaces the waiting one. Its null comes back wrapped, which
  // tells it from undefined, the answer when nothing waits.
  controller.request('other', null);
  expect(controller.consumePending('other')).toEqual({ value: null });
  expect(controller.consumePending('other')).toEqual({ value: null });
  await afterTimers();
  expect(controller.consumePending('other')).toBeUndefined();
});

it('keeps a request that came after the one just taken', async () => {
  const controller = makeKeyedController<string>();
  controller.request('key', 'taken');
  controller.consumePending('key');
  controller.request('key', 'newer');
  // The timer of the first take deletes only the very request it handed out, and "newer" is stored
  // as another object.
  await afterTimers();
  expect(controller.consumePending('key')).toEqual({ value: 'newer' });
});

it('keeps what was delivered too, and merges what waits, where it is asked to', () => {
  const modes = makeKeyedController<string>({ keepsDelivered: true });
  const seen: string[] = [];
  modes.subscribe('key', (mode) => seen.push(mode));
  modes.request('key', 'chord');
  expect([seen, modes.consumePending('key')]).toEqual([['chord'], { value: 'chord' }]);

  const attributes = makeKeyedController<object>({ merge: (waiting, next) => ({ ...waiting, ...next }) });
  attributes.request('key', { groupBy: 'city' });
  attributes.request('key', { colorBy: 'source' });
  expect(attributes.consumePending('key')).toEqual({ value: { groupBy: 'city', colorBy: 'source' } });
});

it('leaves the report of a newer view in place', () => {
  const controller = makeKeyedController<string, string[]>();
  // Equal contents in two arrays: a report is recognized by identity, not by what it holds.
  const [old, newer] = [['a'], ['a']];
  controller.setActive('key', old);
  controller.setActive('key', newer);
  controller.clearActive('key', old);
  expect(controller.getActive('key')).toBe(newer);
  controller.clearActive('key');
  expect(controller.getActive('key')).toBeNull();
});
