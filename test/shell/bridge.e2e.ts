import { afterAll, beforeAll, expect, it } from 'vitest';
import { openTestShell, type TestShell } from './test-shell.ts';

let test: TestShell;

beforeAll(async () => {
  test = await openTestShell({
    async handle(channel, args) {
      if (channel === 'fail') throw new TypeError('It failed “so”.');
      return args;
    },
  });
});
afterAll(() => test.close());

it('answers calls, and rejects with the message alone', async () => {
  const [echo, failure] = await test.page.evaluate(async () => [
    await transport.call('echo', ['ä\u2028', { a: [1, null] }]),
    await transport.call('fail', []).catch((error) => error.message),
  ]);
  expect(echo).toEqual(['ä\u2028', { a: [1, null] }]);
  expect(failure).toBe('It failed “so”.');
});
