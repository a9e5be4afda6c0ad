/*
 * Works out which role a person holds in an organization or on an instance, and supplies the
 * references, log entries and pages that answers are made of. The role functions return undefined
 * for somebody without access, which isAtLeast takes as it is, so their results can be passed on
 * unchecked. Only logEvent changes what it is given.
 */
import type { AccountEvent, AccountState, Instance, Organization, Person, Reference } from './account-state.ts';

/**
 * From the weakest to the strongest: isAtLeast compares positions, so a new role must be put in at
 * its rank. ENGINEER at 3 covers ANALYST at 2, while a held role that isn't listed counts as -1
 * and covers none of these.
 */
export const ROLES = ['VIEWER', 'REVIEWER', 'ANALYST', 'ENGINEER', 'MAINTAINER', 'ADMIN'];

export interface RoleFrom {
  role: string;
  roleSource: 'ORGANIZATION' | 'INSTANCE' | 'PLATFORM';
}

/** The message is what the page shows. */
export function refuse(message: string): never {
  throw new Error(message);
}

export const isAtLeast = (held: RoleFrom | undefined, role: string) =>
  held !== undefined && ROLES.indexOf(held.role) >= ROLES.indexOf(role);

export function roleInOrganization({ members }: Organization, person: Person): RoleFrom | undefined {
  const role = members.find(({ personId }) => personId === person.id)?.role;
  // Membership goes first: a platform administrator who is a VIEWER here stays a VIEWER.
  if (role) return { role, roleSource: 'ORGANIZATION' };
  if (person.isPlatformAdmin) return { role: 'ADMIN', roleSource: 'PLATFORM' };
}

/** What somebody may do with an instance; nothing for who doesn't reach it. */
export function roleOnInstance(state: AccountState, instance: Instance, person: Person): RoleFrom | undefined {
  if (instance.ownerId === person.id) return { role: 'MAINTAINER', roleSource: 'INSTANCE' };
  // Three cases: a role counts as it is, even where it is lower than the one in the organization;
  // null takes over the organization's role; undefined means that the person isn't listed and
  // inherits nothing.
  const own = instance.access[person.id];
  if (own) return { role: own, roleSource: 'INSTANCE' };
  const owner = state.organizations.find(({ id }) => id === instance.ownerId);
  const inherited = own === null && owner ? roleInOrganization(owner, person)?.role : undefined;
  // ADMIN is a role in organizations only; on an instance it becomes MAINTAINER, the highest that
  // this function derives.
  if (inherited) return { role: inherited === 'ADMIN' ? 'MAINTAINER' : inherited, roleSource: 'ORGANIZATION' };
  if (person.isPlatformAdmin) return { role: 'MAINTAINER', roleSource: 'PLATFORM' };
}

export const manages = (organization: Organization, person: Person) =>
  roleInOrganization(organization, person)?.role === 'ADMIN';

export const personReference = ({ id, name }: Person): Reference => ({ id, name, label: name, type: 'USER' });
export const instanceReference = ({ id, name }: Instance): Reference => ({ id, name, label: name, type: 'INSTANCE' });
export const organizationReference = ({ id, name }: Organization): Reference => ({
  id,
  name,
  label: name,
  type: 'ORGANIZATION',
});

export function logEvent(
  organization: Organization,
  actor: Person,
  action: string,
  targets: Reference[],
  context: AccountEvent['context'] = [],
): void {
  // At the front, because the events are kept with the newest first.
  organization.events.unshift({
    id: crypto.randomUUID(),
    time: new Date().toISOString(),
    action,
    actor: personReference(actor),
    targets,
    context,
  });
}

export function pageOf<T>(all: T[], { page, pageSize = 20 }: { page: number; pageSize?: number }): T[] {
  // Pages count from 1: page 2 of 20 takes the elements 20 to 39. A page past the end is empty.
  return all.slice((page - 1) * pageSize, page * pageSize);
}
