/*
 * Checks how the client turns replies of the service into outcomes: the failure codes and their
 * quoted details, the retries, the cancel and the test of a key. Apart from failureFor, which is
 * called directly, the functions talk to a local service that plays the queued `failures` first,
 * one per request.
 */
import { afterAll, beforeEach, expect, it, vi } from 'vitest';
import { AI_KEY, AiService } from '../../../test/ai-service.ts';

const service = await AiService.start();
afterAll(() => service.close());
vi.stubEnv('VANDREL_AI_SERVICE_URL', service.url);
const { failureFor, sendWithRetries, validateKey } = await import('./client.ts');

beforeEach(() => {
  service.asked.length = 0;
  service.failures = [];
});

const post = (signal = new AbortController().signal) => sendWithRetries('/systemone', AI_KEY, {}, signal);
/**
 * The quotes get escaped when a body is turned into JSON, so the key has to be found in its
 * escaped form too.
 */
const KEY = 'ts-"key"-0123456789';
const AT_ONCE = { 'retry-after': '0' };

it.each([
  [401, undefined, 'unauthorized', 'HTTP 401'],
  [429, { error: 'busy' }, 'rate-limited', 'HTTP 429: {"error":"busy"}'],
  [408, undefined, 'unavailable', 'HTTP 408'],
  [502, 'x'.repeat(301), 'unavailable', `HTTP 502: ${'x'.repeat(300)}...`],
  [404, '<p>', 'failed', 'HTTP 404: <p>'],
  // Cut first, it would keep a part of the key.
  [401, { error: 'x'.repeat(280) + KEY }, 'unauthorized', `HTTP 401: {"error":"${'x'.repeat(280)}[key]"}`],
])('tells the failure of status %s', (status, body, code, detail) => {
  // In the last case `{"error":"` and the filler take 290 characters. With the key replaced the
  // text has 297, which is within the 300 quoted, so no dots follow.
  expect(failureFor({ status, body }, KEY)).toEqual({ ok: false, code, detail });
});

it('asks again when the service is busy or breaks off, and three times at most', async () => {
  service.failures = [{ status: 503, headers: AT_ONCE }, 'half'];
  expect(await post()).toMatchObject({ status: 200, body: { model: 'jev-2026-11' } });
  expect(service.asked).toHaveLength(3);

  // Three of the four failures are used up and the last reply is returned as it is; the one left
  // over shows that no fourth request went out.
  service.failures = Array.from({ length: 4 }, () => ({ status: 429, headers: AT_ONCE, body: 'busy' }));
  expect(await post()).toMatchObject({ status: 429, body: 'busy' });
  expect(service.failures).toHaveLength(1);
});

it('ends with the cancel while it waits to ask again', async () => {
  service.failures = [{ status: 429, headers: { 'retry-after': '120' } }];
  const cancel = new AbortController();
  const asking = post(cancel.signal);
  // Once the failure is taken the request has reached the service, so the cancel can't come before
  // it.
  await expect.poll(() => service.failures).toHaveLength(0);
  cancel.abort();
  expect(await asking).toMatchObject({ ok: false, code: 'cancelled' });
  expect(service.asked).toHaveLength(1);
});

it.each([
  ['a good key', AI_KEY, [], 'ok'],
  ['another key', 'other', [], 'invalid'],
  ['a key of two lines, which no request can carry', 'one\ntwo', [], 'invalid'],
  ['a service without that list', AI_KEY, [{ status: 404 }], 'unreachable'],
  ['a service that sends elsewhere', AI_KEY, [{ status: 307, headers: { location: '/v1/models' } }], 'unreachable'],
])('tests %s', async (_case, key, failures, result) => {
  service.failures = failures;
  expect(await validateKey(key)).toBe(result);
});
