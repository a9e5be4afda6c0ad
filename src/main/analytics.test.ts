/*
 * Sends real events over HTTP to a small server on the loopback address, and runs the sanitizing
 * on its own with plain values. The two environment variables are stubbed before the dynamic
 * import, so that they hold while the module and its settings load; a static import would run
 * first. The bodies that arrive collect in one shared list, which the last test polls because
 * sending is not awaited.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { afterAll, expect, it, vi } from 'vitest';
import { persistence } from './persistence/index.ts';

const received: unknown[] = [];
// Never hangs up on an idle connection: a test that was halted may be about to use it.
const service = createServer({ keepAliveTimeout: 0 }, async (request, response) => {
  // The body is stored before the status is chosen: the first request finds a length of 1 and gets
  // 500, the second gets 204. So a refused event must not keep the later one from arriving.
  received.push(await json(request));
  response.writeHead(received.length === 1 ? 500 : 204).end();
});
await new Promise<void>((listening) => service.listen(0, '127.0.0.1', listening));
afterAll(() => service.close());

vi.stubEnv('VANDREL_ANALYTICS_URL', `http://127.0.0.1:${(service.address() as AddressInfo).port}/events`);
vi.stubEnv('VANDREL_ANALYTICS_APP_KEY', 'EU-0123456789');
const { sanitizeEvent, track } = await import('./analytics.ts');

const letters = (count: number) => 'x'.repeat(count);

// The last column counts warnings. For values of every kind these are the note of 181 characters,
// the NaN and the key of 41 characters; the null goes without one.
it.each([
  ['a name of blanks', '  ', undefined, { name: 'Unnamed Event' }, 1],
  ['a name of 60 characters', letters(60), {}, { name: letters(60) }, 0],
  ['a name of 61 characters', letters(61), {}, { name: `${letters(57)}...` }, 1],
  [
    'values of every kind',
    'Data Upload',
    { rows: 3, keyed: true, note: letters(181), ratio: Number.NaN, missing: null, [letters(41)]: 1 },
    { name: 'Data Upload', props: { rows: 3, keyed: 'true', note: `${letters(177)}...` } },
    3,
  ],
  ['nothing but empty properties', 'Data Upload', { rows: null }, { name: 'Data Upload' }, 0],
])('an event with %s', (_case, name, props, expected, warningCount) => {
  const { warnings, ...event } = sanitizeEvent(name, props);
  expect(event).toEqual(expected);
  expect(warnings).toHaveLength(warningCount);
});

it('keeps the first 20 properties that say something', () => {
  // Of p0 to p25, p3 is null and takes no place. The 20 places go to p0 to p20 without p3, and p21
  // to p25 give the 5 warnings.
  const props = Object.fromEntries(Array.from({ length: 26 }, (_, i) => [`p${i}`, i === 3 ? null : i]));
  const event = sanitizeEvent('Data Upload', props);
  expect(Object.keys(event.props ?? {})).toHaveLength(20);
  expect(event.props).toHaveProperty('p20');
  expect(event.warnings).toHaveLength(5);
});

it('sends an event unless the user has opted out', async () => {
  track('App Started');
  // Waiting for the first arrival before the next call fixes the order of the list, as two sends
  // under way could overtake each other.
  await expect.poll(() => received).toHaveLength(1);
  persistence.setAnalyticsDisabled(true);
  track('Profile Deleted', { useCase: 'person' });
  persistence.setAnalyticsDisabled(false);
  track('Profile Created', { useCase: 'person' });
  await expect.poll(() => received).toHaveLength(2);
  expect(received).toMatchObject([
    { appKey: 'EU-0123456789', name: 'App Started' },
    { name: 'Profile Created', props: { useCase: 'person' } },
  ]);
});
