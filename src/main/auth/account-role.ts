import { log } from '../logger.ts';
import { saasGraphql } from '../saas/client.ts';
import { onAuthStateChanged, setAccountRole } from './session.ts';

const PROFILE_ROLE = 'query AmbletProfileRole { profile { role } }';

/** Asks after each sign-in, that of the start too. A failure keeps the role that is known. */
export function followAccountRole(): void {
  let wasSignedIn = false;
  onAuthStateChanged(({ status, account }) => {
    const hasSignedIn = status === 'signed-in' && !wasSignedIn;
    wasSignedIn = status === 'signed-in';
    if (hasSignedIn && account) void refreshAccountRole(account.email);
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
