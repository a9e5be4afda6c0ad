import { onAuthStateChanged, setAccountRole } from '../auth/session.ts';
import { log } from '../logger.ts';
import { saasGraphql } from './client.ts';

const PROFILE_ROLE = 'query AmbletProfileRole { profile { role } }';

/**
 * Asks after each sign-in, that of the start too, and when the service knows the account by another address. A failure
 * keeps the role that is known.
 */
export function followAccountRole(): void {
  let askedFor: string | undefined;
  onAuthStateChanged(({ status, account }) => {
    const email = status === 'signed-in' ? account?.email : undefined;
    const isAsked = email === askedFor;
    askedFor = email;
    if (email !== undefined && !isAsked) void refreshAccountRole(email);
  });
}

async function refreshAccountRole(email: string): Promise<void> {
  try {
    const { profile } = await saasGraphql<{ profile: { role: string | null } | null }>(PROFILE_ROLE);
    setAccountRole(email, profile?.role || null);
  } catch (error) {
    log.warn('[saas] could not fetch the account role:', error);
  }
}
