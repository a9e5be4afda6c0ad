/*
 * Tests the avatar and tile proxies against a local HTTP server in place of the outside services.
 * A test sets respond to choose how the server answers, calls a proxy with an address, and
 * compares asked with the requests that should have gone out. The proxies are imported inside the
 * helpers, after beforeAll has put the server's address into the environment. What they remember
 * isn't cleared between tests, so the tests use different hosts and paths.
 */
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, utimesSync, writeFileSync } from 'node:fs';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';

let respond: RequestListener;
const asked: string[] = [];
// Never hangs up on an idle connection: a test that was halted may be about to use it.
const server = createServer({ keepAliveTimeout: 0 }, (request, response) => {
  // Noted before answering, so a request that is then broken off counts, too.
  asked.push(request.url ?? '');
  respond(request, response);
});
const image =
  (bytes: number, type = 'image/png'): RequestListener =>
  (_request, response) =>
    response.writeHead(200, { 'content-type': type }).end(Buffer.alloc(bytes, 1));
/** Doesn't say beforehand how much comes. */
const tooMuch: RequestListener = (_request, response) => {
  response.writeHead(200, { 'content-type': 'image/png' }).write(Buffer.alloc(524_289));
  response.end();
};
const status =
  (code: number): RequestListener =>
  (_request, response) =>
    response.writeHead(code).end();

beforeAll(async () => {
  // Port 0 lets the system pick a free port, so the address is known only once the server listens.
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  for (const name of ['FAVICON', 'GRAVATAR', 'TILE']) process.env[`VANDREL_${name}_SERVICE_URL`] = address;
});
afterAll(() => server.close());
beforeEach(() => {
  asked.length = 0;
  respond = image(3);
});

const userData = () => process.env.VANDREL_USER_DATA!;
const avatar = async (address: string) => (await import('./avatar-proxy.ts')).serveAvatar(address);
const tile = async (address: string) => (await import('./tile-proxy.ts')).serveTile(address);

it.each([
  'avatar://logo/localhost',
  'avatar://logo/-a.org',
  'avatar://logo/a.b2',
  'avatar://logo/%zz',
  'avatar://face/a.org',
  'avatar://gravatar/a@b@c.org',
  'avatar://gravatar/a%20b@c.org',
])('refuses %s', async (address) => {
  expect(await avatar(address)).toMatchObject({ status: 400 });
  expect(asked).toEqual([]);
});

it('fetches a picture once, whoever asks and however it is spelt, and sends only the digest of an address', async () => {
  // The answer takes 300 ms, so the second call comes while the first is still waiting. Both have
  // to share one request, and the third call is served from what was kept.
  respond = (request, response) => setTimeout(() => image(3)(request, response), 300); // a slow service
  const [first, second] = await Promise.all([avatar('avatar://logo/Once.ORG'), avatar('avatar://logo/once.org')]);
  expect(first).toMatchObject({ type: 'image/png' });
  expect(second.body).toEqual(first.body);
  expect(await avatar('avatar://logo/once.org')).toMatchObject({ type: 'image/png' });
  // %40 is the @. The digest expected below is of the address in lower case, so the spelling
  // "Anna" must not give another one.
  await avatar('avatar://gravatar/Anna%40Example.org');
  const digest = createHash('sha256').update('anna@example.org').digest('hex');
  expect(asked).toEqual(['/ip3/once.org.ico', `/avatar/${digest}?s=96&d=404`]);
});

// The number is how many requests two calls in a row cause. With 1 the missing picture is
// remembered; with 2 the attempt itself failed, and the next call asks again.
it.each([
  ['unknown', status(404), 1],
  ['no picture', image(3, 'text/html'), 1],
  ['too large as declared', image(524_289), 1],
  ['too large as it comes', tooMuch, 1],
  ['a broken service', status(500), 2],
  ['broken off', ((request) => request.socket.destroy()) as RequestListener, 2],
])('has no image: %s', async (name, answer, requests) => {
  respond = answer;
  // A host for each row, such as no-picture.org, since a remembered miss would otherwise answer
  // for the next row.
  const address = `avatar://logo/${name.replaceAll(' ', '-')}.org`;
  expect(await avatar(address)).toMatchObject({ status: 404, body: 'no image' });
  expect(await avatar(address)).toMatchObject({ status: 404 });
  expect(asked).toHaveLength(requests);
});

it('serves an old picture while the service is down, and forgets what nobody sees any more', async () => {
  await avatar('avatar://logo/old.org');
  const folder = join(userData(), 'avatar-cache', 'logo');
  const key = createHash('sha256').update('logo:old.org').digest('hex');
  const meta = JSON.parse(readFileSync(join(folder, `${key}.json`), 'utf8'));
  const nineDays = 9 * 24 * 60 * 60 * 1000;
  respond = status(503);
  // Also when the clock was wrong as it came.
  for (const age of [nineDays, -nineDays]) {
    // Taking off minus nine days puts fetchedAt nine days into the future. Both rounds start from
    // the first meta, so the shifts don't add up.
    writeFileSync(join(folder, `${key}.json`), JSON.stringify({ ...meta, fetchedAt: meta.fetchedAt - age }));
    expect(await avatar('avatar://logo/old.org')).toMatchObject({ type: 'image/png' });
  }
  // One request for the first picture and one failing attempt for each age.
  expect(asked).toHaveLength(3);

  const longAgo = Date.now() / 1000 - 31 * 24 * 60 * 60;
  utimesSync(join(folder, `${key}.bin`), longAgo, longAgo);
  const before = readdirSync(folder).length;
  await (await import('./avatar-proxy.ts')).pruneAvatarCache();
  expect(readdirSync(folder)).toHaveLength(before - 1);
});

it('keeps tiles on disk and styles in memory, and never leaves its folder', async () => {
  respond = image(5, 'application/x-protobuf');
  const paths = ['/tiles/1/2/3.pbf', '/tiles/1/2/3.pbf?v=2', '/styles/light'];
  for (const path of paths) {
    expect(await tile(`dud://t${path}`)).toMatchObject({ type: 'application/x-protobuf' });
  }
  expect(asked).toEqual(paths);
  // Polled, since the file may be written after the tile was served. It must be there before the
  // modules are reset.
  await expect.poll(() => existsSync(join(userData(), 'dud-cache/tiles/1/2/3.pbf'))).toBe(true);
  expect(existsSync(join(userData(), 'dud-cache/styles/light'))).toBe(false);

  // A fresh module has nothing in memory, so the tile has to come from the disk, and asked stays
  // the same.
  vi.resetModules();
  expect((await tile('dud://t/tiles/1/2/3.pbf')).body).toHaveLength(5);
  expect(asked).toEqual(paths);

  for (const address of ['dud://t/', 'dud://t/a..b.png', 'dud://t/%5c..%5ca.png', 'dud://t/%zz.png']) {
    expect(await tile(address)).toMatchObject({ status: 400 });
  }
  respond = status(404);
  expect(await tile('dud://t/none.png')).toMatchObject({ status: 404, body: 'upstream 404' });
  respond = (request) => request.socket.destroy();
  expect(await tile('dud://t/gone.png')).toMatchObject({ status: 502, body: 'fetch failed' });
});
