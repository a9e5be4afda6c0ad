import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { Duplex } from 'node:stream';
import { EngineError } from '../engine.ts';
import { callerRules } from './callers.ts';
import { type Caller, callerOn } from './engine-calls.ts';
import { UntakenAnswers } from './untaken-answers.ts';

export const MAX_BODY = 10 * 1024 * 1024;
const PATH = '/graphql';
/** Browsers open connections before they need them, and keep them for the next request. */
const IDLE_MS = 75_000;

/** In these words on every system: callers look for them to try another port. */
const bindFailures: Record<string, string> = {
  EADDRINUSE: 'address already in use',
  EACCES: 'permission denied',
};

export interface HttpServer {
  /** Takes no new requests and settles when those under way are answered. */
  close(): Promise<void>;
}

interface Handlers {
  /** The JSON answer to a JSON body; it never fails. */
  answer(body: string, caller: Caller): Promise<string>;
  upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void;
}

/** Listens on both loopback addresses, since "localhost" may mean either. */
export async function startHttpServer(
  port: number,
  { answer, upgrade }: Handlers,
  untaken = new UntakenAnswers(),
): Promise<HttpServer> {
  const callers = callerRules(port);
  let isClosing = false;

  function handle(request: IncomingMessage, response: ServerResponse): void {
    const { headers, method } = request;
    const isAllowed = callers.isAllowed(headers);
    if (isAllowed && headers.origin !== undefined) {
      response.setHeader('Access-Control-Allow-Origin', headers.origin);
      response.setHeader('Vary', 'Origin');
    }
    if (!isAllowed) refuse(request, response, 403);
    else if (pathOf(request) !== PATH) refuse(request, response, 404);
    else if (method === 'OPTIONS') answerPreflight(request, response);
    else if (method !== 'POST') refuse(request, response.setHeader('Allow', 'POST, OPTIONS'), 405);
    else if (!/^application\/json\s*(;|$)/i.test(headers['content-type'] ?? '')) refuse(request, response, 415);
    else readBody(request, (body) => (body === null ? refuse(request, response, 413) : answerQuery(body, response)));
  }

  async function answerQuery(body: string, response: ServerResponse): Promise<void> {
    const text = await answer(body, callerOn(response));
    if (response.destroyed) return;
    if (isClosing) response.shouldKeepAlive = false;
    const bytes = Buffer.byteLength(text);
    response.writeHead(200, { 'Content-Type': 'application/json; charset=utf-8', 'Content-Length': bytes });
    response.once(
      'close',
      untaken.add(bytes, () => response.destroy()),
    );
    response.end(text);
  }

  function handleUpgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    const status = !callers.isAllowed(request.headers)
      ? '403 Forbidden'
      : pathOf(request) !== PATH
        ? '404 Not Found'
        : '';
    if (status) {
      // From here on nobody else looks after the socket: a caller who has gone would end the process.
      socket.on('error', () => {}).once('finish', () => socket.destroy());
      socket.end(`HTTP/1.1 ${status}\r\nConnection: close\r\nContent-Length: 0\r\n\r\n`);
    } else upgrade(request, socket, head);
  }

  const servers: Server[] = [];
  const closeAll = async () => {
    isClosing = true;
    await Promise.all(servers.map((server) => new Promise((resolve) => server.close(resolve))));
  };
  for (const address of ['127.0.0.1', '::1']) {
    const server = createServer({ keepAliveTimeout: IDLE_MS, headersTimeout: IDLE_MS }, handle).on(
      'upgrade',
      handleUpgrade,
    );
    try {
      await listen(server, port, address);
      servers.push(server);
    } catch (error) {
      const { code } = (error as EngineError).cause as NodeJS.ErrnoException;
      if (address === '::1' && (code === 'EADDRNOTAVAIL' || code === 'EAFNOSUPPORT')) continue;
      await closeAll();
      throw error;
    }
  }
  return { close: closeAll };
}

function listen(server: Server, port: number, address: string): Promise<void> {
  return new Promise((resolve, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) => {
      const place = address.includes(':') ? `[${address}]` : address;
      const reason = bindFailures[error.code ?? ''] ?? error.code;
      reject(new EngineError(`listen tcp ${place}:${port}: bind: ${reason}`, { cause: error }));
    });
    server.listen({ port, host: address, ipv6Only: true }, () => {
      server.removeAllListeners('error');
      resolve();
    });
  });
}

/** Gives null for a body that is too long. It is read to its end all the same: a caller who still sends hears no answer. */
function readBody(request: IncomingMessage, onBody: (body: string | null) => void): void {
  let chunks: Buffer[] = [];
  let size = 0;
  request.on('data', (chunk: Buffer) => {
    size += chunk.length;
    if (size <= MAX_BODY) chunks.push(chunk);
    else chunks = [];
  });
  request.on('end', () => {
    onBody(size > MAX_BODY ? null : (chunks.length === 1 ? chunks[0]! : Buffer.concat(chunks)).toString('utf8'));
  });
}

function answerPreflight({ headers }: IncomingMessage, response: ServerResponse): void {
  response.setHeader('Access-Control-Allow-Methods', 'POST, OPTIONS');
  const requested = headers['access-control-request-headers'];
  // The console sends headers of the user's choice.
  if (requested !== undefined) response.setHeader('Access-Control-Allow-Headers', requested);
  if (headers['access-control-request-private-network'] === 'true') {
    response.setHeader('Access-Control-Allow-Private-Network', 'true');
  }
  response.setHeader('Access-Control-Max-Age', '7200');
  response.writeHead(204).end();
}

function refuse(request: IncomingMessage, response: ServerResponse, status: number): void {
  request.resume();
  response.writeHead(status, { 'Content-Length': 0 }).end();
}

function pathOf({ url = '' }: IncomingMessage): string {
  return url.split('?', 1)[0]!;
}
