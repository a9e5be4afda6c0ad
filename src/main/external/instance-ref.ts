/*
 * Turns a profile or instance id into a reference to an instance, or into an error that says why
 * there is none. An id of an unmanaged profile is answered from persistence without a request; for
 * other ids findUnmanaged gives null, which leaves them to the cloud lookup. Both lookups answer
 * in one shape, in which instance and error can be set together.
 */
import type { ExternalError, ExternalInstanceRef } from '../../shared/external-state.ts';
import type { UnmanagedProfile } from '../../shared/ipc-contracts/self-run-profiles.ts';
import { isUnmanagedProfileId } from '../../shared/profile-ids.ts';
import { hasClientCredentials } from '../../shared/profile-tags.ts';
import { isDeployed } from '../../shared/saas-account.ts';
import { log } from '../logger.ts';
import { persistence } from '../persistence/index.ts';
import { resolveSaasInstance } from '../saas/instances.ts';
import { classifyExternalError } from './classify-error.ts';

export interface ResolvedInstance {
  /** Also of one that is known and can't be reached. */
  instance?: ExternalInstanceRef;
  error?: ExternalError;
}

/** A deployment that the user runs is known at once; a cloud instance is asked for. */
export function findUnmanaged(id: string): ResolvedInstance | null {
  if (!isUnmanagedProfileId(id)) return null;
  const profile = persistence.getUnmanagedProfile(id);
  return profile
    ? { instance: unmanagedRefOf(profile) }
    : { error: { code: 'not-found', detail: `no unmanaged profile ${id}` } };
}

/** Never fails. */
export async function findCloudInstance(id: string): Promise<ResolvedInstance> {
  try {
    const found = await resolveSaasInstance(id);
    if (!found) {
      // The account is mentioned only for an instance that isn't attached, so that the detail
      // doesn't tie an attached one to it.
      const where = persistence.isAttachedInstance(id) ? '' : ' on this account';
      return { error: { code: 'not-found', detail: `no instance ${id}${where}` } };
    }
    const { name, apiUrl, hosting, organizationId, attached, state } = found;
    const instance: ExternalInstanceRef = {
      instanceId: id,
      name,
      apiUrl,
      ...(hosting && { hosting }),
      origin: attached ? 'attached' : 'saas',
      ...(organizationId && { organizationId }),
    };
    // Both are needed: a deployed instance without an apiUrl also ends as not-deployed. Its
    // reference goes along with the error, so a caller can still name it.
    if (isDeployed(found) && apiUrl) return { instance };
    return { instance, error: { code: 'not-deployed', detail: `instance state is ${state || 'unknown'}` } };
  } catch (cause) {
    // Without an answer there is nothing to build a reference from, so the error goes back alone.
    const error = classifyExternalError(cause);
    log.warn(`[external] could not look up instance ${id}: ${error.detail}`);
    return { error };
  }
}

export function unmanagedRefOf(profile: UnmanagedProfile): ExternalInstanceRef {
  const { id, name, apiUrl } = profile;
  return {
    instanceId: id,
    name,
    apiUrl,
    origin: 'unmanaged',
    ...(!hasClientCredentials(profile) && { noAuth: true as const }),
  };
}
