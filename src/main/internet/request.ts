import { once } from 'node:events';
import http from 'node:http';
import https from 'node:https';
import { pipeline } from 'node:stream';
import { createGunzip } from 'node:zlib';
import { messageOf } from '../../shared/error-message.ts';
import { USER_AGENT } from '../service-settings.ts';
import { heedCompanyProxy } from './company-proxy.ts';

// The one way to whatever runs elsewhere, for every thread. Only the engine on this computer is asked without it.

heedCompanyProxy(process.env);

const TIMEOUT_MS = 30_000;
const MAX_BYTES = 16 * 1024 * 1024;

interface RequestOptions {
  headers?: Record<string, string>;
  /** Makes it a POST: of a form, or else of JSON. */
  body?: URLSearchParams | object;
  /** A cancelled request throws the signal's reason. */
  signal?: AbortSignal;
  timeoutMs?: number;
}

/**
 * Why there is no answer. It can be logged and shown as it is: it holds nothing of the request, whose address, headers
 * and body may all carry secrets, and nothing of the answer.
 */
export class RequestError extends Error {
  override readonly name = 'RequestError';
  readonly code: 'no-answer' | 'too-large';

  constructor(code: RequestError['code'], message: string) {
    super(message);
    this.code = code;
  }
}

/**
 * Gives the whole answer, also that of a refusal. It is sent once: what may reach the service again goes through
 * `withRetries`. A change that must not be given up while it may still happen takes a `timeoutMs` of its own.
 */
export async function request(
  address: string,
  { maxBytes = MAX_BYTES, ...options }: RequestOptions & { maxBytes?: number } = {},
): Promise<Response> {
  const { signal, timeoutMs = TIMEOUT_MS } = options;
  // Ends with the request: one of `AbortSignal.timeout` would stay in memory for its whole time, 100,000 of an import.
  const limit = new AbortController();
  const timer = setTimeout(() => limit.abort(), timeoutMs);
  try {
    const response = await (options.body ? post : send)(address, options, limit.signal);
    const pieces: Uint8Array[] = [];
    let size = 0;
    for await (const piece of response.body ?? []) {
      size += piece.length;
      if (size > maxBytes) throw new RequestError('too-large', `the answer is larger than ${maxBytes} bytes`);
      pieces.push(piece);
    }
    const { status, headers } = response;
    return new Response(size > 0 ? Buffer.concat(pieces) : null, { status, headers });
  } catch (error) {
    signal?.throwIfAborted();
    throw limit.signal.aborted
      ? new RequestError('no-answer', `no whole answer within ${timeoutMs / 1000} s`)
      : explained(error);
  } finally {
    clearTimeout(timer);
  }
}

/** For answers of any size: it gives them as they come. `timeoutMs` is how long the service may be silent. */
export async function requestStream(address: string, options: RequestOptions = {}): Promise<Response> {
  const { signal, timeoutMs = TIMEOUT_MS } = options;
  const silence = new AbortController();
  /** Counts only while somebody waits for the service: who reads may take any time between two pieces. */
  async function awaited<T>(step: Promise<T>): Promise<T> {
    const timer = setTimeout(() => silence.abort(), timeoutMs);
    try {
      return await step;
    } catch (error) {
      signal?.throwIfAborted();
      throw silence.signal.aborted
        ? new RequestError('no-answer', `silent for ${timeoutMs / 1000} s`)
        : explained(error);
    } finally {
      clearTimeout(timer);
    }
  }

  const response = await awaited(send(address, options, silence.signal));
  const reader = response.body?.getReader();
  if (!reader) return response;
  const body = new ReadableStream<Uint8Array>({
    async pull(pieces) {
      const { done, value } = await awaited(reader.read());
      if (done) pieces.close();
      else pieces.enqueue(value);
    },
    cancel: (reason) => reader.cancel(reason),
  });
  return new Response(body, response);
}

interface Message {
  url: URL;
  headers: Headers;
  /** Makes it a POST. */
  text?: string;
}

function messageFor(address: string, { headers: given, body }: RequestOptions): Message {
  try {
    const url = new URL(address);
    const headers = new Headers({ 'user-agent': USER_AGENT, ...given });
    if (url.username || url.password || !/^https?:$/.test(url.protocol)) throw new Error('not sent');
    if (!body) return { url, headers };
    if (body instanceof URLSearchParams) {
      if (!headers.has('content-type')) headers.set('content-type', 'application/x-www-form-urlencoded;charset=UTF-8');
      return { url, headers, text: String(body) };
    }
    headers.set('content-type', 'application/json');
    return { url, headers, text: JSON.stringify(body) };
  } catch {
    // The platform's error quotes what it can't send.
    throw new RequestError('no-answer', 'its address or one of its headers can’t be sent');
  }
}

const eitherOf = (limit: AbortSignal, signal: AbortSignal | undefined) =>
  signal ? AbortSignal.any([signal, limit]) : limit;

async function send(address: string, options: RequestOptions, limit: AbortSignal): Promise<Response> {
  const { url, headers, text } = messageFor(address, options);
  return fetch(url, {
    headers,
    ...(text !== undefined && { method: 'POST', body: text }),
    // Neither keys nor data travel on to wherever a service points.
    redirect: text !== undefined || headers.has('authorization') ? 'manual' : 'follow',
    signal: eitherOf(limit, options.signal),
  });
}

/**
 * Without `fetch`, which takes three times as long for a message, and leaves so much behind in memory that an import of
 * 100,000 records would hold up the main process again and again. It follows nobody elsewhere.
 */
async function post(address: string, options: RequestOptions, limit: AbortSignal) {
  const { url, headers, text = '' } = messageFor(address, options);
  const message = (url.protocol === 'https:' ? https : http).request(url, {
    method: 'POST',
    headers: {
      ...Object.fromEntries(headers),
      'content-length': Buffer.byteLength(text),
      'accept-encoding': 'gzip',
    },
    signal: eitherOf(limit, options.signal),
  });
  const answered = once(message, 'response') as Promise<[http.IncomingMessage]>;
  // What goes wrong from then on, the answer tells.
  message.on('error', () => {});
  message.end(text);
  const [answer] = await answered;
  const isPacked = answer.headers['content-encoding'] === 'gzip';
  const body: AsyncIterable<Uint8Array> = isPacked ? pipeline(answer, createGunzip(), () => {}) : answer;
  return { status: answer.statusCode ?? 0, headers: new Headers(answer.headers as Record<string, string>), body };
}

/** A failed connection is told as "fetch failed"; its cause knows more, and also holds pieces of broken answers. */
function explained(error: unknown): RequestError {
  if (error instanceof RequestError) return error;
  const cause = (error as Error).cause ?? error;
  return new RequestError('no-answer', messageOf(cause) || (cause as NodeJS.ErrnoException).code || 'no answer');
}
