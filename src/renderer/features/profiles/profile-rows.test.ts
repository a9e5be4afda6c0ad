/*
 * Checks how local profiles, cloud instances and self-run deployments become rows of one table.
 * Each test builds rows through `rowsOf`, from the lists and the bits of context it cares about,
 * and compares only the fields that matter to the case. The last tests cover what deleting a row
 * aims at and how the kinds are sorted together.
 */
import { expect, it } from 'vitest';
import type { ExternalState } from '../../../shared/external-state.ts';
import { mergeInstances, type SaasInstance } from '../../../shared/saas-account.ts';
import { buildProfileRows, deleteTarget, type ProfileLists, type ProfileRowContext } from './profile-rows.ts';

/**
 * `numeric` puts 'alpha 2' before 'alpha 10', and the base sensitivity makes 'Alpha' and 'ALPHA'
 * equal.
 */
const { compare } = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });
/**
 * The resting state: no active profile, no engine running, nothing counted and nothing connected.
 * Cases lay their own context over it.
 */
const nothingElse: ProfileRowContext = {
  activeProfileId: null,
  runtime: { status: 'idle' },
  numbers: new Map(),
  metrics: new Map(),
  external: { status: 'idle' },
};

/**
 * Lists that a test leaves out are empty, so the first row is the one under test.
 */
function rowsOf(lists: Partial<ProfileLists>, context: Partial<ProfileRowContext> = {}) {
  const all = { profiles: [], instances: [], unmanaged: [], ...lists };
  return buildProfileRows(all, { ...nothingElse, ...context }, compare);
}

const local = { id: 'p', name: 'Customers', useCaseId: 'person' } as const;
/**
 * Deployed and not attached, so by itself it can be activated but not deleted.
 */
const cloud: SaasInstance = { id: 'abcdefgh', name: 'Claims', hosting: 'managed', state: 'READY', apiUrl: 'https://c' };
const selfRun = { id: 'u0123456789ab', name: 'Gateway', apiUrl: 'http://gateway', createdAt: 1 };

/**
 * An error comes only with 'failed'. The instance is named by its account id, which is what rows
 * are matched by.
 */
const connection = (instanceId: string, status: ExternalState['status']): Partial<ProfileRowContext> => ({
  external: {
    status,
    instance: { instanceId, name: '', apiUrl: '', origin: 'saas' },
    ...(status === 'failed' && { error: { code: 'unreachable', detail: 'no answer' } }),
  },
});

// The last case gives numbers without making the profile active: counts don't depend on a running
// engine.
it.each<[string, Partial<ProfileRowContext>, object]>([
  ['is not active', {}, { tone: 'neutral', status: 'idle', badge: null, activatable: true, endpoint: '' }],
  [
    'has a running engine',
    { activeProfileId: 'p', runtime: { status: 'ready', profileId: 'p', endpointUrl: 'http://localhost:1/graphql' } },
    { tone: 'ready', pulse: true, badge: 'active', activatable: false, endpoint: 'http://localhost:1/graphql' },
  ],
  [
    'has an engine that failed',
    { activeProfileId: 'p', runtime: { status: 'failed', profileId: 'p', message: '' } },
    { tone: 'error', pulse: false, status: 'active', badge: 'active', activatable: false },
  ],
  ['has datasets', { numbers: new Map([['p', { records: 9, entities: 4 }]]) }, { records: 9, entities: 4 }],
])('shows a local profile that %s', (_case, context, expected) => {
  // A local profile can be exported in each of these states, so that is expected here once for all
  // cases.
  expect(rowsOf({ profiles: [local] }, context)[0]).toMatchObject({ exportMode: 'enabled', ...expected });
});

// No profile is active here, so the address comes from the stored fields alone. A set port wins:
// 4000 replaces the 3000 of the last endpoint.
it('shows where an engine that rests will answer', () => {
  const lastEndpoint = 'http://localhost:3000/graphql';
  const endpointOf = (more: object) => rowsOf({ profiles: [{ ...local, ...more }] })[0]?.endpoint;
  expect(endpointOf({ lastEndpoint })).toBe(lastEndpoint);
  expect(endpointOf({ lastEndpoint, port: 4000 })).toBe('http://localhost:4000/graphql');
});

// Each case gives changes to the instance, the context and the expected part of the row. The one
// that is connected and gone lays status 'ready' over a failed state and so keeps its error: the
// row stays active and exportable, but its tone is 'error' and it doesn't pulse. When the
// connection itself failed, the badge says so and export needs a connection first.
it.each<[string, Partial<SaasInstance>, Partial<ProfileRowContext>, object]>([
  [
    'is deployed',
    {},
    {},
    { tone: 'ready', pulse: false, status: 'idle', activatable: true, exportMode: 'needs-connection', records: null },
  ],
  [
    'is connected',
    {},
    connection('abcdefgh', 'ready'),
    { pulse: true, status: 'active', badge: 'active', activatable: false, exportMode: 'enabled' },
  ],
  [
    'is connected and gone',
    {},
    { external: { ...connection('abcdefgh', 'failed').external!, status: 'ready' } },
    { tone: 'error', pulse: false, status: 'active', badge: 'active', exportMode: 'enabled' },
  ],
  [
    'could not be connected',
    {},
    connection('abcdefgh', 'failed'),
    {
      tone: 'error',
      badge: 'failed',
      activatable: false,
      connectionError: 'no answer',
      exportMode: 'needs-connection',
    },
  ],
  ['is not the connected one', {}, connection('hgfedcba', 'ready'), { status: 'idle', activatable: true }],
  [
    'is not deployed',
    { state: 'CREATED' },
    {},
    { dimmed: true, undeployedHint: true, endpoint: '', status: 'not-deployed', exportMode: 'unavailable' },
  ],
  [
    "is attached and can't be read",
    { state: '', attached: true, unreadable: true },
    {},
    { tone: 'neutral', status: 'unreadable', dimmed: true, undeployedHint: false, activatable: false },
  ],
])('shows a cloud instance that %s', (_case, instance, context, expected) => {
  expect(rowsOf({ instances: [{ ...cloud, ...instance }] }, context)[0]).toMatchObject(expected);
});

it('tells no reason beside the counts of a deployment that the user runs, nor can it be exported', () => {
  // Connected under its own id, without the prefix that cloud rows carry.
  const [row] = rowsOf({ unmanaged: [selfRun] }, connection(selfRun.id, 'failed'));
  expect(row).toMatchObject({ tags: ['external', 'no-auth'], countsUnknown: true, exportMode: 'unavailable' });
  // The failure still shows in tone and badge; only the reason is kept out of the row.
  expect(row).not.toHaveProperty('connectionError');
});

// Local and self-run rows carry their own id, while a cloud row has to lose its storage prefix
// before the id is of use.
it('deletes, detaches or leaves alone by the id that each kind is known by', () => {
  const targetOf = (lists: Partial<ProfileLists>) => deleteTarget(rowsOf(lists)[0]!);
  expect(targetOf({ profiles: [local] })).toEqual({ id: 'p', name: 'Customers', kind: 'local' });
  expect(targetOf({ unmanaged: [selfRun] })).toEqual({ id: selfRun.id, name: 'Gateway', kind: 'unmanaged' });
  expect(targetOf({ instances: [{ ...cloud, attached: true }] })).toMatchObject({ id: 'abcdefgh', kind: 'attached' });
  // An instance that is only in the account has nothing to detach, so there is no target.
  expect(targetOf({ instances: [cloud] })).toBeNull();
  // The same instance is in the account and attached by hand. Merged into one row it keeps its
  // account tag, gains 'external' and can be detached.
  const [both] = rowsOf({ instances: mergeInstances([cloud], [{ ...cloud, attached: true }]) });
  expect([both!.tags, deleteTarget(both!)]).toEqual([
    ['managed', 'external'],
    { id: 'abcdefgh', name: cloud.name, kind: 'attached' },
  ]);
});

it('sorts all kinds by name, as people do', () => {
  const names = ['beta', 'alpha 10', 'Alpha', 'alpha 2'];
  // The name serves as the id too, which keeps the ids distinct.
  const profiles = names.map((name) => ({ ...local, id: name, name }));
  const rows = rowsOf({ profiles, instances: [{ ...cloud, name: 'ALPHA' }] });
  // 'Alpha' and 'ALPHA' compare as equal, so the stable sort leaves them in the order of the
  // lists, with the local one before the cloud one.
  expect(rows.map(({ name }) => name)).toEqual(['Alpha', 'ALPHA', 'alpha 2', 'alpha 10', 'beta']);
});
