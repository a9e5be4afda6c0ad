/*
 * Routes each HTTP request to the transport of its session, found by the session header, and opens
 * a session when an initialize request comes without a known one. Each response is followed by the
 * session's presence before the transport handles it, so its closing is noticed however the
 * handling ends.
 */
import { randomUUID } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';
import {
  localhostHostValidation,
  localhostOriginValidation,
  NodeStreamableHTTPServerTransport,
} from '@modelcontextprotocol/node';
import { isInitializeRequest } from '@modelcontextprotocol/server';
import { clearAgentStatusFor } from './agent-status.ts';
import { writeJsonError } from './json-error.ts';
import { Presence } from './presence.ts';
import { createMcpServer } from './server.ts';

interface Session {
  transport: NodeStreamableHTTPServerTransport;
  agent: Presence;
}

/** Those that are open. An agent that goes away without a word keeps its own until the server stops. */
const sessions = new Map<string, Session>();

const isHostAllowed = localhostHostValidation();
const isOriginAllowed = localhostOriginValidation();

/** Answers all others with a refusal. Agents send no origin; a web page can't leave it out. */
export const isFromThisComputer = (request: IncomingMessage, response: ServerResponse): boolean =>
  isHostAllowed(request, response) && isOriginAllowed(request, response);

export async function handleSessionRequest(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const sessionId = request.headers['mcp-session-id'];
  const openSession = () => (typeof sessionId === 'string' ? sessions.get(sessionId) : undefined);
  // The one answer after which agents begin a new session by themselves, as after a restart of the program.
  const refusal = sessionId === undefined ? 400 : 404;

  if (request.method !== 'POST') {
    const session = openSession();
    // Only a GET holds the stream of events open; having had one shortens the wait before the
    // agent is given up.
    session?.agent.follow(response, { isStream: request.method === 'GET' });
    if (session) await session.transport.handleRequest(request, response);
    else writeJsonError(response, refusal, 'Invalid or missing MCP session ID');
    return;
  }
  // Reading uses up the request, so the parsed body is handed on to the transport. The session is
  // looked up afterwards, as it may have closed while the body arrived.
  const body = await readJsonBody(request);
  const session = openSession() ?? (isInitializeRequest(body) ? await openNewSession() : undefined);
  session?.agent.follow(response);
  if (session) await session.transport.handleRequest(request, response, body);
  else writeJsonError(response, refusal, 'No valid session ID; expected an initialize request');
}

async function readJsonBody(request: IncomingMessage): Promise<unknown> {
  const body = await text(request);
  // An empty body is no initialize request, so without a session it is refused; malformed JSON
  // rejects instead.
  return body === '' ? undefined : JSON.parse(body);
}

async function openNewSession(): Promise<Session> {
  const agent = new Presence(() => clearAgentStatusFor(transport.sessionId));
  const transport = new NodeStreamableHTTPServerTransport({
    sessionIdGenerator: randomUUID,
    // The id exists only once the initialize request is handled, so until then the session isn't
    // in the map.
    onsessioninitialized: (sessionId) => void sessions.set(sessionId, { transport, agent }),
  });
  // Closing also gives the agent up, which clears its status without waiting for the timers.
  transport.onclose = () => {
    if (transport.sessionId !== undefined) sessions.delete(transport.sessionId);
    agent.giveUp();
  };
  await createMcpServer(agent).connect(transport);
  return { transport, agent };
}

export async function closeAllMcpSessions(): Promise<void> {
  // Copied before the map is emptied, so that new requests find no session while these close. One
  // that fails to close doesn't keep the others from it.
  const open = [...sessions.values()];
  sessions.clear();
  await Promise.allSettled(open.map(({ transport }) => transport.close()));
}
