/*
 * Shows organizations to a viewer and carries out changes to their members, invitations, domains
 * and instance access, all on the shared account state. A change first resolves its ids through
 * helpers that refuse what is missing or not permitted, then edits the found objects in place, and
 * mostly ends in `changed`, which logs the event and builds the view anew. Membership lives in the
 * organization while access lives in each instance, so the two have to be kept in step. What the
 * view contains depends on whether the viewer manages the organization.
 */
import {
  instanceReference,
  logEvent,
  manages,
  organizationReference,
  pageOf,
  personReference,
  ROLES,
  refuse,
  roleInOrganization,
  roleOnInstance,
} from './access.ts';
import {
  type AccountState,
  type Instance,
  type Organization,
  type Person,
  type Reference,
  UNASSIGNED,
} from './account-state.ts';
import { shownInstance } from './instances-api.ts';

const PUBLIC_MAIL_DOMAINS = ['mail.example'];

/**
 * The pair of ids that `memberOf` turns into the organization and its member.
 */
interface MemberOf {
  organizationID: string;
  memberID: string;
}

export function organizationsApi(state: AccountState, viewer: Person) {
  const find = (id: string) => state.organizations.find((organization) => organization.id === id);
  const personOf = (id: string) => state.people.find((person) => person.id === id) ?? refuse(`there is no user ${id}`);
  // The unassigned organization gets each instance whose owner id matches no organization, which
  // includes those that a person owns. For the others the owner id has to be equal.
  const instancesOf = ({ id }: Organization) =>
    state.instances.filter(({ ownerId }) => (id === UNASSIGNED.id ? !find(ownerId) : ownerId === id));

  /** One that the person is an admin of. */
  function managed(id: string): Organization {
    // Returns the stored object itself and no copy, so callers change the state by assigning to
    // it.
    const organization = find(id) ?? refuse(`there is no organization ${id}`);
    if (!manages(organization, viewer)) refuse(`only an admin of ${organization.name} may do this`);
    return organization;
  }

  // Permission is checked before membership, so someone who isn't an admin learns nothing of who
  // is a member.
  function memberOf({ organizationID, memberID }: MemberOf) {
    const organization = managed(organizationID);
    const member = organization.members.find(({ personId }) => personId === memberID);
    return { organization, member: member ?? refuse(`${memberID} is no member of ${organization.name}`) };
  }

  // Searches only what the organization holds, so an admin can't reach another organization's
  // instance by its id.
  function instanceIn(organization: Organization, id: string): Instance {
    return (
      instancesOf(organization).find((instance) => instance.id === id) ??
      refuse(`the profile ${id} does not belong to ${organization.name}`)
    );
  }

  /** Removes the invitation, and tells for whom it was. */
  function takeInvitation(organizationId: string, personId: string) {
    const organization = find(organizationId);
    // The `?? -1` makes a missing organization look like a missing invitation, and both are
    // refused in the same words. No permission is checked here: callers either run `managed` first
    // or pass the viewer's own id.
    const at = organization?.invitations.findIndex((invitation) => invitation.personId === personId) ?? -1;
    if (!organization || at < 0) return refuse('the invitation was revoked');
    organization.invitations.splice(at, 1);
    return { organization, references: [personReference(personOf(personId))] };
  }

  // At least one dot and only lower case are accepted: `team.example` passes, while `team` and
  // `Team.example` are refused. A domain may belong to one organization only, and the one being
  // changed counts too, so adding a domain twice is refused.
  function checkDomain(domain: string): void {
    if (!/^[a-z0-9-]+(\.[a-z0-9-]+)+$/.test(domain)) refuse(`${domain} is no domain`);
    if (PUBLIC_MAIL_DOMAINS.includes(domain)) refuse(`${domain} belongs to a public mail provider`);
    if (state.organizations.some(({ domains }) => domains.includes(domain)))
      refuse(`the domain ${domain} belongs to another organization`);
  }

  function platformOnly(): void {
    if (!viewer.isPlatformAdmin) refuse('only a platform administrator may do this');
  }

  function shown(organization: Organization) {
    const isManager = manages(organization, viewer);
    const instances = instancesOf(organization);
    // What a viewer who doesn't manage the organization gets to see as its instances. An entry in
    // `access` is enough, even when its role is null.
    const reached = instances.filter((instance) => viewer.id in instance.access);
    return {
      ...organization,
      memberCount: organization.members.length,
      adminCount: organization.members.filter(({ role }) => role === 'ADMIN').length,
      instanceCount: organization.id === UNASSIGNED.id ? -1 : instances.length, // not counted there
      viewer: roleInOrganization(organization, viewer),
      members: organization.members.map(({ personId, role, joined }) => {
        // Each member needs an entry among the people; without one `personOf` refuses and the
        // whole view fails.
        const person = personOf(personId);
        const assigned = instances.filter((instance) => personId in instance.access);
        // Members see their own assignments, and only a manager sees those of others. The rest get
        // null, which differs from an empty list for someone with no assignment.
        const isShown = isManager || personId === viewer.id;
        // The `@` in front of the domain makes it match as a whole: with the domain
        // `team.example`, an address at `my-team.example` still counts as external.
        return {
          ...person,
          role,
          joined,
          external: !organization.domains.some((domain) => person.email.endsWith(`@${domain}`)),
          assignedInstanceCount: isShown ? assigned.length : null,
          assignedInstances: isShown
            ? assigned.map((instance) => ({ instanceID: instance.id, ...roleOnInstance(state, instance, person) }))
            : null,
        };
      }),
      invitations: isManager
        ? organization.invitations.map(({ personId, invited }) => ({ ...personOf(personId), invited }))
        : null,
      instances: (isManager ? instances : reached).map((instance) => shownInstance(state, instance, viewer)),
      events({ limit, cursor }: { limit: number; cursor?: string }) {
        if (!isManager) return null;
        // The cursor is the id of the last event already given, so reading goes on one behind it.
        // An id that isn't found gives -1 + 1 = 0 and starts from the beginning.
        const start = cursor ? organization.events.findIndex(({ id }) => id === cursor) + 1 : 0;
        const events = organization.events.slice(start, start + limit);
        // With five events and a limit of 2, the pages start at 0, 2 and 4. The first two have
        // more behind them (2 < 5, 4 < 5), and the third ends with a null cursor, as 6 < 5 fails.
        const hasMore = start + limit < organization.events.length;
        return { events, cursor: hasMore ? events.at(-1)?.id : null };
      },
    };
  }

  // To be called after the change is made, since the view is built from the state as it is then.
  // Passing undefined for `targets` names the organization itself, which lets a caller give only a
  // context.
  function changed(
    organization: Organization,
    action: string,
    targets: Reference[] = [organizationReference(organization)],
    context?: Parameters<typeof logEvent>[4],
  ) {
    logEvent(organization, viewer, action, targets, context);
    return shown(organization);
  }

  return {
    list(page: { page: number; pageSize?: number }) {
      const visible = state.organizations.filter((organization) => roleInOrganization(organization, viewer));
      return { organizations: pageOf(visible, page).map(shown), total: visible.length };
    },
    organization({ id }: { id: string }) {
      const organization = find(id);
      // Null both for an unknown organization and for one in which the viewer has no role.
      return organization && roleInOrganization(organization, viewer) ? shown(organization) : null;
    },
    // Goes by the viewer's id alone, because someone invited may have no role in the organization
    // yet and couldn't see it otherwise.
    pendingInvitations: () =>
      state.organizations.flatMap(({ id, name, invitations }) =>
        invitations
          .filter(({ personId }) => personId === viewer.id)
          .map(({ invited }) => ({ organizationID: id, name, invited })),
      ),
    // Only the asked address is put in lower case, so people are found only if theirs is stored
    // that way. It has to match in full; no match gives an empty list.
    users: ({ email }: { email: string }) => state.people.filter((person) => person.email === email.toLowerCase()),

    create({ input: { name, domains } }: { input: { name: string; domains: string[] } }) {
      platformOnly();
      // All domains are checked before anything is stored, so one bad domain keeps the
      // organization from being created.
      domains.forEach(checkDomain);
      // Starts without members: whoever creates it isn't added.
      const organization: Organization = {
        id: `o-${crypto.randomUUID()}`,
        name,
        domains,
        creationTime: new Date().toISOString(),
        members: [],
        invitations: [],
        events: [],
      };
      state.organizations.push(organization);
      return changed(organization, 'ORGANIZATION_CREATED');
    },
    update({ input: { id, name } }: { input: { id: string; name: string } }) {
      const organization = managed(id);
      // Kept before the assignment below overwrites it, as the event needs both names.
      const previousValue = organization.name;
      organization.name = name;
      return changed(organization, 'ORGANIZATION_RENAMED', undefined, [{ field: 'name', value: name, previousValue }]);
    },
    delete({ id }: { id: string }) {
      platformOnly();
      const organization = managed(id);
      // Otherwise the owner ids of its instances would match no organization, and they would turn
      // up under the unassigned one.
      if (instancesOf(organization).length > 0) refuse('a profile still belongs to it');
      state.organizations.splice(state.organizations.indexOf(organization), 1);
      return { deleted: true };
    },
    addDomain({ input: { organizationID, domain } }: { input: { organizationID: string; domain: string } }) {
      platformOnly();
      const organization = managed(organizationID);
      checkDomain(domain);
      organization.domains.push(domain);
      return changed(organization, 'DOMAIN_ADDED', undefined, [{ field: 'domain', value: domain }]);
    },
    removeDomain({ input: { organizationID, domain } }: { input: { organizationID: string; domain: string } }) {
      platformOnly();
      const organization = managed(organizationID);
      // The last domain can't be taken away, so a removal never leaves the list empty.
      if (organization.domains.length === 1) refuse('an organization needs a domain');
      organization.domains = organization.domains.filter((one) => one !== domain);
      return changed(organization, 'DOMAIN_REMOVED', undefined, [{ field: 'domain', value: domain }]);
    },

    inviteMember({ input: { organizationID, email } }: { input: { organizationID: string; email: string } }) {
      const organization = managed(organizationID);
      const person = state.people.find((one) => one.email === email.toLowerCase());
      if (!person) return refuse('no account uses this address');
      // Members and open invitations are checked together, so nobody can be invited twice or while
      // already belonging to it.
      if ([...organization.members, ...organization.invitations].some(({ personId }) => personId === person.id))
        refuse(`${person.name} is a member or invited already`);
      organization.invitations.push({ personId: person.id, invited: new Date().toISOString() });
      return changed(organization, 'MEMBER_INVITED', [personReference(person)]);
    },
    revokeInvitation({ input: { organizationID, memberID } }: { input: MemberOf }) {
      // Has to come first, because `takeInvitation` would remove the invitation without asking who
      // wants it.
      managed(organizationID);
      const { organization, references } = takeInvitation(organizationID, memberID);
      return changed(organization, 'INVITATION_REVOKED', references);
    },
    acceptInvitation({ input: { organizationID } }: { input: { organizationID: string } }) {
      // Taking the invitation is also the permission: without one this refuses before the member
      // is added, and as it is used up, it can't be accepted a second time.
      const { organization, references } = takeInvitation(organizationID, viewer.id);
      organization.members.push({ personId: viewer.id, role: 'VIEWER', joined: new Date().toISOString() });
      return changed(organization, 'INVITATION_ACCEPTED', references);
    },
    declineInvitation({ input: { organizationID } }: { input: { organizationID: string } }) {
      const { organization, references } = takeInvitation(organizationID, viewer.id);
      // Called for the event only. The view that it returns is dropped, and the person who
      // declined gets a plain confirmation.
      changed(organization, 'INVITATION_DECLINED', references);
      return { declined: true };
    },

    setMemberRole({ input }: { input: MemberOf & { role: string } }) {
      const { organization, member } = memberOf(input);
      if (member.personId === viewer.id) refuse('you cannot change your own role');
      if (!ROLES.includes(input.role)) refuse(`there is no role ${input.role}`);
      // Built before the assignment, while `member.role` is still the previous one.
      const context = [{ field: 'role', value: input.role, previousValue: member.role }];
      member.role = input.role;
      return changed(organization, 'MEMBER_ROLE_CHANGED', [personReference(personOf(member.personId))], context);
    },
    removeMember({ input }: { input: MemberOf }) {
      const { organization, member } = memberOf(input);
      if (member.personId === viewer.id) refuse('you cannot remove yourself');
      // Access is stored with the instances and wouldn't go away with the membership; an entry
      // left behind would still list the instance for this person.
      for (const instance of instancesOf(organization)) delete instance.access[member.personId];
      organization.members.splice(organization.members.indexOf(member), 1);
      return changed(organization, 'MEMBER_REMOVED', [personReference(personOf(member.personId))]);
    },
    assignInstance({ input }: { input: MemberOf & { instanceID: string } }) {
      const { organization, member } = memberOf(input);
      const instance = instanceIn(organization, input.instanceID);
      // Adds the member with null, which stands for no role of its own on this instance. The `??=`
      // keeps a role that was set earlier, so assigning again doesn't take it away.
      instance.access[member.personId] ??= null;
      const targets = [personReference(personOf(member.personId)), instanceReference(instance)];
      return changed(organization, 'INSTANCE_ASSIGNED', targets);
    },
    revokeInstance({ input }: { input: MemberOf & { instanceID: string } }) {
      const { organization, member } = memberOf(input);
      const instance = instanceIn(organization, input.instanceID);
      // Removes the whole entry, not just the role: with null in its place the member would still
      // count as assigned.
      delete instance.access[member.personId];
      const targets = [personReference(personOf(member.personId)), instanceReference(instance)];
      return changed(organization, 'INSTANCE_REVOKED', targets);
    },
    setInstanceRole({ input }: { input: { instanceID: string; memberID: string; role?: string } }) {
      const instance = state.instances.find(({ id }) => id === input.instanceID);
      // The organization is found through the instance's owner, so an instance that a person owns
      // is refused here.
      const organization = managed(instance?.ownerId ?? '');
      if (!instance || !(input.memberID in instance.access)) return refuse('assign the profile to the member first');
      const { role = null } = input;
      // `ADMIN` is a role in an organization only. An omitted role becomes null, passes this check
      // and clears the member's own role, which the event records as 'inherited'.
      if (role !== null && (role === 'ADMIN' || !ROLES.includes(role))) refuse(`${role} is no role on a profile`);
      instance.access[input.memberID] = role;
      const targets = [personReference(personOf(input.memberID)), instanceReference(instance)];
      changed(organization, 'INSTANCE_ROLE_CHANGED', targets, [{ field: 'role', value: role ?? 'inherited' }]);
      return shownInstance(state, instance, viewer);
    },
  };
}
