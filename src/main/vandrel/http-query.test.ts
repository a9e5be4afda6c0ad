/*
 * Checks queries and the wait for readiness against a real HTTP server on the local machine, which
 * each test scripts with a list of answers. A test passes the URL that `serve` returns to the code
 * under test, and the server is closed after it.
 */
import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import { afterEach, expect, it } from 'vitest';
import { httpQueryCore } from './http-query.ts';
import { waitUntilReady } from './readiness.ts';

let server: Server | undefined;
afterEach(() => server?.close());

/** Gives the answers in their order, the last one again and again; `null` is none at all. */
async function serve(...answers: ([status: number, body: unknown] | null)[]): Promise<string> {
  server = createServer((_request, response) => {
    // The last answer stays in the list, so `[500, {}]` alone refuses every request.
    const answer = answers.length > 1 ? answers.shift() : answers[0];
    if (answer) response.writeHead(answer[0]).end(JSON.stringify(answer[1]));
  }).listen(0, '127.0.0.1');
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await once(server, 'listening');
  return `http://127.0.0.1:${(server.address() as { port: number }).port}/graphql`;
}

it('gives the data of an answer', async () => {
  expect(await httpQueryCore(await serve([200, { data: { a: 1 }, errors: [] }]), '{ a }')).toEqual({ a: 1 });
});

it.each<[string, number, unknown]>([
  ['GraphQL HTTP 502', 502, { data: {} }],
  ['first; second', 200, { data: {}, errors: [{ message: 'first' }, { message: 'second' }] }],
  ['GraphQL response had no data', 200, {}],
])('fails with "%s"', async (message, status, body) => {
  // An `Error` is compared by its whole message, where a string would also match a part of it.
  await expect(httpQueryCore(await serve([status, body]), '{ a }')).rejects.toThrow(new Error(message));
});

it('tells that the engine has gone', async () => {
  const endpointUrl = await serve(null);
  // The first listener leaves the request open because its answer is `null`; this second one then
  // cuts the connection.
  server!.on('request', (_request, response) => response.destroy());
  await expect(httpQueryCore(endpointUrl, '{ a }')).rejects.toThrow('The connection to the engine was lost.');
});

it('stops waiting for an answer that nobody wants any more', async () => {
  const asking = new AbortController();
  const answer = httpQueryCore(await serve(null), '{ a }', {}, { signal: asking.signal });
  asking.abort(new Error('gone'));
  await expect(answer).rejects.toThrow('gone');
});

it('waits through refusals and silence until an engine answers, but not for ever', async () => {
  const probing = { intervalMs: 250, timeoutMs: 300_000 };
  // The second request never gets an answer, so the wait must give up on it by itself to reach the
  // 200.
  await waitUntilReady(await serve([500, {}], null, [200, {}]), probing);
  await expect(waitUntilReady(await serve([500, {}]), { ...probing, timeoutMs: 100 })).rejects.toThrow(
    'Vandrel did not become ready within 100 ms',
  );
});
