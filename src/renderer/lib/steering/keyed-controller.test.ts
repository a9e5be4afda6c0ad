import { expect, it } from 'vitest';
import { makeKeyedController } from './keyed-controller.ts';

const afterTimers = () => new Promise((resolve) => setTimeout(resolve, 1));

it('hands a request to all views of the key, or keeps the last one for the next view', async () => {
  const controller = makeKeyedController<string | null>();
  const seen: unknown[] = [];
  const stop = controller.subscribe('records', (payload) => seen.push(payload));
  controller.subscribe('records', (payload) => seen.push(payload));
  controller.request('records', 'now');
  expect(seen).toEqual(['now', 'now']);
  expect(controller.consumePending('records')).toBeUndefined();
  stop();

  controller.request('other', 'first');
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
  await afterTimers();
  expect(controller.consumePending('key')).toEqual({ value: 'newer' });
});

it('leaves the report of a newer view in place', () => {
  const controller = makeKeyedController<string, string[]>();
  const [old, newer] = [['a'], ['a']];
  controller.setActive('key', old);
  controller.setActive('key', newer);
  controller.clearActive('key', old);
  expect(controller.getActive('key')).toBe(newer);
  controller.clearActive('key');
  expect(controller.getActive('key')).toBeNull();
});
