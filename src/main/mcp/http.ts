import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { messageOf } from '../../shared/error-message.ts';
import { log } from '../logger.ts';
import { writeJsonError } from './json-error.ts';
import { setMcpState } from './state.ts';

const MCP_PATH = '/mcp';
const LOOPBACK_HOST = '127.0.0.1';
/** Agents think between two calls, and lose the one that they send just as their idle connection is closed. */
const IDLE_MS = 75_000;

interface Listener {
  server: Server;
  /** Resolves once it listens or has failed. */
  started: Promise<void>;
}

let listener: Listener | undefined;
let sessions: Promise<typeof import('./sessions.ts')> | undefined;
/** The protocol's library takes a tenth of a second to load: only the first agent waits for it, not the page at start. */
function loadSessions() {
  sessions ??= import('./sessions.ts');
  return sessions;
}

export const isListening = (): boolean => listener?.server.listening ?? false;

/** The state tells how it goes; a listener that exists already is left alone. */
export function startListener(port: number): void {
  if (listener) return;
  const server = createServer(
    { keepAliveTimeout: IDLE_MS },
    (request, response) => void handleMcpHttpRequest(request, response),
  );
  const { promise: started, resolve } = Promise.withResolvers<void>();
  const current = { server, started };
  listener = current;
  setMcpState({ status: 'starting', error: undefined });

  const fail = (error: NodeJS.ErrnoException) => {
    resolve();
    if (listener !== current) return;
    listener = undefined;
    server.close();
    if (error.code === 'EADDRINUSE') {
      log.warn(`[mcp] port ${port} is already in use — another Amblet instance or process holds it`);
      setMcpState({ status: 'port-conflict', endpoint: undefined, error: `Port ${port} is already in use` });
    } else {
      log.error('[mcp] listener error:', error);
      setMcpState({ status: 'error', endpoint: undefined, error: messageOf(error) });
    }
  };
  server.on('error', fail);
  server.once('listening', () => {
    resolve();
    if (listener !== current) return;
    // With 0 the system has chosen one.
    const { port: opened } = server.address() as AddressInfo;
    const endpoint = `http://${LOOPBACK_HOST}:${opened}${MCP_PATH}`;
    log.info(`[mcp] listening on ${endpoint}`);
    setMcpState({ status: 'running', port: opened, endpoint, error: undefined });
  });
  try {
    server.listen(port, LOOPBACK_HOST);
  } catch (error) {
    fail(error as Error); // a port that can't be one, from a settings file that was edited by hand
  }
}

export async function stopListener(): Promise<void> {
  const stopped = listener;
  listener = undefined;
  if (!stopped) return;
  // One that is still starting can't be closed, and would hold the port from then on.
  await stopped.started;
  await (await sessions)?.closeAllMcpSessions();
  if (!stopped.server.listening) return;
  const closed = once(stopped.server, 'close');
  stopped.server.close();
  // Else an agent that never ends its request would keep the program from quitting.
  stopped.server.closeAllConnections();
  await closed;
}

async function handleMcpHttpRequest(request: IncomingMessage, response: ServerResponse): Promise<void> {
  try {
    if (request.url?.split('?')[0] !== MCP_PATH) {
      writeText(response, 404, 'Not found');
      return;
    }
    const { handleSessionRequest, isFromThisComputer } = await loadSessions();
    // Before anything of it is read: any web page that the user opens can send requests here.
    if (!isFromThisComputer(request, response)) return;
    if (request.method !== 'POST' && request.method !== 'GET' && request.method !== 'DELETE') {
      writeText(response, 405, 'Method not allowed');
      return;
    }
    await handleSessionRequest(request, response);
  } catch (error) {
    log.error('[mcp] request handling failed:', error);
    if (!response.headersSent) writeJsonError(response, 500, 'Internal MCP transport error');
  }
}

function writeText(response: ServerResponse, status: number, text: string): void {
  response.writeHead(status, { 'Content-Type': 'text/plain' }).end(text);
}
