// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { type LayoutStore, storedKeys, useStoredLayout } from './stored-layout.ts';

afterEach(cleanup);

/** Answers when the test says so, and notes what is written. */
function shelf() {
  // One open promise for each storage key lets a test answer the reads in whatever order it likes.
  const reads = new Map<string, PromiseWithResolvers<Record<string, unknown>>>();
  const written: unknown[][] = [];
  const store: LayoutStore<readonly string[]> = {
    empty: [],
    seen: new Map(),
    parse: storedKeys,
    read: (key) => {
      const answer = Promise.withResolvers<Record<string, unknown>>();
      reads.set(key, answer);
      return answer.promise;
    },
    // Each write is noted and then fails, so the tests also show that the hook swallows the error
    // and keeps the changed value.
    write: async (...value) => {
      written.push(value);
      throw new Error('no disk');
    },
  };
  const render = (firstKey: string | null) => {
    const hook = renderHook(({ key }) => useStoredLayout(store, 'profiles', key), { initialProps: { key: firstKey } });
    return {
      layout: () => hook.result.current,
      connect: (key: string | null) => hook.rerender({ key }),
      add: (key: string) => act(() => hook.result.current.change((keys) => [...keys, key])),
    };
  };
  // The asynchronous act lets the hook handle the answer and render before the test goes on.
  const answer = (key: string, keys: unknown) => act(async () => reads.get(key)!.resolve({ profiles: keys }));
  const fail = (key: string) => act(async () => reads.get(key)!.reject(new Error('gone')));
  return { render, answer, fail, written };
}

it('puts what is changed early on top of what is stored, and writes nothing before', async () => {
  const { render, answer, written } = shelf();
  const { layout, add } = render('north');
  add('early');
  expect([layout().value, layout().isRead, written]).toEqual([['early'], false, []]);
  // The keys are read as strings, so 7 becomes '7'. The early change is then applied to the stored
  // list, and as this makes a new list, it is written at once.
  await answer('north', ['stored', 7]);
  expect([layout().value, layout().isRead]).toEqual([['stored', '7', 'early'], true]);
  add('late');
  expect(written).toEqual([
    ['north', 'profiles', ['stored', '7', 'early']],
    ['north', 'profiles', ['stored', '7', 'early', 'late']],
  ]);
});

it('follows the connection, whose late answers count for nothing once it has changed', async () => {
  const { render, answer, written } = shelf();
  const { layout, connect, add } = render(null);
  // Without a storage key the layout counts as read from the start, and saving does nothing.
  add('for now');
  expect([layout().value, layout().isRead]).toEqual([['for now'], true]);
  connect('north');
  connect('south');
  // The answer for north comes last, but the effect for north was cleaned up when the key changed,
  // so its value is dropped.
  await answer('south', ['s']);
  await answer('north', ['n']);
  expect(layout().value).toEqual(['s']);
  // What was added without a key was not remembered, so the layout starts empty again.
  connect(null);
  expect(layout().value).toEqual([]);
  expect(written).toEqual([]);
});

it('keeps changes after a read that failed, or found something else than keys', async () => {
  const { render, answer, fail, written } = shelf();
  const { add, connect } = render('north');
  await fail('north');
  add('a');
  connect('south');
  // An object is no list and is read as no keys, so the next change starts from an empty list.
  await answer('south', { not: 'a list' });
  add('b');
  expect(written).toEqual([
    ['north', 'profiles', ['a']],
    ['south', 'profiles', ['b']],
  ]);
});
