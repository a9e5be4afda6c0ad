import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from './devtools-connection.ts';

export interface ServedResource {
  status?: number;
  type: string;
  body: Uint8Array | string;
  headers?: Record<string, string>;
}

/** The page's own address: made up, so that it needs no port and stays the same from start to start. */
export const APP_ORIGIN = 'https://workbench.invalid';

// The page speaks with nothing but itself and the local engine.
export const CONTENT_SECURITY_POLICY = [
  "default-src 'none'",
  "script-src 'self'",
  "worker-src 'self' blob:",
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data: blob: avatar:",
  "font-src 'self' data:",
  "connect-src 'self' blob: data: http://localhost:* ws://localhost:* http://127.0.0.1:* ws://127.0.0.1:*",
  "base-uri 'none'",
  "form-action 'none'",
].join('; ');

function responseHeaders({ type, headers }: ServedResource): Protocol.Fetch.HeaderEntry[] {
  const all: Record<string, string> = { 'content-type': type, 'cache-control': 'no-store', ...headers };
  if (type.startsWith('text/html')) all['content-security-policy'] = CONTENT_SECURITY_POLICY;
  return Object.entries(all).map(([name, value]) => ({ name, value }));
}

export interface ServingOptions {
  /** The made-up origin, or that of a development server, which answers for itself except under the paths below. */
  origin: string;
  serve(url: URL): Promise<ServedResource>;
  log(message: string): void;
}

/** Answers what the page asks of its own origin, and keeps every foreign document out of the window. */
export async function servePage(page: DevToolsSession, { origin, serve, log }: ServingOptions): Promise<void> {
  const isServed = (url: URL) =>
    url.protocol === 'avatar:' || (url.origin === origin && (origin === APP_ORIGIN || url.pathname.startsWith('/.')));

  page.on('Fetch.requestPaused', async ({ requestId, request, resourceType }) => {
    const url = new URL(request.url);
    try {
      if (isServed(url)) {
        const resource = await serve(url).catch((error: unknown) => {
          log(`could not serve ${request.url}: ${error}`);
          return { status: 500, type: 'text/plain', body: '' };
        });
        await page.send('Fetch.fulfillRequest', {
          requestId,
          responseCode: resource.status ?? 200,
          responseHeaders: responseHeaders(resource),
          body: Buffer.from(resource.body).toString('base64'),
        });
      } else if (resourceType === 'Document' && url.origin !== origin) {
        await page.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      } else {
        await page.send('Fetch.continueRequest', { requestId });
      }
    } catch {
      // The page has left, and its requests with it.
    }
  });
  await page.send('Fetch.enable', {
    patterns: [
      { urlPattern: origin === APP_ORIGIN ? `${origin}/*` : `${origin}/.*` },
      { urlPattern: 'avatar:*' },
      { urlPattern: '*', resourceType: 'Document' },
    ],
  });
}
