/*
 * Sends real requests over the loopback addresses to one server that all tests share. The handler
 * behind it just reports the length of the body, so what is checked is the server's own work:
 * which callers, paths, methods and bodies it lets through, and what it tells browsers. The server
 * starts before the first test and closes after the last, so every test has to leave it able to
 * answer.
 */
import { once } from 'node:events';
import { request } from 'node:http';
import { connect } from 'node:net';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { freePort } from '../../../test/free-port.ts';
import { type HttpServer, MAX_BODY, startHttpServer } from './http-server.ts';

let port: number;
let server: HttpServer;

beforeAll(async () => {
  port = await freePort();
  // The handler for upgrades does nothing, so an accepted one would stay without an answer; the
  // tests send upgrades that are refused.
  server = await startHttpServer(port, { answer: async (body) => `{"got":${body.length}}`, upgrade: () => {} });
});
afterAll(() => server.close());

interface Call {
  method?: string;
  path?: string;
  headers?: Record<string, string>;
  body?: string | Buffer;
  address?: string;
}

/**
 * Without further members this is a valid call: a POST of `{}` to the right path, which is
 * answered with `{"got":2}`. Each test changes what it is about.
 */
async function send({ method = 'POST', path = '/graphql', headers, body = '{}', address = '127.0.0.1' }: Call) {
  // With `agent: false` each call has a connection of its own, and none is left open for the next
  // one.
  const call = request({ host: address, port, method, path, agent: false });
  // Given headers come last and so replace the default `Content-Type`.
  for (const [name, value] of Object.entries({ 'Content-Type': 'application/json', ...headers })) {
    // The tables of cases are built before `beforeAll` has found a port, so they write PORT where
    // the number belongs.
    call.setHeader(name, value.replace('PORT', String(port)));
  }
  const answered = once(call, 'response');
  call.end(method === 'POST' ? body : undefined);
  const [response] = await answered;
  let text = '';
  for await (const chunk of response) text += chunk;
  return { status: response.statusCode as number, headers: response.headers as Record<string, string>, text };
}

describe('who is answered', () => {
  it.each<[string, number, Record<string, string>]>([
    ['localhost', 200, { Host: 'localhost:PORT' }],
    ['the IPv6 address', 200, { Host: '[::1]:PORT' }],
    ['a name that someone pointed here', 403, { Host: 'evil.example:PORT' }],
    ['another port', 403, { Host: 'localhost:1' }],
    ['no port', 403, { Host: 'localhost' }],
    ["the workbench's page", 200, { Origin: 'https://workbench.invalid' }],
    ['a development server', 200, { Origin: 'http://localhost:5173' }],
    ['a web site', 403, { Origin: 'https://evil.example' }],
    ['a web site that begins like ours', 403, { Origin: 'http://localhost.evil.example' }],
    ['a sandboxed page of any web site', 403, { Origin: 'null' }],
  ])('%s: %i', async (_caller, status, headers) => {
    const answer = await send({ headers });
    expect(answer.status).toBe(status);
    // An allowed origin comes back exactly as sent. A refused one gets no such header, and neither
    // does a request without an origin.
    const isEchoed = status === 200 && headers.Origin !== undefined;
    expect(answer.headers['access-control-allow-origin']).toBe(isEchoed ? headers.Origin : undefined);
    // The answer depends on the origin, and a cache that did not know this could give it to
    // another page.
    if (isEchoed) expect(answer.headers.vary).toBe('Origin');
  });

  it('is answered on both loopback addresses', async () => {
    expect((await send({ address: '::1', headers: { Host: 'localhost:PORT' } })).text).toBe('{"got":2}');
  });
});

// The two lengths lie on either side of the limit: `MAX_BODY` bytes still pass, one more does not.
// The zero bytes are no JSON, but the handler here merely counts them.
it.each<[string, number, Call]>([
  ['another path', 404, { path: '/' }],
  ['another method', 405, { method: 'GET' }],
  ['a form, which any page may send unasked', 415, { headers: { 'Content-Type': 'text/plain' } }],
  ['the longest body', 200, { body: Buffer.alloc(MAX_BODY) }],
  ['a longer body', 413, { body: Buffer.alloc(MAX_BODY + 1) }],
])('%s: %i', async (_case, status, call) => {
  expect((await send(call)).status).toBe(status);
});

it('lets web sites open no WebSocket either', async () => {
  // A refusal arrives as an ordinary response because its status is not 101, so `send` can read
  // it.
  const upgrade = { method: 'GET', headers: { Connection: 'Upgrade', Upgrade: 'websocket' } };
  const ofSite = { ...upgrade, headers: { ...upgrade.headers, Origin: 'https://evil.example' } };
  expect((await send(ofSite)).status).toBe(403);
  // Sends no origin and so passes the check of callers; the path alone is wrong.
  expect((await send({ ...upgrade, path: '/' })).status).toBe(404);
});

it('survives callers who are gone before their WebSocket is refused', async () => {
  // Whether the reset arrives before, during or after the server's refusal is a matter of timing,
  // hence many attempts.
  for (let count = 0; count < 50; count++) {
    // The empty listener is for this end of the connection: an 'error' event without one would be
    // thrown in the test's own process.
    const socket = connect(port, '127.0.0.1').on('error', () => {});
    await once(socket, 'connect');
    const request = `GET / HTTP/1.1\r\nHost: localhost:${port}\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n`;
    // Resets the connection as soon as the request is written, instead of ending it in the usual
    // way, so that the server may meet an error while it writes.
    socket.write(request, () => socket.resetAndDestroy());
    await once(socket, 'close');
  }
  // The server runs in this process, and an ordinary call shows that it still answers.
  expect((await send({})).status).toBe(200);
});

it('tells browsers what the page may send', async () => {
  const answer = await send({
    method: 'OPTIONS',
    headers: {
      Origin: 'https://workbench.invalid',
      'Access-Control-Request-Headers': 'content-type,x-trace',
      'Access-Control-Request-Private-Network': 'true',
    },
  });
  expect(answer.status).toBe(204);
  // The requested headers come back unchanged, `x-trace` included: there is no fixed list.
  expect(answer.headers).toMatchObject({
    'access-control-allow-origin': 'https://workbench.invalid',
    'access-control-allow-methods': 'POST, OPTIONS',
    'access-control-allow-headers': 'content-type,x-trace',
    'access-control-allow-private-network': 'true',
    'access-control-max-age': '7200',
  });
});

// The shared server holds the port already. The IPv4 address is tried first, so the message names
// that one.
it('says in every system the same when the port is taken', async () => {
  await expect(startHttpServer(port, { answer: async () => '', upgrade: () => {} })).rejects.toThrow(
    `listen tcp 127.0.0.1:${port}: bind: address already in use`,
  );
});
