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
import { writeJsonError } from './http.ts';
import { createMcpServer } from './server.ts';

/** The open sessions. An agent that goes away without a word keeps its own until the server stops. */
const transports = new Map<string, NodeStreamableHTTPServerTransport>();

const isHostAllowed = localhostHostValidation();
const isOriginAllowed = localhostOriginValidation();

/** Answers all others with a refusal. Agents send no origin; a web page can't leave it out. */
export const isFromThisComputer = (request: IncomingMessage, response: ServerResponse): boolean =>
  isHostAllowed(request, response) && isOriginAllowed(request, response);

export async function handleSessionRequest(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const sessionId = request.headers['mcp-session-id'];
  const openSession = () => (typeof sessionId === 'string' ? transports.get(sessionId) : undefined);
  // The one answer after which agents begin a new session by themselves, as after a restart of the program.
  const refusal = sessionId === undefined ? 400 : 404;

  if (request.method !== 'POST') {
    const transport = openSession();
    if (transport) await transport.handleRequest(request, response);
    else writeJsonError(response, refusal, 'Invalid or missing MCP session ID');
    return;
  }
  const body = await readJsonBody(request);
  const transport = openSession() ?? (isInitializeRequest(body) ? await openNewSession() : undefined);
  if (transport) await transport.handleRequest(request, response, body);
  else writeJsonError(response, refusal, 'No valid session ID; expected an initialize request');
}

async function readJsonBody(request: IncomingMessage): Promise<unknown> {
  const body = await text(request);
  return body === '' ? undefined : JSON.parse(body);
}

async function openNewSession(): Promise<NodeStreamableHTTPServerTransport> {
  const transport = new NodeStreamableHTTPServerTransport({
    sessionIdGenerator: randomUUID,
    onsessioninitialized: (sessionId) => void transports.set(sessionId, transport),
  });
  transport.onclose = () => {
    if (transport.sessionId === undefined) return;
    transports.delete(transport.sessionId);
    clearAgentStatusFor(transport.sessionId);
  };
  await createMcpServer().connect(transport);
  return transport;
}

export async function closeAllMcpSessions(): Promise<void> {
  const open = [...transports.values()];
  transports.clear();
  await Promise.allSettled(open.map((transport) => transport.close()));
}
