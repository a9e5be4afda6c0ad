import type { ConfigSync } from '../../shared/config-sync.ts';
import type { ExternalState } from '../../shared/external-state.ts';
import { isUnmanagedProfileId } from '../../shared/profile-ids.ts';
import { isAdminAccount, type SaasInstance } from '../../shared/saas-account.ts';
import { getAuthState, onAuthStateChanged } from '../auth/session.ts';
import { fetchInstanceConfig } from '../external/config-sync.ts';
import { externalConnection } from '../external/external-connection.ts';
import { log } from '../logger.ts';
import { persistence } from '../persistence/index.ts';
import { renameInstance } from '../saas/instances.ts';
import { deactivateEngine } from './profiles.ts';
import { notifyProfilesChanged } from './profiles-changed.ts';

/** Takes the place of the local engine at once: whatever is activated while that one stops is newer, and holds. */
export async function connectExternalInstance(id: string): Promise<ExternalState> {
  const [state] = await Promise.all([externalConnection.connect(id), deactivateEngine()]);
  return state;
}

/** Connects to the instance of last time, as far as whoever is signed in may. */
export async function restoreExternalConnection(): Promise<void> {
  const id = persistence.getActiveExternalInstanceId();
  if (id === null) return;
  const { status, account } = getAuthState();
  if (!isUnmanagedProfileId(id) && status !== 'signed-in') {
    log.info('[external] not restoring the previous connection: nobody is signed in');
    externalConnection.disconnect();
  } else if (persistence.isAttachedInstance(id) && !isAdminAccount(account)) {
    log.info(`[external] not restoring attached instance ${id}: the account is not an admin`);
    externalConnection.disconnect();
  } else {
    await connectExternalInstance(id);
  }
}

/** A cloud instance goes with the account; a deployment that the user runs doesn't depend on it. */
export function disconnectAfterSignOut(): void {
  onAuthStateChanged(({ status }) => {
    const { instance } = externalConnection.getState();
    if (status === 'signed-out' && instance?.origin !== 'unmanaged') externalConnection.disconnect();
  });
}

export async function renameExternalInstance(id: string, name: string): Promise<SaasInstance> {
  const renamed = await renameInstance(id, name);
  externalConnection.rename(id, renamed.name);
  notifyProfilesChanged({ renamedInstance: { id, name: renamed.name } });
  return renamed;
}

/** Reads an instance's configuration anew, whether or not it is connected. Fails when no half of it can be read. */
export async function resyncInstanceConfigs(id: string): Promise<ConfigSync> {
  const change = await fetchInstanceConfig(id);
  externalConnection.applyConfig(id, change);
  if (change.failure !== undefined) throw new Error(change.failure);
  return change.sync;
}
