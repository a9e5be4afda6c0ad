/*
 * Sends the page's cloud account calls through the real registry and handlers to an account
 * service started for these tests. A test signs in as one of the service's users, asks by call
 * name, and then checks the answer, the service's state or the requests that it received. Service,
 * registry and handlers are shared by all tests, so the state is put back and the request list
 * emptied before each one. Within a test the steps build on each other, even across a change of
 * user.
 */
import { afterAll, beforeEach, expect, it } from 'vitest';
import { startAccountService } from '../../../test/account-service/account-service.ts';
import { signInTo } from '../../../test/account-service/main-process.ts';
import { freePort } from '../../../test/free-port.ts';
import { channelOf } from '../../shared/bridge/channel-names.ts';
import type { RequestName } from '../../shared/channels.ts';
import { HandlerRegistry } from './registry.ts';

// What the page asks of the cloud account, up to the account service and back.

const service = await startAccountService({
  redirectPorts: [await freePort()],
  tokenSeconds: 60,
  instanceUrls: { claimsdb: 'https://claims.example/graphql' },
});
afterAll(() => service.close());
const { signInAs, signOut } = await signInTo(service);
/**
 * Imported here because a static import would be hoisted and load the handlers before `signInTo`
 * has finished.
 */
const { registerSaasHandlers } = await import('./saas.ts');
const registry = new HandlerRegistry();
registerSaasHandlers(registry);
/**
 * Copied before a test can change anything.
 */
const initialState = structuredClone(service.state);

// biome-ignore lint/suspicious/noExplicitAny: each test knows what it asks for
const ask = (name: string, ...args: unknown[]): Promise<any> =>
  registry.answer(channelOf(`saas.${name}` as RequestName), args);
/**
 * The variables of the changes sent so far, oldest first. Requests that only read are left out, so
 * indexes count mutations alone.
 */
const changesSent = () =>
  service.requests.filter(({ body }) => body.includes('mutation')).map(({ body }) => JSON.parse(body).variables);
const instance = (id: string) => service.state.instances.find((one) => one.id === id);
const nordhaf = () => service.state.organizations.find(({ id }) => id === 'o-nordhaf');

beforeEach(async () => {
  // Signing out comes first, so that any request it causes is cleared below as well.
  await signOut();
  // A new copy each time; otherwise a test would change `initialState` itself and the next one
  // would start from that.
  Object.assign(service.state, structuredClone(initialState));
  service.requests.length = 0;
});

// Lists come back empty and single lookups such as the metrics null, but whatever needs an account
// rejects.
it('has nothing to list while nobody is signed in, and refuses the rest', async () => {
  for (const list of ['instances', 'organizations.list', 'organizations.pendingInvitations'])
    expect(await ask(list)).toEqual([]);
  expect(await ask('organizations.getActive')).toBeNull();
  expect(await ask('instanceMetrics', 'claimsdb')).toBeNull();
  await expect(ask('organizations.setActive', 'o-nordhaf')).rejects.toThrow('not signed in');
  await expect(ask('instance', 'claimsdb')).rejects.toThrow('not signed in');
  await expect(ask('renameInstance', 'claimsdb', 'New')).rejects.toThrow('not signed in');
  // Refusing happens before anything is sent: the service has seen no request.
  expect(service.requests).toEqual([]);
});

it('doesn’t tell an account without a connection that it has nothing', async () => {
  await signInAs('u-priya');
  for (const list of ['instances', 'organizations.list', 'organizations.pendingInvitations']) {
    // Fails one token request only, so it is set up again for each list.
    service.answerNext('/oauth2/token', { status: 503 });
    // An empty list would read as "you have no instances". The call rejects instead, with status 0
    // rather than the service's 503.
    await expect(ask(list)).rejects.toMatchObject({ name: 'SaasApiError', status: 0 });
  }
  // The failures leave the session usable: the next call gets a token and lists all three.
  expect(await ask('instances')).toHaveLength(3);
});

it('reads the instances that the account reaches, and how they are deployed', async () => {
  await signInAs('u-priya');
  // `apiUrl` is empty where there is no address, which `state` alone doesn't tell: `priyalab` is
  // READY without one. It also has no `organizationId`, as it belongs to no organization.
  expect(await ask('instances')).toEqual([
    {
      id: 'claimsdb',
      name: 'Claims Archive',
      hosting: 'managed',
      state: 'READY',
      apiUrl: 'https://claims.example/graphql',
      organizationId: 'o-nordhaf',
    },
    {
      id: 'partners',
      name: 'Partner Directory',
      hosting: 'managed',
      state: 'CREATED',
      apiUrl: '',
      organizationId: 'o-nordhaf',
    },
    { id: 'priyalab', name: 'Trials', hosting: 'managed', state: 'READY', apiUrl: '' },
  ]);
  expect(await ask('instanceMetrics', 'claimsdb')).toEqual({ records: 1_284_906, entities: 902_114 });
  expect(await ask('instanceMetrics', 'partners')).toBeNull();
  expect(await ask('instanceDetails', 'claimsdb')).toEqual({
    createdAt: '2025-01-14T07:20:00Z',
    awsRegion: 'eu-west-1',
  });
  // An instance out of the account's reach and an empty id both give null, not an error.
  expect(await ask('instance', 'kestrels')).toBeNull();
  expect(await ask('instance', '')).toBeNull();

  // The last argument is the language, which shows in the label "Engine-Version" below.
  const settings = await ask('instanceSettings', 'claimsdb', 'de');
  expect(settings.awsAccountOptions).toHaveLength(2);
  // `toMatchObject` also compares the length of an array, so there are exactly four flags, one of
  // each kind.
  expect(settings.featureFlags).toMatchObject([
    { type: 'enum', label: 'Engine-Version', value: '7.4.1', options: ['7.4.1', '7.3.0'], editable: true },
    { type: 'string', value: '', pattern: '^[a-z0-9/-]*$', editable: false },
    { type: 'bool', value: true, defaultValue: true },
    { type: 'int', value: 30, min: 1, max: 365 },
  ]);
});

it('leaves out flags of a kind that it doesn’t know', async () => {
  await signInAs('u-priya');
  const flag = { key: 'a', label: 'A', description: '', editable: true };
  // The first flag has an unknown type and is dropped. The second has no value or limits, which
  // come out as 0 and null.
  const featureFlags = [{ __typename: 'FeatureFlagColor' }, { __typename: 'FeatureFlagInt', ...flag }];
  const body = JSON.stringify({ data: { vandRel: { instance: { featureFlags } } } });
  service.answerNext('/graphql', { status: 200, body });
  expect(await ask('instanceSettings', 'claimsdb', 'en')).toEqual({
    awsAccount: null,
    awsRegion: null,
    awsAccountOptions: null,
    featureFlags: [{ ...flag, type: 'int', value: 0, defaultValue: 0, min: null, max: null }],
  });
});

it('changes instances, and passes on why the service refuses', async () => {
  await signInAs('u-tomas');
  // The name is trimmed on its way: " Claims " is stored as "Claims".
  expect(await ask('renameInstance', 'claimsdb', ' Claims ')).toMatchObject({ id: 'claimsdb', name: 'Claims' });
  const changes = [
    { key: 'logDays', type: 'int', value: 90 },
    { key: 'coreVersion', type: 'enum', reset: true },
  ];
  await ask('setInstanceFeatureFlags', 'claimsdb', changes);
  // The reset leaves no value of its own for `coreVersion`, so only `logDays` remains.
  expect(instance('claimsdb')?.flags).toEqual({ logDays: 90 });
  // Index 1, as the renaming was the first change sent. An int travels as `intValue`, and a reset
  // carries no value at all.
  expect(changesSent()[1].input.flags).toEqual([
    { key: 'logDays', intValue: 90 },
    { key: 'coreVersion', reset: true },
  ]);
  expect(await ask('setInstanceProtection', 'claimsdb', true)).toBe(true);
  // The refusal names the instance by its new name, so the text comes from the service and reaches
  // the page unchanged.
  await expect(ask('setInstanceFeatureFlags', 'claimsdb', changes)).rejects.toThrow('Claims is protected');
  // Handed to a user, the instance leaves its organization, and the field is gone from the answer.
  expect(await ask('transferInstance', 'partners', 'u-bram')).not.toHaveProperty('organizationId');

  await signInAs('u-ida');
  await ask('setInstanceLocation', 'partners', { awsRegion: 'us-east-1', other: 1 });
  // The unknown key `other` is not passed on, and the account that wasn't given isn't sent as null
  // either.
  expect(changesSent().at(-1)).toEqual({ input: { id: 'partners', awsRegion: 'us-east-1' } });
  // `u-bram` owns it since the transfer above; signing in as somebody else doesn't reset the
  // service.
  expect(instance('partners')).toMatchObject({ awsAccount: 'shared', awsRegion: 'us-east-1', ownerId: 'u-bram' });
});

it('reads organizations as far as the account may see them', async () => {
  await signInAs('u-tomas');
  expect(await ask('organizations.list')).toEqual([
    {
      id: 'o-nordhaf',
      name: 'Nordhaf Group',
      domains: ['nordhaf.example'],
      createdAt: '2024-08-07T08:30:00Z',
      memberCount: 3,
      adminCount: 1,
      instanceCount: 2,
      viewerRole: 'ADMIN',
      viewerRoleSource: 'ORGANIZATION',
    },
  ]);
  const { members, invitations } = await ask('organizations.get', 'o-nordhaf');
  // `roleSource` tells where a role comes from: for `claimsdb` it is the organization's, for
  // `partners` one given on the instance itself.
  expect(members[1]).toMatchObject({
    email: 'priya@nordhaf.example',
    lastActive: null,
    external: false,
    assignedInstances: [
      { instanceId: 'claimsdb', role: 'MAINTAINER', roleSource: 'ORGANIZATION' },
      { instanceId: 'partners', role: 'ANALYST', roleSource: 'INSTANCE' },
    ],
  });
  expect(invitations).toMatchObject([{ email: 'clara@winter.example' }]);
  // An instance is listed even if the viewer has no role on it, as with `partners`; its role is
  // null then.
  expect(await ask('organizations.instances', 'o-nordhaf')).toMatchObject([
    { id: 'claimsdb', viewerRole: 'MAINTAINER', owner: { label: 'Nordhaf Group' }, assignedMemberCount: 3 },
    { id: 'partners', viewerRole: null, apiUrl: '', protected: false },
  ]);
  // An organization that the account can't see reads as null.
  expect(await ask('organizations.get', 'o-kestrel')).toBeNull();
  // The search ignores surrounding spaces and the case of the address.
  expect(await ask('organizations.users', ' BRAM@oosterveld.example ')).toMatchObject([{ id: 'u-bram' }]);

  await signInAs('u-bram');
  const seen = await ask('organizations.get', 'o-nordhaf');
  // Null means "not for this account to see", which the page can tell apart from an empty list.
  expect([seen.invitations, seen.members[0].assignedInstances]).toEqual([null, null]);
  expect(await ask('organizations.events', 'o-nordhaf')).toBeNull();
});

it('takes what the service leaves out for none', async () => {
  await signInAs('u-tomas');
  // Makes the service answer the next query with a bare organization plus the given fields.
  const answer = (organization: object) =>
    service.answerNext('/graphql', {
      status: 200,
      body: JSON.stringify({ data: { organizations: { organization: { id: 'o-1', name: 'One', ...organization } } } }),
    });
  answer({ instanceCount: -1, members: [{ id: 'u-1', role: 'VIEWER', joined: 'today' }] });
  // A count of -1 is no count and becomes null. Missing domains become an empty list, but missing
  // assignments stay null, so they don't pass for "none assigned".
  expect(await ask('organizations.get', 'o-1')).toMatchObject({
    instanceCount: null,
    domains: [],
    members: [{ email: null, assignedInstances: null, external: false }],
  });
  answer({ events: { events: [{ id: 'e-1' }] } });
  const nobody = { id: '', name: '', type: '' };
  // Text fields of an incomplete event become empty strings, so each event has the same shape.
  expect(await ask('organizations.events', 'o-1')).toEqual({
    cursor: null,
    events: [{ id: 'e-1', time: '', action: '', actor: nobody, targets: [], context: [] }],
  });
});

it('saves the changes of a member in their order, up to the first that is refused', async () => {
  await signInAs('u-tomas');
  // The parts are applied in the order role, assignments, instance roles, revocations. `kestrels`
  // belongs elsewhere and makes the second part fail halfway.
  const changes = {
    role: 'ANALYST',
    assign: ['partners', 'kestrels'],
    instanceRoles: [{ instanceId: 'partners', role: 'ENGINEER' }],
    revoke: ['claimsdb'],
  };
  await expect(ask('organizations.updateMember', 'o-nordhaf', 'u-bram', changes)).rejects.toThrow(
    'the profile kestrels does not belong to Nordhaf Group',
  );
  // What was saved before the refusal stays: there is no rolling back of the role.
  expect(nordhaf()?.members[2]?.role).toBe('ANALYST');
  // `partners` was assigned before `kestrels` failed, and null stands for access without a role of
  // its own. The ENGINEER role and the revocation of `claimsdb` were never reached.
  expect([instance('partners')?.access['u-bram'], instance('claimsdb')?.access['u-bram']]).toEqual([null, null]);

  // Without the refused assignment the same changes run to their end.
  await ask('organizations.updateMember', 'o-nordhaf', 'u-bram', { ...changes, assign: [] });
  expect(instance('partners')?.access['u-bram']).toBe('ENGINEER');
  expect(instance('claimsdb')?.access).not.toHaveProperty('u-bram');
  // An entry without a role takes away the member's own role on the instance but keeps the access.
  await ask('organizations.updateMember', 'o-nordhaf', 'u-bram', { instanceRoles: [{ instanceId: 'partners' }] });
  expect(instance('partners')?.access['u-bram']).toBeNull();
  await ask('organizations.removeMember', 'o-nordhaf', 'u-bram');
  expect(nordhaf()?.members).toHaveLength(2);

  // Events come newest first, one per page here. The cursor of a page leads to the next older one,
  // which is the role change made just before the removal.
  const newest = await ask('organizations.events', 'o-nordhaf', 1);
  expect(newest.events).toMatchObject([{ action: 'MEMBER_REMOVED', actor: { name: 'Tomas Ekdahlen' } }]);
  const older = await ask('organizations.events', 'o-nordhaf', 1, newest.cursor);
  expect(older.events).toMatchObject([{ action: 'INSTANCE_ROLE_CHANGED' }]);
});

it('invites people, who answer themselves', async () => {
  await signInAs('u-tomas');
  await expect(ask('organizations.invite', 'o-nordhaf', 'nobody@home')).rejects.toThrow('no account uses this address');
  await ask('organizations.invite', 'o-nordhaf', 'lena@fjordmark.example');
  await ask('organizations.revokeInvitation', 'o-nordhaf', 'u-clara');
  await signInAs('u-lena');
  expect(await ask('organizations.pendingInvitations')).toMatchObject([
    { organizationId: 'o-nordhaf', name: 'Nordhaf Group' },
  ]);
  expect(await ask('organizations.acceptInvitation', 'o-nordhaf')).toMatchObject({ viewerRole: 'VIEWER' });
  // Accepting used the invitation up, so it can't be declined afterwards.
  await expect(ask('organizations.declineInvitation', 'o-nordhaf')).rejects.toThrow('the invitation was revoked');
});

it('creates, changes and deletes organizations', async () => {
  await signInAs('u-ida');
  // The domain is trimmed and the empty one dropped: below, removing "fjordmark.example" leaves
  // only the added domain.
  const { id } = await ask('organizations.create', 'Fjordmark', [' fjordmark.example ', '']);
  // An update without changes gives null.
  expect(await ask('organizations.update', id, {})).toBeNull();
  const changes = { name: 'Fjord', addDomains: ['fjord.example'], removeDomains: ['fjordmark.example'] };
  expect(await ask('organizations.update', id, changes)).toMatchObject({ name: 'Fjord', domains: ['fjord.example'] });
  expect(await ask('organizations.delete', id)).toBe(true);
  // Nordhaf still has instances, so the service refuses to delete it.
  await expect(ask('organizations.delete', 'o-nordhaf')).rejects.toThrow('a profile still belongs to it');
});

it('remembers for each account which organization it works for', async () => {
  await signInAs('u-ida');
  // `setActiveOrganization` returns the id as it got it, so the trimming has happened before, when
  // the registry parsed the arguments. A blank id turns into null there in the same way.
  expect(await ask('organizations.setActive', ' o-kestrel ')).toBe('o-kestrel');
  await signInAs('u-tomas');
  expect(await ask('organizations.getActive')).toBeNull();
  await signInAs('u-ida');
  // Tomas's empty choice in between hasn't touched Ida's.
  expect(await ask('organizations.getActive')).toBe('o-kestrel');
  expect(await ask('organizations.setActive', ' ')).toBeNull();
  expect(await ask('organizations.getActive')).toBeNull();
});
