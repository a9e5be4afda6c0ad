/*
 * Runs calls, messages and events between a page and the main process, using the page's global
 * `transport` on one side and the shell's handlers and window on the other. All tests share one
 * shell, opened before the first and closed after the last. Calls are answered from a table keyed
 * by channel name, and messages from the page are gathered in one array. Several payloads run to
 * megabytes, so order and errors are tested on long transfers as well as short ones.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { openTestShell, type TestShell } from './test-shell.ts';

/**
 * Counts characters in strings: 'é' has length 1 but takes two bytes in UTF-8, so 100 * MEGABYTE
 * of them make 200 MB.
 */
const MEGABYTE = 1_000_000;
const record = { name: 'Müller' };

const answers: Record<string, (...args: never[]) => unknown> = {
  fail: () => {
    throw new TypeError('It failed “so”.');
  },
  'fail at length': () => {
    throw new Error('é'.repeat(MEGABYTE));
  },
  nothing: () => undefined,
  'count arguments': (...args) => args.map((arg) => arg === undefined),
  // Every row refers to the same `record` object, which is what the test on shared objects counts.
  rows: () => Array.from({ length: 50_000 }, (_, i) => ({ i, record })),
  'not sendable': () => Array.from({ length: 400_000 }, (_, i) => (i === 399_999 ? () => {} : { i })),
  'much text': () => [{ text: 'é'.repeat(100 * MEGABYTE) }],
  size: (text: string) => text.length,
  // `map` on a Uint8Array gives a Uint8Array again, so the answer is bytes too; 254 becomes 255,
  // the highest value that doesn't wrap to 0.
  bytes: (bytes: Uint8Array) => bytes.map((byte) => byte + 1),
};

let test: TestShell;
const received: unknown[] = [];

beforeAll(async () => {
  test = await openTestShell({
    // A channel without an entry, such as 'echo', gets its own arguments back. 'nothing' needs the
    // exception because its undefined would otherwise look like a missing entry.
    handle: async (channel, args) =>
      answers[channel]?.(...(args as never[])) ?? (channel === 'nothing' ? undefined : args),
    receive: (channel, payload) => received.push([channel, payload]),
  });
});
afterAll(() => test.close());

describe('a call', () => {
  it('is answered, or rejected with the message alone', async () => {
    const outcome = await test.page.evaluate(async () => ({
      echo: await transport.call('echo', ['ä\u2028</script>', { a: [1, null] }]),
      nothing: String(await transport.call('nothing', [])),
      failure: await transport.call('fail', []).catch((error) => `${error.name}: ${error.message}`),
      // It comes in slices, as any message does when the machine is busy.
      longFailure: await transport.call('fail at length', []).catch((error) => error.message.length),
    }));
    // The handler throws a TypeError, yet the page sees a plain Error: the message crosses over,
    // the class doesn't.
    expect(outcome).toEqual({
      echo: ['ä\u2028</script>', { a: [1, null] }],
      nothing: 'undefined',
      failure: 'Error: It failed “so”.',
      longFailure: MEGABYTE,
    });
  });

  it('passes on which arguments were left out', async () => {
    const left = await test.page.evaluate(() => transport.call('count arguments', [undefined, null, undefined]));
    expect(left).toEqual([true, false, true]);
  });

  it('carries byte arrays both ways', async () => {
    const bytes = await test.page.evaluate(async () => {
      const answer = await transport.call('bytes', [Uint8Array.of(0, 127, 254)]);
      return answer instanceof Uint8Array ? [...answer] : 'not bytes';
    });
    expect(bytes).toEqual([1, 128, 255]);
  });

  it('keeps it one object that many rows share', async () => {
    const counts = await test.page.evaluate(async () => {
      const rows = (await transport.call('rows', [])) as { record: object }[];
      // A Set compares objects by identity, so a copy per row would give 50,000 here instead of 1.
      return [rows.length, new Set(rows.map((row) => row.record)).size];
    });
    expect(counts).toEqual([50_000, 1]);
  });

  it('is rejected when its long answer turns out not to be sendable', async () => {
    const message = await test.page.evaluate(() => transport.call('not sendable', []).catch((error) => error.message));
    expect(message).toBe("A function can't be sent to another process.");
  });

  it('takes 200 MB back and 100 MB along, and others go on working', async () => {
    const sizes = await test.page.evaluate(async () => {
      const [{ text }] = (await transport.call('much text', [])) as [{ text: string }];
      return [text.length, await transport.call('size', ['x'.repeat(100_000_000)]), await transport.call('echo', [1])];
    });
    expect(sizes).toEqual([100 * MEGABYTE, 100 * MEGABYTE, [1]]);
  });
});

it('delivers calls and messages in their order, also when a short one follows a long one', async () => {
  // The array is shared by the whole file, so what earlier tests left in it has to go first.
  received.length = 0;
  await test.page.evaluate(async () => {
    transport.send('first', 'x'.repeat(3_000_000));
    transport.send('second', 1);
    // `send` isn't awaited; the answer to this later call shows that both messages before it have
    // arrived.
    await transport.call('echo', []);
  });
  expect(received.map((message) => (message as [string])[0])).toEqual(['first', 'second']);
});

it('delivers events in their order, to those who listen', async () => {
  const { page, window } = test;
  await page.evaluate(() => {
    const log: unknown[] = [];
    Object.assign(globalThis, { log });
    const listen = (payload: unknown) => log.push(Array.isArray(payload) ? payload.length : payload);
    // The same function is registered twice and counts as two listeners, so the first two events
    // are logged twice. Calling `stop` twice still removes just its own registration, which leaves
    // one entry for the final event.
    const stop = transport.on('state', listen);
    transport.on('state', listen);
    transport.on('last', () => {
      stop();
      stop();
    });
  });
  window.send(
    'state',
    Array.from({ length: 300_000 }, (_, i) => ({ i })),
  );
  window.send('state', 'after');
  window.send('last', null);
  window.send('state', 'one listener left');
  await expect.poll(() => page.evaluate('log')).toEqual([300_000, 300_000, 'after', 'after', 'one listener left']);
});
