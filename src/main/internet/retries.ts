import { setTimeout as sleep } from 'node:timers/promises';
import { RequestError } from './request.ts';

const MAX_RETRIES = 2;
const BACKOFF_START_MS = 500;
const BACKOFF_MAX_MS = 5_000;
const RETRY_AFTER_CAP_MS = 60_000;

export const isRetryable = (status: number) => status === 408 || status === 429 || status >= 500;

/** The header holds seconds or a date. */
export function parseRetryAfter(value: string | null, now: number): number | undefined {
  if (!value?.trim()) return undefined;
  const seconds = Number(value);
  const waitMs = Number.isNaN(seconds) ? Date.parse(value) - now : seconds * 1000;
  return Number.isNaN(waitMs) ? undefined : Math.max(0, waitMs);
}

/**
 * Asks again while the service is busy or doesn't answer, and gives what the last attempt gave. An attempt without an
 * answer may have reached the service all the same: this is for reads, never for changes.
 */
export async function withRetries(attempt: () => Promise<Response>, signal: AbortSignal): Promise<Response> {
  let backoffMs = BACKOFF_START_MS;
  for (let retriesLeft = MAX_RETRIES; ; retriesLeft--) {
    let retryAfter: string | null = null;
    try {
      const response = await attempt();
      if (retriesLeft === 0 || !isRetryable(response.status)) return response;
      retryAfter = response.headers.get('retry-after');
    } catch (error) {
      if (retriesLeft === 0 || !(error instanceof RequestError) || error.code === 'too-large') throw error;
    }
    const waitMs = Math.min(parseRetryAfter(retryAfter, Date.now()) ?? backoffMs, RETRY_AFTER_CAP_MS);
    await sleep(waitMs, undefined, { signal });
    backoffMs = Math.min(backoffMs * 2, BACKOFF_MAX_MS);
  }
}
