import { messageOf } from '../../shared/error-message.ts';
import { pause } from '../../shared/pause.ts';
import { SaasApiError } from '../saas/graphql-post.ts';
import { ClientCredentialsError } from './client-credentials.ts';

const MAX_RETRIES = 3;
const FIRST_WAIT_MS = 500;

/**
 * Instances say it in many ways, some with the status 200. A bare 429 may be the house number that a record was refused
 * for.
 */
export function isThrottled(error: unknown): boolean {
  const hasStatus = error instanceof SaasApiError || error instanceof ClientCredentialsError;
  if (hasStatus && error.status === 429) return true;
  return /\b(http|status)\W?(code)?\W{0,2}429\b|throttl|rate.?limit|too many requests/i.test(messageOf(error));
}

/** Asks again, each time after a longer while, as long as what went wrong may pass. */
export async function withPatience<T>(
  ask: () => Promise<T>,
  { mayPass, signal }: { mayPass: (error: unknown) => boolean; signal: AbortSignal },
): Promise<T> {
  for (let retries = 0; ; retries++) {
    try {
      return await ask();
    } catch (error) {
      if (retries === MAX_RETRIES || !mayPass(error)) throw error;
      await pause(FIRST_WAIT_MS * 2 ** retries, signal);
      if (signal.aborted) throw error;
    }
  }
}
