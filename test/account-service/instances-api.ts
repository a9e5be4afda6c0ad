/*
 * Answers what a viewer may see of instances and carries out changes to them, all on the one
 * account state that is passed in. Each change first finds its instance through `maintained` or
 * `managed`, which also check permission, then changes the object in place and returns the view
 * from `shownInstance`. Events go to the organization that owns the instance at the moment of
 * logging, so the place of a log call among the assignments matters. Refusals come before the
 * first assignment, so a refused change leaves nothing half done.
 */
import {
  instanceReference,
  isAtLeast,
  logEvent,
  manages,
  organizationReference,
  pageOf,
  personReference,
  refuse,
  roleInOrganization,
  roleOnInstance,
} from './access.ts';
import type { AccountState, Instance, Person } from './account-state.ts';
import type { analyticsApi } from './analytics-api.ts';
import type { configurations } from './configurations.ts';
import { changedFlags, shownFlags } from './feature-flags.ts';

const ACCOUNTS = [
  { account: 'shared', regions: ['eu-west-1', 'eu-central-1', 'us-east-1'] },
  { account: 'dedicated', regions: ['eu-central-1'] },
];
const RESTING_STATES = ['CREATED', 'READY', 'DESTROYED', 'ERROR'];

/** The fields of an instance, as this person sees them. */
export function shownInstance(state: AccountState, instance: Instance, viewer: Person) {
  // `ownerId` may name an organization or a person, so it is looked up among both; without a match
  // `owner` is undefined.
  const { id, name, ownerId, awsAccount, awsRegion, creationTime } = instance;
  const organization = state.organizations.find((one) => one.id === ownerId);
  const person = state.people.find((one) => one.id === ownerId);
  return {
    id,
    name,
    ownerID: ownerId,
    apiURL: instance.apiUrl,
    status: { state: instance.state },
    state: instance.state,
    creationTime,
    protected: instance.isProtected,
    awsAccount,
    awsRegion,
    awsAccountOptions: organization ? ACCOUNTS : null,
    owner: organization ? organizationReference(organization) : person && personReference(person),
    assignedMemberCount: Object.keys(instance.access).length,
    viewer: roleOnInstance(state, instance, viewer),
    // A function, so an instance that isn't deployed refuses only when its metrics are asked for
    // and can still be listed.
    metrics: () =>
      instance.state === 'READY'
        ? { totalRecords: instance.records, totalEntities: instance.entities }
        : refuse(`${name} is not deployed`),
    featureFlags({ language }: { language?: string }) {
      if (!roleOnInstance(state, instance, viewer)) refuse(`you have no role on ${name}`);
      // Only an instance of an organization has options to show; one that a person owns gives an
      // empty list.
      return organization ? shownFlags(instance, viewer.isPlatformAdmin === true, language) : [];
    },
  };
}

type Analytics = ReturnType<typeof analyticsApi>;
type Configurations = ReturnType<typeof configurations>;

export function instancesApi(state: AccountState, viewer: Person, analytics: Analytics, configs: Configurations) {
  const shown = (instance: Instance) => shownInstance(state, instance, viewer);
  const find = (id: string) => state.instances.find((instance) => instance.id === id);
  const ownerOf = (instance: Instance) => state.organizations.find(({ id }) => id === instance.ownerId);

  /** One that the person may change as a maintainer does. */
  function maintained(id: string): Instance {
    const instance = find(id) ?? refuse(`there is no instance ${id}`);
    if (!isAtLeast(roleOnInstance(state, instance, viewer), 'MAINTAINER'))
      refuse(`only a maintainer may change ${instance.name}`);
    return instance;
  }

  /** One that the person may give away or protect. */
  function managed(id: string): Instance {
    const instance = find(id) ?? refuse(`there is no instance ${id}`);
    const owner = ownerOf(instance);
    // Ownership decides here: the viewer's role on the instance isn't looked at, unlike in
    // `maintained`.
    if (instance.ownerId !== viewer.id && !(owner && manages(owner, viewer)))
      refuse(`only an admin of the owner may do this with ${instance.name}`);
    return instance;
  }

  function log(instance: Instance, action: string, context?: Parameters<typeof logEvent>[4]): void {
    // An instance that a person owns has no organization to keep its events, so its changes leave
    // no entry.
    const owner = ownerOf(instance);
    if (owner) logEvent(owner, viewer, action, [instanceReference(instance)], context);
  }

  return {
    listInstances(page: { page: number; pageSize?: number }) {
      // `in` asks for the key and not for the role, so a person whose entry is null is listed too.
      const reached = state.instances.filter(({ ownerId, access }) => ownerId === viewer.id || viewer.id in access);
      return { instances: pageOf(reached, page).map(shown), total: reached.length };
    },
    instance({ id }: { id: string }) {
      const instance = find(id);
      // An unknown instance and one without a role for the viewer give the same answer, so it
      // doesn't tell which of the two it was.
      if (!instance || !roleOnInstance(state, instance, viewer)) return null;
      return { ...shown(instance), ...analytics.fieldsOf(id), ...configs.fieldsOf(id) };
    },
    analytics: {
      executeSQL(asked: Parameters<Analytics['executeSQL']>[0]) {
        const instance = find(asked.instanceID);
        // The check has to happen here, because the analytics service isn't told who asks.
        if (!instance || !roleOnInstance(state, instance, viewer)) refuse(`there is no instance ${asked.instanceID}`);
        return analytics.executeSQL(asked);
      },
    },

    updateInstance({ updateInstanceInput: { id, name } }: { updateInstanceInput: { id: string; name: string } }) {
      const instance = maintained(id);
      // Logged before the assignment, while `instance.name` still holds the previous value.
      log(instance, 'INSTANCE_RENAMED', [{ field: 'name', value: name, previousValue: instance.name }]);
      instance.name = name;
      return shown(instance);
    },
    setInstanceProtection({ id, protected: isProtected }: { id: string; protected: boolean }) {
      const instance = managed(id);
      // Setting the value that it already has leaves no event.
      if (instance.isProtected !== isProtected)
        log(instance, 'INSTANCE_PROTECTION_CHANGED', [{ field: 'protected', value: String(isProtected) }]);
      instance.isProtected = isProtected;
      return shown(instance);
    },
    transferInstance({ id, targetID }: { id: string; targetID: string }) {
      const instance = managed(id);
      const source = ownerOf(instance);
      const target = state.organizations.find((one) => one.id === targetID);
      // A target that is no organization must be a member of the present owner. An instance that a
      // person owns has no `source`, so it can only go to an organization.
      const isMember = source?.members.some(({ personId }) => personId === targetID);
      const mayGive = target
        ? viewer.isPlatformAdmin || isAtLeast(roleInOrganization(target, viewer), 'ANALYST')
        : isMember;
      if (!mayGive) refuse(`you may not give ${instance.name} to this owner`);
      if (!RESTING_STATES.includes(instance.state)) refuse(`${instance.name} is being deployed`);
      // `log` looks up the owner anew each time, so the first event lands with the old owner and
      // the second with the new one; when a person receives the instance, only the first is
      // written. Access starts empty, so no entry made under the old owner carries over.
      log(instance, 'INSTANCE_TRANSFERRED_OUT');
      Object.assign(instance, { ownerId: targetID, access: {} });
      log(instance, 'INSTANCE_TRANSFERRED_IN');
      return shown(instance);
    },
    setInstanceFeatureFlags({ input }: { input: { id: string; flags: Parameters<typeof changedFlags>[1] } }) {
      const instance = maintained(input.id);
      if (instance.isProtected) refuse(`${instance.name} is protected`);
      instance.flags = changedFlags(instance, input.flags, viewer.isPlatformAdmin === true);
      // Reads the flags after the change: a key that was reset is gone from them and is logged as
      // 'default'.
      log(
        instance,
        'INSTANCE_FEATURE_FLAGS_CHANGED',
        input.flags.map(({ key }) => ({ field: key, value: String(instance.flags[key] ?? 'default') })),
      );
      return shown(instance);
    },
    setInstanceLocation({ input }: { input: { id: string; awsAccount?: string; awsRegion?: string } }) {
      const instance = maintained(input.id);
      // What isn't given stays as it is, and the pair is checked as a whole: asking only for
      // `dedicated` while the region is `us-east-1` is refused, as that account has just
      // `eu-central-1`.
      const { awsAccount = instance.awsAccount, awsRegion = instance.awsRegion } = input;
      if (instance.isProtected) refuse(`${instance.name} is protected`);
      if (!['CREATED', 'DESTROYED'].includes(instance.state)) refuse(`${instance.name} has deployed resources`);
      if (!ACCOUNTS.some(({ account, regions }) => account === awsAccount && regions.includes(awsRegion ?? '')))
        refuse(`the account ${awsAccount} has no region ${awsRegion}`);
      Object.assign(instance, { awsAccount, awsRegion });
      log(instance, 'INSTANCE_LOCATION_CHANGED', [{ field: 'region', value: awsRegion ?? '' }]);
      return shown(instance);
    },
  };
}
