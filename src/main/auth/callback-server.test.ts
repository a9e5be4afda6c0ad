/*
 * Plays the browser with real requests to a listener on a free port, and looks at both ends: what
 * becomes of the code, and what the browser is answered. The tests share that one port, so each
 * has to end its listener before the next can start.
 */
import { expect, it } from 'vitest';
import { freePort } from '../../../test/free-port.ts';
import { hasIpv6 } from '../../../test/has-ipv6.ts';
import { type CallbackListener, listenForCallback } from './callback-server.ts';

const port = await freePort();
const listen = (timeoutMs = 300_000) =>
  listenForCallback({
    redirectUris: [`http://localhost:${port}/callback`],
    state: 'right',
    timeoutMs,
    signal: new AbortController().signal,
  });
/**
 * Turns a rejection into a list of code, message and detail, so that the table can compare codes
 * and errors in the same way.
 */
const outcomeOf = ({ code }: CallbackListener) =>
  code.catch(({ code: reason, message, detail }) => [reason, message, detail]);

it.each([
  ['a code', '/anywhere?code=c1&state=right', 'c1'],
  ['a code for another sign-in', '/callback?code=c1&state=wrong', ['unknown', 'callback state mismatch', 'state']],
  ['a refusal', '/callback?error=access_denied&state=right', ['denied', 'access_denied', undefined]],
  ['a refusal without a state', '/callback?error=access_denied', ['unknown', 'callback state mismatch', 'state']],
  ['a failure', '/callback?error=oops&error_description=why&state=right', ['unknown', 'oops', 'why']],
])('takes %s, after requests for other things', async (_case, path, outcome) => {
  const listener = await listen();
  for (const other of ['/favicon.ico', '//']) {
    const answer = await fetch(`http://127.0.0.1:${port}${other}`);
    expect([answer.status, await answer.text()]).toEqual([404, 'Not found']);
  }
  // Not awaited here: the listener holds this answer back until end() is called, so waiting for it
  // now would block the test.
  const browser = fetch(`http://${hasIpv6 ? '[::1]' : '127.0.0.1'}:${port}${path}`);
  expect(await outcomeOf(listener)).toEqual(outcome);
  // Only the first answer counts, whatever becomes of it.
  await expect(fetch(`http://localhost:${port}/callback?code=c2&state=right`)).rejects.toThrow('fetch failed');
  // The status follows from what end() is told, not from the query, so the row with a good code
  // gets 400 as well.
  listener.end(false);
  expect((await browser).status).toBe(400);
});

it('gives up when the browser brings no answer, and lets go of the port', async () => {
  const listener = await listen(50);
  expect(await outcomeOf(listener)).toMatchObject(['timeout', expect.any(String), undefined]);
  listener.end(false);
  // Listening again on the same port fails if the first listener still holds it.
  (await listen()).end(false);
});
