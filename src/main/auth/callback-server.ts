import { once } from 'node:events';
import { createServer, type Server, type ServerResponse } from 'node:http';
import { log } from '../logger.ts';
import { checkPortFree } from '../vandrel/ports.ts';
import { renderCallbackPage } from './callback-page.ts';
import { AuthFlowError } from './errors.ts';

/** What "localhost" stands for: browsers ask the second one first. */
const LOOPBACK = ['127.0.0.1', '::1'];

interface Options {
  /** As they are registered with the service; the first one whose port is free is taken. */
  redirectUris: readonly string[];
  /** Comes back with the answer, and proves that it is the answer to this sign-in. */
  state: string;
  timeoutMs: number;
  /** Ends the wait with its reason. */
  signal: AbortSignal;
}

export interface CallbackListener {
  redirectUri: string;
  code: Promise<string>;
  /** Lets go of the port, and of the browser: it waits for its answer until it is known how the sign-in has ended. */
  end(isSignedIn: boolean): void;
}

/** Waits for the browser to bring the answer of the sign-in service to this computer. */
export async function listenForCallback(options: Options): Promise<CallbackListener> {
  const { redirectUris, state, timeoutMs, signal } = options;
  const { promise: code, resolve, reject } = Promise.withResolvers<string>();
  // The sign-in may end before anybody waits for the code.
  code.catch(() => {});
  let browser: ServerResponse | undefined;

  const servers = LOOPBACK.map(() =>
    createServer((request, response) => {
      // Whatever runs on this computer may ask, and for paths that no address can have.
      const query = new URLSearchParams(request.url?.replace(/^[^?]*/, ''));
      const error = query.get('error');
      // Browsers look for a page icon, too.
      if (browser || (!query.has('code') && error === null)) {
        response.writeHead(404, { 'content-type': 'text/plain', connection: 'close' }).end('Not found');
        return;
      }
      browser = response;
      for (const server of servers) server.close();
      if (query.get('state') !== state) reject(new AuthFlowError('unknown', 'callback state mismatch', 'state'));
      else if (error === null) resolve(query.get('code') ?? '');
      else {
        const reason = error === 'access_denied' ? 'denied' : 'unknown';
        reject(new AuthFlowError(reason, error, query.get('error_description') ?? undefined));
      }
    }),
  );
  const redirectUri = await listenOnFirstFree(redirectUris, servers);
  log.info(`[auth] waiting for the sign-in callback on ${redirectUri}`);

  const timer = setTimeout(
    () => reject(new AuthFlowError('timeout', 'timed out waiting for the browser callback')),
    timeoutMs,
  ).unref();
  signal.addEventListener('abort', () => reject(signal.reason));

  return {
    redirectUri,
    code,
    end(isSignedIn) {
      clearTimeout(timer);
      const closeAll = () => {
        for (const server of servers) {
          server.close();
          server.closeAllConnections();
        }
      };
      if (!browser || browser.destroyed) return closeAll();
      const page = renderCallbackPage(isSignedIn);
      browser
        .writeHead(isSignedIn ? 200 : 400, {
          'content-type': 'text/html; charset=utf-8',
          'content-length': Buffer.byteLength(page),
          'cache-control': 'no-store',
          connection: 'close',
        })
        .end(page, closeAll);
    },
  };
}

async function listenOnFirstFree(redirectUris: readonly string[], servers: readonly Server[]): Promise<string> {
  const ports: number[] = [];
  for (const redirectUri of redirectUris) {
    const port = Number(new URL(redirectUri).port || 80);
    ports.push(port);
    if (!(await checkPortFree(port))) continue;
    await listen(port, servers);
    return redirectUri;
  }
  throw new AuthFlowError('port-in-use', 'no registered callback port is free', ports.join(', '));
}

async function listen(port: number, servers: readonly Server[]): Promise<void> {
  for (const [at, server] of servers.entries()) {
    try {
      await once(server.listen(port, LOOPBACK[at]), 'listening');
    } catch (error) {
      // Systems without IPv6 have no such address.
      if (at > 0 && (error as NodeJS.ErrnoException).code !== 'EADDRINUSE') continue;
      for (const open of servers) open.close();
      throw error;
    }
  }
}
