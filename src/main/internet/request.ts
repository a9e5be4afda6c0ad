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
 * `withRetries`. A change that must not be given up while it may still happen takes a `timeoutMs` of its own; after five
 * minutes without a byte the platform ends it in any case.
 */
export async function request(
  address: string,
  { maxBytes = MAX_BYTES, ...options }: RequestOptions & { maxBytes?: number } = {},
): Promise<Response> {
  const { signal, timeoutMs = TIMEOUT_MS } = options;
  const limit = AbortSignal.timeout(timeoutMs);
  try {
    const response = await send(address, options, limit);
    const pieces: Uint8Array[] = [];
    let size = 0;
    for await (const piece of response.body ?? []) {
      size += piece.length;
      if (size > maxBytes) throw new RequestError('too-large', `the answer is larger than ${maxBytes} bytes`);
      pieces.push(piece);
    }
    return new Response(size > 0 ? Buffer.concat(pieces) : null, response);
  } catch (error) {
    signal?.throwIfAborted();
    throw limit.aborted
      ? new RequestError('no-answer', `no whole answer within ${timeoutMs / 1000} s`)
      : explained(error);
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

function send(address: string, { headers, body, signal }: RequestOptions, limit: AbortSignal): Promise<Response> {
  const isForm = body instanceof URLSearchParams;
  let message: Request;
  try {
    const allHeaders = new Headers({ 'user-agent': USER_AGENT, ...headers });
    if (body && !isForm) allHeaders.set('content-type', 'application/json');
    message = new Request(address, {
      headers: allHeaders,
      ...(body && { method: 'POST', body: isForm ? body : JSON.stringify(body) }),
      // Neither keys nor data travel on to wherever a service points.
      redirect: body || allHeaders.has('authorization') ? 'manual' : 'follow',
    });
  } catch {
    // The platform's error quotes what it can't send.
    throw new RequestError('no-answer', 'its address or one of its headers can’t be sent');
  }
  // Not as a part of the message: the platform would forget it there with the next garbage collection, and wait for ever.
  return fetch(message, { signal: signal ? AbortSignal.any([signal, limit]) : limit });
}

/** A failed connection is told as "fetch failed"; its cause knows more, and also holds pieces of broken answers. */
function explained(error: unknown): RequestError {
  if (error instanceof RequestError) return error;
  const cause = (error as Error).cause ?? error;
  return new RequestError('no-answer', messageOf(cause) || (cause as NodeJS.ErrnoException).code || 'no answer');
}
