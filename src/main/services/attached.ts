import { join } from 'node:path';
import { messageOf } from '../../shared/error-message.ts';
import type { ExternalState } from '../../shared/external-state.ts';
import { mapWithPool } from '../../shared/pool.ts';
import { externalStorageKey, isSaasInstanceId } from '../../shared/profile-ids.ts';
import type { SaasInstance } from '../../shared/saas-account.ts';
import { track } from '../analytics.ts';
import { getAuthState } from '../auth/session.ts';
import { externalConnection } from '../external/external-connection.ts';
import { endImportsInto } from '../external/running-imports.ts';
import { log } from '../logger.ts';
import { persistence } from '../persistence/index.ts';
import { finishedBeforeQuit } from '../quit.ts';
import { saasConfigured } from '../saas/client.ts';
import { getInstance, listInstances } from '../saas/instances.ts';
import { externalInstanceDir } from '../vandrel/profile-dirs.ts';
import { connectExternalInstance } from './external.ts';
import { showInDemoMode } from './profiles.ts';
import { notifyProfilesChanged } from './profiles-changed.ts';
import { removeFolder } from './screening-lists/stored-lists.ts';

// Cloud instances of other accounts, which a platform administrator attaches by their ids. The instances themselves
// never change by that.

const RESOLVE_CONCURRENCY = 4;

/** Nothing is known of it, which is not the same as "not deployed". It is listed so that it can be detached. */
const unreadableInstance = (id: string): SaasInstance => ({
  id,
  name: id,
  hosting: 'managed',
  state: '',
  apiUrl: '',
  attached: true,
  unreadable: true,
});

/** Never fails. */
export async function listAttachedInstances(): Promise<SaasInstance[]> {
  if (!saasConfigured) return [];
  return mapWithPool(persistence.listAttachedInstances(), RESOLVE_CONCURRENCY, async (id) => {
    const instance = await getInstance(id).catch((error) => {
      log.info(`[saas] could not read attached instance ${id}: ${messageOf(error)}`);
      return null;
    });
    return instance ?? unreadableInstance(id);
  });
}

/** Nobody asks whether there is such an instance: what the connection comes to tells it. */
export async function attachInstance(typedId: string): Promise<{ id: string; state: ExternalState }> {
  const id = typedId.trim();
  if (!isSaasInstanceId(id)) throw new Error(`not a Vandrel instance id: ${JSON.stringify(typedId)}`);
  if (persistence.isAttachedInstance(id)) throw new Error(`instance ${id} is already attached`);
  persistence.addAttachedInstance(id);
  showInDemoMode(externalStorageKey(id));
  track('Profile Created', { useCase: 'external-attached' });
  notifyProfilesChanged();
  return { id, state: await connectExternalInstance(id) };
}

/** Also where nobody can tell: what is deleted is gone for good. */
async function isAmongOwn(id: string): Promise<boolean> {
  if (getAuthState().status !== 'signed-in') return true;
  const own = await listInstances().catch(() => null);
  return !own || own.some((instance) => instance.id === id);
}

/** What was chosen for its fields stays, and so does its configuration: attached again, it looks the same. */
export const detachInstance = finishedBeforeQuit(async (id: string): Promise<void> => {
  if (!persistence.isAttachedInstance(id)) throw new Error(`instance ${JSON.stringify(id)} is not attached`);
  // Also from one that failed: "Try Again" would look for it among the account's own instances.
  if (persistence.getActiveExternalInstanceId() === id) externalConnection.disconnect();
  // One of the account's own stays among the profiles, with all that the user has made for it.
  const isLeaving = !(await isAmongOwn(id));
  // The entry goes after them: a program that is killed before it shows what is left to remove.
  if (isLeaving) {
    endImportsInto(id);
    await removeFolder(join(externalInstanceDir(id), 'screening')).catch((error) =>
      log.warn(`[external] could not remove the screening lists of ${id}:`, error),
    );
  }
  persistence.removeAttachedInstance(id);
  if (isLeaving) persistence.clearProfileData(externalStorageKey(id));
  notifyProfilesChanged();
});
