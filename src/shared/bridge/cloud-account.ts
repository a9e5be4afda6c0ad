/*
 * Declares the calls for signing in to the cloud account and for managing its instances and
 * organizations. `auth` holds the session as one state that is read, changed and followed by an
 * event. `saas` has no event at all: a caller learns of a change from the answer, or asks again
 * where the answer is empty. Arguments stay separate here, with one schema for each in the order
 * of the signature, so a new argument needs its schema at the same position.
 */
import type { AuthState } from '../auth-state.ts';
import type { ExternalState } from '../external-state.ts';
import {
  activeOrganizationSchema,
  cloudInstanceIdSchema,
  eventCursorSchema,
  eventLimitSchema,
  type FeatureFlagChange,
  featureFlagChangesSchema,
  type InstanceLocation,
  instanceLocationSchema,
  instanceNameSchema,
  memberChangesSchema,
  memberEmailSchema,
  type OrganizationChanges,
  organizationChangesSchema,
  organizationDomainsSchema,
  organizationNameSchema,
  type PendingInvitation,
  type SaasMemberChanges,
  transferTargetSchema,
} from '../ipc-contracts/cloud-account.ts';
import { flag, text, trimmedText } from '../ipc-contracts/coerced.ts';
import type { InstanceDetails, InstanceMetrics, SaasInstance } from '../saas-account.ts';
import type { InstanceSettings } from '../saas-instance-settings.ts';
import type {
  OrganizationEventPage,
  SaasOrganization,
  SaasOrganizationInstance,
  SaasOrganizationWithPeople,
  SaasUser,
} from '../saas-organization.ts';
import { event, request } from './members.ts';

/**
 * The three calls that change the session answer with the state, as `getState` does. A caller of
 * `signIn` therefore has to look into the state to learn whether it worked, since a resolved call
 * alone doesn't say so.
 */
export const auth = {
  getState: request<() => AuthState>(),
  /** Answers when the sign-in in the browser has ended; a failure is part of the state. */
  signIn: request<() => AuthState>(),
  cancelSignIn: request<() => AuthState>(),
  signOut: request<() => AuthState>(),
  onChanged: event<AuthState>(),
};

/**
 * Ids of instances, organizations and members are mostly plain `text`, so neither the types nor
 * the schemas notice when two of them are swapped, as in `removeMember(id, memberId)`. Answers
 * that may be null have to be handled apart from empty lists: `organizations.instances` can give
 * either. Calls that answer with nothing, such as `setInstanceFeatureFlags` or `updateMember`,
 * leave it to the caller to load the new values. `setActive` accepts null as well as an id and
 * answers with the same kind of value. `events` takes a cursor that may be null, beside a limit.
 */
export const saas = {
  instances: request<() => SaasInstance[]>(),
  /** Both are null for what the account service can't tell, such as a deployment that the user runs. */
  instanceMetrics: request<(id: string) => InstanceMetrics | null>(text),
  instanceDetails: request<(id: string) => InstanceDetails | null>(text),
  renameInstance: request<(id: string, name: string) => SaasInstance>(text, instanceNameSchema),
  /** Null when the account can't see it. */
  instance: request<(id: string) => SaasInstance | null>(text),
  /** To an organization or a user. */
  transferInstance: request<(id: string, targetId: string) => SaasInstance>(text, transferTargetSchema),
  setInstanceProtection: request<(id: string, isProtected: boolean) => boolean>(text, flag),
  /** `language` is that of the flags' texts. */
  instanceSettings: request<(id: string, language: string) => InstanceSettings | null>(text, text),
  setInstanceFeatureFlags: request<(id: string, changes: FeatureFlagChange[]) => void>(text, featureFlagChangesSchema),
  setInstanceLocation: request<(id: string, location: InstanceLocation) => void>(text, instanceLocationSchema),

  /** Instances of other accounts, attached by a platform administrator. */
  attached: {
    list: request<() => SaasInstance[]>(),
    /** Connects to it, too; that this may fail is told by the state. */
    add: request<(id: string) => { id: string; state: ExternalState }>(cloudInstanceIdSchema),
    remove: request<(id: string) => void>(text),
  },

  organizations: {
    list: request<() => SaasOrganization[]>(),
    get: request<(id: string) => SaasOrganizationWithPeople | null>(text),
    instances: request<(id: string) => SaasOrganizationInstance[] | null>(text),
    update: request<(id: string, changes: OrganizationChanges) => SaasOrganization | null>(
      text,
      organizationChangesSchema,
    ),
    delete: request<(id: string) => boolean>(text),
    invite: request<(id: string, email: string) => SaasOrganization>(text, memberEmailSchema),
    removeMember: request<(id: string, memberId: string) => void>(text, text),
    updateMember: request<(id: string, memberId: string, changes: SaasMemberChanges) => void>(
      text,
      text,
      memberChangesSchema,
    ),
    pendingInvitations: request<() => PendingInvitation[]>(),
    acceptInvitation: request<(id: string) => SaasOrganization>(text),
    declineInvitation: request<(id: string) => boolean>(text),
    revokeInvitation: request<(id: string, memberId: string) => SaasOrganization>(text, text),
    getActive: request<() => string | null>(),
    setActive: request<(id: string | null) => string | null>(activeOrganizationSchema),
    create: request<(name: string, domains: string[]) => SaasOrganization>(
      organizationNameSchema,
      organizationDomainsSchema,
    ),
    users: request<(email: string) => SaasUser[]>(trimmedText),
    events: request<(id: string, limit: number, cursor: string | null) => OrganizationEventPage | null>(
      text,
      eventLimitSchema,
      eventCursorSchema,
    ),
  },
};
