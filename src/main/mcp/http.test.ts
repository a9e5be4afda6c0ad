/*
 * Starts one server for all tests and talks to it over real HTTP. The official client shows what
 * an ordinary agent sees, while `send` makes raw requests to reach the refusals that such a client
 * would not provoke. A session is carried from one request to the next only by its
 * `mcp-session-id` header, which `send` returns so that a test can pass it on.
 */
import { request } from 'node:http';
import { beforeAll, expect, it } from 'vitest';
import { Agent, startAgentServer } from '../../../test/agent.ts';
import { allTools } from './tools/all-tools.ts';

let endpoint: string;
beforeAll(async () => {
  endpoint = await startAgentServer();
});

it('gives every agent the same tools, in their order', async () => {
  const agents = [await Agent.connect(endpoint), await Agent.connect(endpoint)];
  for (const { client } of agents) {
    const { tools } = await client.listTools();
    expect(tools.map(({ name }) => name)).toEqual(allTools.map(({ name }) => name));
    expect(JSON.stringify(tools).length).toBeLessThan(60_000); // every session reads it, and pays for it
  }
  await Promise.all(agents.map((agent) => agent.endSession()));
});

/**
 * Only an initialize request can open a session. `LIST` below is a valid call that needs one, so
 * the two together tell a missing session from a malformed request.
 */
const INITIALIZE = JSON.stringify({
  jsonrpc: '2.0',
  id: 1,
  method: 'initialize',
  params: { protocolVersion: '2025-06-18', capabilities: {}, clientInfo: { name: 'agent', version: '1' } },
});
const LIST = JSON.stringify({ jsonrpc: '2.0', id: 2, method: 'tools/list' });

/** Sends what no official client would; `fetch` sets its own host. */
async function send(method: string, path: string, headers: { [name: string]: string }, body = '') {
  // The promise settles once the whole body has been read, or when the request itself fails. A
  // refusal is an ordinary answer here and does not reject.
  const { promise, resolve, reject } = Promise.withResolvers<{ status?: number; text: string; session?: unknown }>();
  const accept = { Accept: 'application/json, text/event-stream', 'Content-Type': 'application/json' };
  // The headers of a case come last, so they replace the defaults, and a `Host` among them
  // replaces the one that would follow from the URL.
  const sent = request(new URL(path, endpoint), { method, headers: { ...accept, ...headers } }, async (response) => {
    let text = '';
    for await (const chunk of response) text += chunk;
    resolve({ status: response.statusCode, text, session: response.headers['mcp-session-id'] });
  });
  sent.on('error', reject).end(body);
  return promise;
}

/**
 * No session has this id, which the server answers with 404, whereas a request without the header
 * gets 400.
 */
const gone = { 'mcp-session-id': 'gone' };
// The rows also pin the order of the checks. `/mcp/` is not exactly the path, so it ends at 404,
// while `/mcp?a=1` loses its query before the comparison and gets as far as the 405 for PUT. The
// foreign host sends the same broken `{` as the row above it, yet gets 403 instead of 500, because
// the host is checked before the body is parsed.
it.each<[string, Parameters<typeof send>, number, string]>([
  ['another path', ['POST', '/mcp/', {}, INITIALIZE], 404, 'Not found'],
  ['another method', ['PUT', '/mcp?a=1', {}], 405, 'Method not allowed'],
  ['no session', ['POST', '/mcp', {}, LIST], 400, 'No valid session ID; expected an initialize request'],
  ['an ended session', ['POST', '/mcp', gone, LIST], 404, 'No valid session ID; expected an initialize request'],
  ['events without a session', ['GET', '/mcp', {}], 400, 'Invalid or missing MCP session ID'],
  ['events of an ended session', ['GET', '/mcp', gone], 404, 'Invalid or missing MCP session ID'],
  ['no JSON', ['POST', '/mcp', {}, '{'], 500, 'Internal MCP transport error'],
  ['a foreign host', ['POST', '/mcp', { Host: 'example.com' }, '{'], 403, 'Invalid Host'],
  ['a web page', ['POST', '/mcp', { Origin: 'https://example.com' }, INITIALIZE], 403, 'Invalid Origin'],
  ['a sandboxed page', ['POST', '/mcp', { Origin: 'null' }, INITIALIZE], 403, 'Invalid Origin'],
])('refuses %s', async (_case, sent, status, message) => {
  const answer = await send(...sent);
  // `toEqual` passes over an undefined `session`, but would fail if a refusal handed out a session
  // id.
  expect(answer).toEqual({ status, text: expect.stringContaining(message) });
});

it('begins a new session for an agent whose own has ended', async () => {
  const first = await send('POST', '/mcp', gone, INITIALIZE);
  expect(first).toMatchObject({ status: 200, session: expect.stringMatching(/^[\da-f-]{36}$/) });
  const session = { 'mcp-session-id': first.session as string };
  // The empty body is refused without ending the session: the DELETE that follows still finds it.
  // Only after that does the same id give 404.
  expect(await send('POST', '/mcp', session, '')).toMatchObject({ status: 400 });
  expect(await send('DELETE', '/mcp', session)).toMatchObject({ status: 200 });
  expect(await send('POST', '/mcp', session, LIST)).toMatchObject({ status: 404 });
});
