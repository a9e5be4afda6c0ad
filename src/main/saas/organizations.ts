/*
 * Asks the account service over GraphQL about organizations, their people, instances, events and
 * invitations, and sends it the changes to them. The exported functions pick one of the documents
 * at the top, send it through `saasField`, directly or by way of `allPages`, `askAbout` or
 * `changed`, and mostly map the answer into the shared types, where missing values become
 * defaults. Lists come back empty when the service is unavailable and reads about one organization
 * give null without an id or a service, whereas a change that fails rejects. No state is kept
 * between calls. Order matters inside `updateMember` and `updateOrganization`, which send their
 * requests one after the other.
 */
import type {
  OrganizationChanges,
  PendingInvitation,
  SaasMemberChanges,
} from '../../shared/ipc-contracts/cloud-account.ts';
import type {
  OrganizationEventPage,
  SaasOrganization,
  SaasOrganizationInstance,
  SaasOrganizationMember,
  SaasOrganizationWithPeople,
  SaasUser,
} from '../../shared/saas-organization.ts';
import { saasField } from './client.ts';
import { allPages, askAbout, unlessUnavailable } from './reads.ts';

/**
 * Shared by the list, the single read and the changes that answer with an organization, so that
 * `toOrganization` gets the same fields from each. A field added here is dropped unless
 * `OrganizationNode` and `toOrganization` know it too.
 */
const ORGANIZATION = 'id name domains creationTime memberCount adminCount instanceCount viewer { role roleSource }';

const LIST = `query AmbletListOrganizations($page: Int!, $pageSize: Int) {
  organizations { list(page: $page, pageSize: $pageSize) { organizations { ${ORGANIZATION} } total } }
}`;
const READ = `query AmbletOrganization($id: ID!) {
  organizations {
    organization(id: $id) {
      ${ORGANIZATION}
      members {
        id email name lastActive role assignedInstanceCount
        assignedInstances { instanceID role roleSource }
        external joined
      }
      invitations { id email invited }
    }
  }
}`;
const READ_INSTANCES = `query AmbletOrganizationInstances($id: ID!) {
  organizations {
    organization(id: $id) {
      id
      instances {
        id name
        owner { id label type }
        state apiURL creationTime protected assignedMemberCount
        viewer { role roleSource }
      }
    }
  }
}`;
const READ_EVENTS = `query AmbletOrganizationEvents($id: ID!, $limit: Int!, $cursor: String) {
  organizations {
    organization(id: $id) {
      id
      events(limit: $limit, cursor: $cursor) {
        cursor
        events {
          id time action
          actor { id name type }
          targets { id name type }
          context { field value previousValue }
        }
      }
    }
  }
}`;
const PENDING_INVITATIONS =
  'query AmbletPendingInvitations { organizations { pendingInvitations { organizationID name invited } } }';
const FIND_USERS =
  'query AmbletFindUsers($email: String!) { organizations { users(email: $email) { id email name } } }';
/**
 * Takes the bare id instead of an input object, so `change` can't build it.
 */
const DELETE = 'mutation AmbletDeleteOrganization($id: ID!) { organizations { delete(id: $id) { deleted } } }';

/** All other changes take one input; what they select of their answer differs. */
const change = (operation: string, inputType: string, field: string, selection: string) =>
  `mutation ${operation}($input: ${inputType}!) { organizations { ${field}(input: $input) { ${selection} } } }`;

/**
 * The documents that select the whole organization are sent through `changed`, which hands the
 * answer to the caller without another read.
 */
const CREATE = change('AmbletCreateOrganization', 'CreateOrganizationInput', 'create', ORGANIZATION);
const RENAME = change('AmbletRenameOrganization', 'UpdateOrganizationInput', 'update', ORGANIZATION);
const ADD_DOMAIN = change('AmbletAddOrganizationDomain', 'OrganizationDomainInput', 'addDomain', ORGANIZATION);
const REMOVE_DOMAIN = change('AmbletRemoveOrganizationDomain', 'OrganizationDomainInput', 'removeDomain', ORGANIZATION);
const INVITE = change('AmbletInviteMember', 'InviteMemberInput', 'inviteMember', ORGANIZATION);
const REVOKE_INVITATION = change('AmbletRevokeInvitation', 'RevokeInvitationInput', 'revokeInvitation', ORGANIZATION);
const ACCEPT = change('AmbletAcceptInvitation', 'InvitationInput', 'acceptInvitation', ORGANIZATION);
const DECLINE = change('AmbletDeclineInvitation', 'InvitationInput', 'declineInvitation', 'declined');
/**
 * From here on the answer is ignored by the functions that send these; `id` is selected because
 * GraphQL wants at least one field of an object.
 */
const SET_ROLE = change('AmbletSetMemberRole', 'SetMemberRoleInput', 'setMemberRole', 'id');
const REMOVE_MEMBER = change('AmbletRemoveMember', 'RemoveMemberInput', 'removeMember', 'id');
const ASSIGN = change('AmbletAssignInstance', 'OrganizationAccessInput', 'assignInstance', 'id');
const SET_INSTANCE_ROLE = change('AmbletSetInstanceRole', 'SetInstanceRoleInput', 'setInstanceRole', 'id');
const REVOKE = change('AmbletRevokeInstance', 'OrganizationAccessInput', 'revokeInstance', 'id');

/** The service leaves out, or answers with null, what it has no value for. */
type Maybe<T> = { [Key in keyof T]?: T[Key] | null };

interface ViewerNode {
  viewer?: { role?: string | null; roleSource?: string | null } | null;
}

/**
 * `id` and `name` stand outside `Maybe`, so the mapper copies them without a default. The rest may
 * be missing or null and needs one.
 */
type OrganizationNode = ViewerNode &
  Pick<SaasOrganization, 'id' | 'name'> &
  Maybe<{
    domains: string[];
    creationTime: string;
    memberCount: number;
    adminCount: number;
    instanceCount: number;
  }>;

type MemberNode = Pick<SaasOrganizationMember, 'id' | 'role' | 'joined'> &
  Maybe<{
    email: string;
    name: string;
    lastActive: string;
    assignedInstanceCount: number;
    assignedInstances: { instanceID: string; role: string; roleSource: string }[];
    external: boolean;
  }>;

type InstanceNode = ViewerNode &
  Pick<SaasOrganizationInstance, 'id' | 'name'> &
  Maybe<{
    owner: SaasOrganizationInstance['owner'];
    state: string;
    apiURL: string;
    creationTime: string;
    protected: boolean;
    assignedMemberCount: number;
  }>;

type ReferenceNode = Maybe<{ id: string; name: string; type: string }>;

/**
 * Once there is a log, its list of events is taken as given: `listOrganizationEvents` maps it
 * without a check.
 */
interface EventsNode {
  cursor?: string | null;
  events: ({ id: string } & Maybe<{
    time: string;
    action: string;
    actor: ReferenceNode;
    targets: ReferenceNode[];
    context: Maybe<{ field: string; value: string; previousValue: string }>[];
  }>)[];
}

/**
 * Gives both keys even without a viewer, then as null, so that organizations and instances can
 * spread the result.
 */
const viewerOf = ({ viewer }: ViewerNode) => ({
  viewerRole: viewer?.role ?? null,
  viewerRoleSource: viewer?.roleSource ?? null,
});

/**
 * Missing counts become 0, but an instance count of -1 becomes null, which keeps "not counted"
 * apart from "none": 3 stays 3, null gives 0, -1 gives null.
 */
function toOrganization(node: OrganizationNode): SaasOrganization {
  const { id, name, domains, creationTime, memberCount, adminCount, instanceCount } = node;
  return {
    id,
    name,
    domains: domains ?? [],
    createdAt: creationTime ?? null,
    memberCount: memberCount ?? 0,
    adminCount: adminCount ?? 0,
    // Below 0 where the service doesn't count them.
    instanceCount: instanceCount === -1 ? null : (instanceCount ?? 0),
    ...viewerOf(node),
  };
}

/**
 * Unlike an organization's counts, a missing number of assigned instances stays null. The list,
 * too, is null when left out and empty only when the service gave an empty one.
 */
const toMember = (node: MemberNode): SaasOrganizationMember => ({
  id: node.id,
  email: node.email ?? null,
  name: node.name ?? null,
  lastActive: node.lastActive ?? null,
  role: node.role,
  assignedInstanceCount: node.assignedInstanceCount ?? null,
  assignedInstances:
    node.assignedInstances?.map(({ instanceID, role, roleSource }) => ({ instanceId: instanceID, role, roleSource })) ??
    null,
  external: node.external ?? false,
  joined: node.joined,
});

const toInstance = (node: InstanceNode): SaasOrganizationInstance => ({
  id: node.id,
  name: node.name,
  owner: node.owner ?? null,
  state: node.state ?? '',
  apiUrl: node.apiURL ?? '',
  createdAt: node.creationTime ?? null,
  protected: node.protected ?? false,
  assignedMemberCount: node.assignedMemberCount ?? null,
  ...viewerOf(node),
});

/**
 * Takes null as well, so an event without an actor still gets an object, with three empty strings.
 */
const toReference = (node?: ReferenceNode | null) => ({
  id: node?.id ?? '',
  name: node?.name ?? '',
  type: node?.type ?? '',
});

/**
 * The paging runs inside `unlessUnavailable`: if the service becomes unavailable on page three,
 * the two pages already read are given up and the result is empty. Other errors reject. `allPages`
 * ends after 25 pages of 20, so 500 organizations are the most this returns.
 */
export function listOrganizations(): Promise<SaasOrganization[]> {
  return unlessUnavailable('organizations', async () => {
    const nodes = await allPages('organizations', async (page) => {
      // `page` holds `page` and `pageSize`, the very names of the variables that the document
      // declares.
      const { organizations, total } = await saasField<{ organizations: OrganizationNode[]; total: number }>(
        LIST,
        page,
      );
      return { entries: organizations, total };
    });
    return nodes.map(toOrganization);
  });
}

export async function getOrganization(id: string): Promise<SaasOrganizationWithPeople | null> {
  const node = await askAbout<
    OrganizationNode &
      Maybe<{ members: MemberNode[]; invitations: { id: string; email?: string | null; invited: string }[] }>
  >(READ, id);
  if (!node) return null;
  // Missing members become an empty list, but missing invitations stay null, so a caller can tell
  // "not given" from "none pending".
  return {
    ...toOrganization(node),
    members: (node.members ?? []).map(toMember),
    invitations: node.invitations?.map(({ id, email, invited }) => ({ id, email: email ?? null, invited })) ?? null,
  };
}

/** All of them for an admin, for others those that they reach. */
export async function getOrganizationInstances(id: string): Promise<SaasOrganizationInstance[] | null> {
  const node = await askAbout<{ instances?: InstanceNode[] | null }>(READ_INSTANCES, id);
  // A null node passes through as null, while an organization without instances gives an empty
  // list.
  return node && (node.instances ?? []).map(toInstance);
}

/** Newest first; null when the account may not read the log. The cursor of a page asks for the next, older one. */
export async function listOrganizationEvents(
  id: string,
  limit: number,
  cursor: string | null,
): Promise<OrganizationEventPage | null> {
  const node = await askAbout<{ events?: EventsNode | null }>(READ_EVENTS, id, { limit, cursor });
  // Null also stands for an organization that wasn't found, and for a missing id or service.
  if (!node?.events) return null;
  // An empty cursor becomes null just like a missing one, so callers have a single value to check.
  return {
    cursor: node.events.cursor || null,
    events: node.events.events.map(({ id, time, action, actor, targets, context }) => ({
      id,
      time: time ?? '',
      action: action ?? '',
      actor: toReference(actor),
      targets: (targets ?? []).map(toReference),
      context: (context ?? []).map(({ field, value, previousValue }) => ({
        field: field ?? '',
        value: value ?? '',
        previousValue: previousValue ?? null,
      })),
    })),
  };
}

export function listPendingInvitations(): Promise<PendingInvitation[]> {
  return unlessUnavailable('invitations', async () => {
    const nodes = await saasField<{ organizationID: string; name: string; invited: string }[]>(PENDING_INVITATIONS);
    return nodes.map(({ organizationID, name, invited }) => ({ organizationId: organizationID, name, invited }));
  });
}

/** At most one: an address belongs to one account. */
export async function findUsers(email: string): Promise<SaasUser[]> {
  // An empty address is answered here without a request. The users are returned unmapped, so the
  // selection in `FIND_USERS` has to fit `SaasUser`.
  return email === '' ? [] : unlessUnavailable('users', () => saasField<SaasUser[]>(FIND_USERS, { email }));
}

/**
 * Only for documents that select `ORGANIZATION`. The compiler can't check this, as a document is a
 * plain string; with another one, `id` and `name` would end up undefined.
 */
const changed = async (document: string, input: object) =>
  toOrganization(await saasField<OrganizationNode>(document, { input }));

/**
 * In these functions the parameter names become the field names of the input through the object
 * shorthand. Renaming `organizationID` or `memberID` would change what is sent.
 */
export const createOrganization = (name: string, domains: string[]) => changed(CREATE, { name, domains });

export const inviteMember = (organizationID: string, email: string) => changed(INVITE, { organizationID, email });

export const revokeInvitation = (organizationID: string, memberID: string) =>
  changed(REVOKE_INVITATION, { organizationID, memberID });

export const acceptInvitation = (organizationID: string) => changed(ACCEPT, { organizationID });

/**
 * False is the service's own answer; a request that fails rejects instead.
 */
export async function declineInvitation(organizationID: string): Promise<boolean> {
  return (await saasField<{ declined: boolean }>(DECLINE, { input: { organizationID } })).declined;
}

export async function deleteOrganization(id: string): Promise<boolean> {
  return (await saasField<{ deleted: boolean }>(DELETE, { id })).deleted;
}

export async function removeMember(organizationID: string, memberID: string): Promise<void> {
  await saasField(REMOVE_MEMBER, { input: { organizationID, memberID } });
}

/**
 * Stops at the first change that is refused; those before it stay. Access is given before a role on it can be set, and
 * taken last: nobody ends with less than the changes ask for.
 */
export async function updateMember(
  organizationID: string,
  memberID: string,
  changes: SaasMemberChanges,
): Promise<void> {
  // Names the member in the requests below, except in the one for instance roles, which is sent
  // without the organization.
  const member = { organizationID, memberID };
  // A missing role means that it stays as it is, and no request is sent.
  if (changes.role) await saasField(SET_ROLE, { input: { ...member, role: changes.role } });
  for (const instanceID of changes.assign) await saasField(ASSIGN, { input: { ...member, instanceID } });
  // Without a role the field is left out of the input altogether, as spreading a null or undefined
  // value adds nothing: an entry with a null role sends only `instanceID` and `memberID`.
  for (const { instanceId: instanceID, role } of changes.instanceRoles)
    await saasField(SET_INSTANCE_ROLE, { input: { instanceID, memberID, ...(role && { role }) } });
  // Reached only when everything above went through. With a role, one instance to assign, its role
  // and one to revoke, four requests are sent; if the third fails, the first two stay in force and
  // nothing is revoked.
  for (const instanceID of changes.revoke) await saasField(REVOKE, { input: { ...member, instanceID } });
}

/** Like `updateMember`. Domains are added first: an organization needs one. Null when there was nothing to change. */
export async function updateOrganization(
  id: string,
  { name, addDomains, removeDomains }: OrganizationChanges,
): Promise<SaasOrganization | null> {
  // Each answer replaces the one before, so the caller gets the organization as the last request
  // returned it. If a later request fails, the call rejects and the earlier answers are lost,
  // although their changes stay.
  let organization: SaasOrganization | null = null;
  // Only undefined means "keep the name"; an empty one is still sent.
  if (name !== undefined) organization = await changed(RENAME, { id, name });
  for (const domain of addDomains) organization = await changed(ADD_DOMAIN, { organizationID: id, domain });
  // Replacing the only domain goes through a moment with two domains; removing first would go
  // through one with none.
  for (const domain of removeDomains) organization = await changed(REMOVE_DOMAIN, { organizationID: id, domain });
  return organization;
}
