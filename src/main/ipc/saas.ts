/*
 * Connects the page's calls about the cloud account, its instances and its organizations to the
 * functions that carry them out. Most go through `logged`, which writes a warning that names the
 * operation and then lets the error travel on to the page. The active organization is the
 * exception: it isn't asked of a service but kept in `persistence` under the email of the
 * signed-in account. Both of its functions therefore read the auth state anew on each call.
 */
import { getAuthState } from '../auth/session.ts';
import { log } from '../logger.ts';
import { persistence } from '../persistence/index.ts';
import {
  getInstance,
  getInstanceDetails,
  getInstanceMetrics,
  getInstanceSettings,
  listInstances,
  setInstanceFeatureFlags,
  setInstanceLocation,
  setInstanceProtection,
  transferInstance,
} from '../saas/instances.ts';
import {
  acceptInvitation,
  createOrganization,
  declineInvitation,
  deleteOrganization,
  findUsers,
  getOrganization,
  getOrganizationInstances,
  inviteMember,
  listOrganizationEvents,
  listOrganizations,
  listPendingInvitations,
  removeMember,
  revokeInvitation,
  updateMember,
  updateOrganization,
} from '../saas/organizations.ts';
import { attachInstance, detachInstance, listAttachedInstances } from '../services/attached.ts';
import { renameExternalInstance } from '../services/external.ts';
import type { Registry } from './registry.ts';

/** Logs what `call` fails with. `what` tells what was being done, by the call's arguments. */
function logged<Args extends unknown[], Answer>(
  what: (...args: Args) => string,
  call: (...args: Args) => Promise<Answer>,
): (...args: Args) => Promise<Answer> {
  // Takes and returns the same types as `call`, so a wrapped function still fits its channel's
  // handler type.
  return async (...args) => {
    try {
      // The `await` is needed: a promise returned as it is would reject outside this `try` and
      // never be logged.
      return await call(...args);
    } catch (error) {
      // The text is made only on failure, from the arguments of the failed call, for example
      // "renaming instance claimsdb".
      log.warn(`[saas] ${what(...args)} failed:`, error);
      // Thrown again unchanged, since the registry has to reject for the page to learn the reason.
      throw error;
    }
  };
}

/** The organization that the signed-in user works for. */
function getActiveOrganization(): string | null {
  // Without an account this gives null and doesn't touch `persistence`, so a signed-out page can
  // ask at any time.
  const { account } = getAuthState();
  return account && persistence.getActiveOrganizationId(account.email);
}

/**
 * Null clears the choice. Unlike reading, this throws when nobody is signed in, because there is
 * no email to store the choice under. The id is returned so that the page gets what was stored,
 * after parsing.
 */
function setActiveOrganization(id: string | null): string | null {
  const { account } = getAuthState();
  if (!account) throw new Error('not signed in');
  persistence.setActiveOrganizationId(account.email, id);
  return id;
}

export function registerSaasHandlers({ handle }: Registry): void {
  handle(
    'saas.instances',
    logged(() => 'listing instances', listInstances),
  );
  // Not wrapped, so a failure here gets no warning, only the registry's debug entry.
  handle('saas.instanceMetrics', getInstanceMetrics);
  handle('saas.instanceDetails', getInstanceDetails);
  // The one instance call here that goes to the external service module instead of
  // `saas/instances`.
  handle(
    'saas.renameInstance',
    logged((id) => `renaming instance ${id}`, renameExternalInstance),
  );
  handle(
    'saas.instance',
    logged((id) => `reading instance ${id}`, getInstance),
  );
  handle(
    'saas.transferInstance',
    logged((id, to) => `transferring instance ${id} to ${to}`, transferInstance),
  );
  handle(
    'saas.setInstanceProtection',
    logged((id) => `protecting instance ${id}`, setInstanceProtection),
  );
  handle(
    'saas.instanceSettings',
    logged((id) => `reading the settings of instance ${id}`, getInstanceSettings),
  );
  handle(
    'saas.setInstanceFeatureFlags',
    logged((id) => `changing the feature flags of instance ${id}`, setInstanceFeatureFlags),
  );
  handle(
    'saas.setInstanceLocation',
    logged((id) => `moving instance ${id}`, setInstanceLocation),
  );

  // Attached instances have their own module and are registered without `logged` as well.
  handle('saas.attached.list', listAttachedInstances);
  handle('saas.attached.add', attachInstance);
  handle('saas.attached.remove', detachInstance);

  handle(
    'saas.organizations.list',
    logged(() => 'listing organizations', listOrganizations),
  );
  handle(
    'saas.organizations.get',
    logged((id) => `reading organization ${id}`, getOrganization),
  );
  handle(
    'saas.organizations.instances',
    logged((id) => `listing the instances of organization ${id}`, getOrganizationInstances),
  );
  handle(
    'saas.organizations.update',
    logged((id) => `updating organization ${id}`, updateOrganization),
  );
  handle(
    'saas.organizations.delete',
    logged((id) => `deleting organization ${id}`, deleteOrganization),
  );
  handle(
    'saas.organizations.invite',
    logged((id) => `inviting a member to organization ${id}`, inviteMember),
  );
  // `what` gets the same arguments in the same order as the call, so the organization comes before
  // the member.
  handle(
    'saas.organizations.removeMember',
    logged((id, memberId) => `removing member ${memberId} from organization ${id}`, removeMember),
  );
  handle(
    'saas.organizations.updateMember',
    logged((id, memberId) => `updating member ${memberId} of organization ${id}`, updateMember),
  );
  handle(
    'saas.organizations.pendingInvitations',
    logged(() => 'listing pending invitations', listPendingInvitations),
  );
  handle(
    'saas.organizations.acceptInvitation',
    logged((id) => `accepting the invitation of organization ${id}`, acceptInvitation),
  );
  handle(
    'saas.organizations.declineInvitation',
    logged((id) => `declining the invitation of organization ${id}`, declineInvitation),
  );
  handle(
    'saas.organizations.revokeInvitation',
    logged((id) => `revoking an invitation of organization ${id}`, revokeInvitation),
  );
  // These two are synchronous and so don't fit `logged`, which wants a promise. The registry
  // awaits the result anyway, and its `answer` turns the "not signed in" error into a rejection.
  handle('saas.organizations.getActive', getActiveOrganization);
  handle('saas.organizations.setActive', setActiveOrganization);
  // The message leaves out the name and the domains that were given.
  handle(
    'saas.organizations.create',
    logged((_name, _domains) => 'creating an organization', createOrganization),
  );
  // The address searched for stays out of the message, too.
  handle(
    'saas.organizations.users',
    logged((_email) => 'searching for a user', findUsers),
  );
  handle(
    'saas.organizations.events',
    logged((id) => `reading the events of organization ${id}`, listOrganizationEvents),
  );
}
