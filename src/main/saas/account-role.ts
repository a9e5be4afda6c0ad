import { setTimeout as sleep } from 'node:timers/promises';
import { onAuthStateChanged, setAccountRole } from '../auth/session.ts';
import { log } from '../logger.ts';
import { saasGraphql } from './client.ts';

const PROFILE_ROLE = 'query AmbletProfileRole { profile { role } }';

/**
 * Asks after each sign-in, that of the start too, and when the service knows the account by another address. A failure
 * keeps the role that is known, and is followed by another try while the account stays signed in.
 */
export function followAccountRole({ retryMs = 60_000 } = {}): void {
  let askedFor: string | undefined;
  const ask = async (email: string): Promise<void> => {
    if (await refreshAccountRole(email)) return;
    await sleep(retryMs, undefined, { ref: false });
    if (askedFor === email) await ask(email);
  };
  onAuthStateChanged(({ status, account }) => {
    const email = status === 'signed-in' ? account?.email : undefined;
    const isAsked = email === askedFor;
    askedFor = email;
    if (email !== undefined && !isAsked) void ask(email);
  });
}

/** Whether the service has answered. */
async function refreshAccountRole(email: string): Promise<boolean> {
  try {
    const { profile } = await saasGraphql<{ profile: { role: string | null } | null }>(PROFILE_ROLE);
    setAccountRole(email, profile?.role || null);
    return true;
  } catch (error) {
    log.warn('[saas] could not fetch the account role:', error);
    return false;
  }
}
