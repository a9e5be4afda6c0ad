import { once } from 'node:events';
import { createServer, type RequestListener, type Server } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { text } from 'node:stream/consumers';
import { setTimeout as pause } from 'node:timers/promises';
import { inspect } from 'node:util';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { Worker } from 'node:worker_threads';
import { gzipSync } from 'node:zlib';
import { afterAll, afterEach, beforeEach, expect, it, vi } from 'vitest';
import { freePort } from '../../../test/free-port.ts';
import { hasIpv6 } from '../../../test/has-ipv6.ts';
import { RequestError, request, requestStream } from './request.ts';

let answer: RequestListener;
const asked: { path?: string; method?: string; length?: string; type?: string; body: string }[] = [];
// Never hangs up on an idle connection: a test that was halted may be about to use it.
const service = createServer({ keepAliveTimeout: 0 }, async (message, response) => {
  const { url: path, method, headers } = message;
  const body = await text(message);
  asked.push({ path, method, length: headers['content-length'], type: headers['content-type'], body });
  answer(message, response);
});
const listening = async (server: Server) => {
  await once(server.listen(0), 'listening');
  return (server.address() as AddressInfo).port;
};
const port = await listening(service);
const address = `http://127.0.0.1:${port}`;
const closedPort = await freePort();
afterAll(() => {
  service.closeAllConnections();
  service.close();
});
beforeEach(() => {
  asked.length = 0;
  answer = (_message, response) => response.end('fine');
});
afterEach(() => void vi.useRealTimers());

const SECRET = 'secret-0123';
const failure = (asking: Promise<unknown>) =>
  asking.then(
    () => expect.fail('it was answered'),
    (error) => error,
  );

it('sends forms and JSON, and gives the whole answer of a refusal', async () => {
  answer = (_message, response) => response.writeHead(400, { 'x-id': '7' }).end('{"error":"invalid_grant"}');
  const refusal = await request(`${address}/token`, { body: new URLSearchParams({ code: 'a b&c' }) });
  expect([refusal.ok, refusal.status, refusal.headers.get('x-id')]).toEqual([false, 400, '7']);
  expect(await refusal.json()).toEqual({ error: 'invalid_grant' });
  await request(address, { body: { name: 'Zoë' } });
  expect(asked).toMatchObject([
    {
      path: '/token',
      method: 'POST',
      length: '12',
      type: expect.stringMatching('^application/x-www-form-urlencoded'),
      body: 'code=a+b%26c',
    },
    { method: 'POST', length: '15', type: 'application/json', body: '{"name":"Zoë"}' },
  ]);
});

setFlagsFromString('--expose-gc');
const collectGarbage: () => void = runInNewContext('gc');

/** The time limits of a request wait for the test then; its connection doesn't. */
const holdLimits = () => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });

/** An answer that never ends, a piece each 20 ms. */
const dripping: RequestListener = async (_message, response) => {
  for (; !response.destroyed; await pause(20)) response.write('drop');
};

it.each<[string, RequestListener, RequestError['code'], boolean?]>([
  ['a silent service', () => {}, 'no-answer', true],
  ['a slow one', dripping, 'no-answer', true],
  ['one that breaks off', (_message, response) => response.write('half', () => response.destroy()), 'no-answer'],
  [
    'one whose packed answer is small',
    (_message, response) =>
      response.writeHead(200, { 'content-encoding': 'gzip' }).end(gzipSync(Buffer.alloc(1_000_001))),
    'too-large',
  ],
])('gives up %s, and asks only once', async (_case, reply, code, isEndless = false) => {
  answer = reply;
  holdLimits();
  const failing = failure(request(address, { body: { change: 1 }, timeoutMs: 300, maxBytes: 1_000_000 }));
  await expect.poll(() => asked).toHaveLength(1);
  collectGarbage();
  if (isEndless) vi.advanceTimersByTime(300);
  expect(await failing).toMatchObject({ name: 'RequestError', code });
  expect(asked).toHaveLength(1);
});

it('ends with the cancel, and with its reason', async () => {
  answer = dripping;
  const cancel = new AbortController();
  const asking = failure(request(address, { signal: cancel.signal }));
  const stream = await requestStream(address, { signal: cancel.signal });
  await expect.poll(() => asked).toHaveLength(2);
  cancel.abort(new Error('enough'));
  expect([await asking, await failure(stream.text())]).toEqual([new Error('enough'), new Error('enough')]);
});

it('streams for as long as something comes, however slow its reader is', async () => {
  answer = async (_message, response) => {
    for (let piece = 0; piece < 10; piece++) {
      response.write(Buffer.alloc(100_000));
      await pause(50);
    }
    if (asked.length === 1) response.end();
  };
  holdLimits();
  const options = { timeoutMs: 250 };
  let size = 0;
  for await (const piece of (await requestStream(address, options)).body ?? []) {
    if (size === 0) {
      // The next piece has come, too: nobody waits for the service.
      await expect.poll(() => vi.getTimerCount()).toBe(0);
      vi.advanceTimersByTime(400);
    }
    vi.advanceTimersByTime(200);
    size += piece.length;
  }
  expect(size).toBe(1_000_000);

  const cutOff = failure(requestStream(address, options).then((endless) => endless.bytes()));
  await expect.poll(() => asked).toHaveLength(2);
  await expect.poll(() => vi.getTimerCount()).toBe(1);
  vi.advanceTimersByTime(250);
  expect(await cutOff).toMatchObject({ code: 'no-answer' });
});

it('follows a service elsewhere with neither keys nor data', async () => {
  answer = ({ url }, response) =>
    url === '/new' ? response.end('moved') : response.writeHead(307, { location: '/new' }).end();
  expect(await (await request(address)).text()).toBe('moved');
  expect(await request(address, { headers: { Authorization: SECRET } })).toMatchObject({ status: 307 });
  expect(await request(address, { body: { name: 'Zoë' } })).toMatchObject({ status: 307 });
  expect(asked.map(({ path }) => path)).toEqual(['/', '/new', '/', '/']);
});

it.each<[string, string, RequestListener?]>([
  ['no address', `nowhere?key=${SECRET}`],
  ['a password in the address', `http://me:${SECRET}@127.0.0.1:${port}`],
  ['a closed port', `http://127.0.0.1:${closedPort}/${SECRET}`],
  ['an answer that is no HTTP', address, ({ socket }) => socket.end(`${SECRET} is no status line\r\n\r\n`)],
  ['a silent service', `${address}/?key=${SECRET}`, () => {}],
])('tells nothing of the request or the answer when it fails: %s', async (_case, to, reply) => {
  if (reply) answer = reply;
  const error = await failure(
    request(to, { headers: { authorization: `Bearer ${SECRET}` }, body: { name: SECRET }, timeoutMs: 300 }),
  );
  expect(error).toBeInstanceOf(RequestError);
  expect(error.message).not.toBe('');
  expect(inspect(error, { depth: null, showHidden: true })).not.toContain(SECRET);
});

it('goes through the company’s proxy in any thread, but not to this computer', async () => {
  const tunnels: string[] = [];
  const forwarded: (string | undefined)[] = [];
  const proxy = createServer(({ url }, response) => {
    forwarded.push(url);
    response.end('forwarded');
  }).on('connect', ({ url = '' }, client) => {
    tunnels.push(url);
    const upstream = connect(port, '127.0.0.1', () => {
      client.write('HTTP/1.1 200 OK\r\n\r\n');
      upstream.pipe(client).pipe(upstream);
    });
  });
  const proxyPort = await listening(proxy);
  const here = ['localhost', '127.0.0.1', ...(hasIpv6 ? ['[::1]'] : [])].map((host) => `${host}:${port}`);
  const addresses = ['service.invalid', ...here, 'direct.invalid'];
  const thread = new Worker(
    `const { parentPort, workerData } = require('node:worker_threads');
    import(workerData.module).then(async ({ request }) => {
      const ask = (host) => request('http://' + host).then((answer) => answer.text(), (error) => error.code);
      const post = (host) => request('http://' + host, { body: {} }).then((answer) => answer.text(), (error) => error.code);
      parentPort.postMessage(await Promise.all([...workerData.addresses.map(ask), ...workerData.addresses.map(post)]));
    });`,
    {
      eval: true,
      workerData: { module: new URL('./request.ts', import.meta.url).href, addresses },
      env: { ...process.env, HTTP_PROXY: `127.0.0.1:${proxyPort}`, http_proxy: '', no_proxy: 'direct.invalid' },
    },
  );
  const [answers] = await once(thread, 'message');
  const direct = [...here.map(() => 'fine'), 'no-answer'];
  expect(answers).toEqual(['fine', ...direct, 'forwarded', ...direct]);
  expect([tunnels, forwarded]).toEqual([['service.invalid:80'], ['http://service.invalid/']]);
  await thread.terminate();
  proxy.closeAllConnections();
  proxy.close();
});
