/*
 * Turns the three lists of profiles and what is known of their state into one sorted list of rows,
 * so that the table needn't tell the kinds apart. A local row takes its look from the active id
 * and the engine's runtime state. Cloud and self-run rows take theirs from the one external
 * connection: `connectionTo` tells whether it is theirs, and `connectionLook` turns that into
 * tone, status, badge and pulse. `deleteTarget` and `ownId` lead back from a row to the id its
 * source knows.
 */
import { endpointForPort } from '../../../shared/endpoint.ts';
import { type ExternalState, externalLight } from '../../../shared/external-state.ts';
import type { Profile, RuntimeState } from '../../../shared/ipc-contracts/profiles.ts';
import type { UnmanagedProfile } from '../../../shared/ipc-contracts/self-run-profiles.ts';
import { EXTERNAL_KEY_PREFIX, externalStorageKey } from '../../../shared/profile-ids.ts';
import { attachedTags, instanceTags, LOCAL_TAGS, unmanagedTags } from '../../../shared/profile-tags.ts';
import {
  type InstanceMetrics,
  type InstanceTone,
  instanceTone,
  isDeployed,
  type SaasInstance,
} from '../../../shared/saas-account.ts';
import { shownAddress } from '../../../shared/shown-address.ts';
import type { DeleteTarget } from './DeleteProfileDialog.tsx';

/**
 * 'idle' is left out because a row without a connection has `undefined` instead.
 */
type ConnectionStatus = Exclude<ExternalState['status'], 'idle'>;

/**
 * Ties each path to the name of its parameter, so an instance id can't be put into a profile
 * route.
 */
type ProfileRoute<Page extends string> =
  | { to: `/profiles/$profileId/${Page}`; params: { profileId: string } }
  | { to: `/instances/$instanceId/${Page}`; params: { instanceId: string } };

/** A profile of any kind, as the table of profiles shows it. */
export interface ProfileRow {
  /** Of a cloud instance its storage key, not the id that it has in the account. */
  id: string;
  kind: 'local' | 'external' | 'unmanaged';
  name: string;
  note: string;
  tags: readonly string[];
  tone: InstanceTone;
  /**
   * Set for a live engine or connection only. A deployed instance at rest may have the tone
   * 'ready' and still not pulse.
   */
  pulse: boolean;
  /**
   * 'active' tells which profile is in use, not that it works: with a failed engine it stays
   * 'active' and the tone turns to 'error'.
   */
  status: 'active' | 'idle' | 'connecting' | 'failed' | 'unreadable' | 'not-deployed';
  badge: 'active' | 'connecting' | 'failed' | null;
  schema: string;
  /** Null until they are known, and where nobody can tell. */
  records: number | null;
  entities: number | null;
  /** Nobody will ever be able to tell them. */
  countsUnknown: boolean;
  endpoint: string;
  dimmed: boolean;
  undeployedHint: boolean;
  /**
   * False for the profile already in use, for one whose connection is being made or has failed,
   * and for an instance that isn't deployed.
   */
  activatable: boolean;
  editTo: ProfileRoute<'edit'>;
  exportTo: ProfileRoute<'export'>;
  /**
   * 'needs-connection' is for a deployed cloud instance that isn't the one connected.
   */
  exportMode: 'enabled' | 'needs-connection' | 'unavailable';
  /**
   * 'disabled' is for a cloud instance that wasn't attached by hand.
   */
  deleteMode: 'delete' | 'detach' | 'disabled';
  /** Why the connection to it failed. */
  connectionError?: string;
}

/** What is known of the profiles beside their lists. All maps are by the profile's or instance's own id. */
export interface ProfileRowContext {
  activeProfileId: string | null;
  /**
   * Speaks of the active profile only; rows of other local profiles ignore it.
   */
  runtime: RuntimeState;
  numbers: ReadonlyMap<string, InstanceMetrics>;
  /** Null for an instance that has no numbers. */
  metrics: ReadonlyMap<string, InstanceMetrics | null>;
  external: ExternalState;
}

export interface ProfileLists {
  profiles: readonly Profile[];
  instances: readonly SaasInstance[];
  unmanaged: readonly UnmanagedProfile[];
}

export function buildProfileRows(
  { profiles, instances, unmanaged }: ProfileLists,
  context: ProfileRowContext,
  compareNames: (a: string, b: string) => number,
): ProfileRow[] {
  // The spread makes a new array, so sorting in place leaves the callers' lists alone. Equal names
  // keep this order: local, cloud, self-run.
  return [
    ...profiles.map((profile) => localRow(profile, context)),
    ...instances.map((instance) => externalRow(instance, context)),
    ...unmanaged.map((profile) => unmanagedRow(profile, context)),
  ].sort((a, b) => compareNames(a.name, b.name));
}

const RUNTIME_TONE: Readonly<Record<RuntimeState['status'], InstanceTone>> = {
  ready: 'ready',
  starting: 'busy',
  stopping: 'busy',
  failed: 'error',
  idle: 'neutral',
};

function localRow(profile: Profile, { activeProfileId, runtime, numbers }: ProfileRowContext): ProfileRow {
  const { id, name, note = '', useCaseId, port, lastEndpoint = '' } = profile;
  const isActive = id === activeProfileId;
  // The runtime state has no profile of its own in this lookup, so without the check each local
  // row would show the active one's tone.
  const tone = isActive ? RUNTIME_TONE[runtime.status] : 'neutral';
  // The address is taken from the runtime only while the engine is ready.
  const liveEndpoint = isActive && runtime.status === 'ready' ? runtime.endpointUrl : undefined;
  // For the endpoint the live address comes first, then the set port, then the last known address.
  // With port 4000 and a last endpoint on 3000, a resting profile shows 4000.
  return {
    id,
    kind: 'local',
    name,
    note,
    tags: LOCAL_TAGS,
    tone,
    pulse: tone === 'ready',
    status: isActive ? 'active' : 'idle',
    badge: isActive ? 'active' : null,
    schema: useCaseId,
    records: numbers.get(id)?.records ?? null,
    entities: numbers.get(id)?.entities ?? null,
    countsUnknown: false,
    endpoint: liveEndpoint ?? (port ? endpointForPort(port) : lastEndpoint),
    dimmed: false,
    undeployedHint: false,
    activatable: !isActive,
    ...profileRoutes(id),
    exportMode: 'enabled',
    deleteMode: 'delete',
  };
}

function externalRow(instance: SaasInstance, { metrics, external }: ProfileRowContext): ProfileRow {
  const { id, name, hosting, apiUrl, attached = false, alsoAttached = false, unreadable = false } = instance;
  const connection = connectionTo(id, external);
  const deployed = isDeployed(instance);
  // Undefined while not read and null where there are no numbers; the row shows null for both.
  const counts = metrics.get(id);
  // The row's id gets the storage prefix, while routes and lookups use the plain id. An instance
  // that isn't deployed has no address, is dimmed and can't be exported, but the hint about it is
  // held back when it is merely unreadable. Only status 'ready' of its own connection enables the
  // export.
  return {
    id: externalStorageKey(id),
    kind: 'external',
    name,
    note: '',
    tags: attached ? attachedTags(hosting) : instanceTags(hosting ?? 'managed'),
    schema: 'custom',
    records: counts?.records ?? null,
    entities: counts?.entities ?? null,
    countsUnknown: false,
    endpoint: deployed ? shownAddress(apiUrl) : '',
    dimmed: !deployed,
    undeployedHint: !deployed && !unreadable,
    editTo: { to: '/instances/$instanceId/edit', params: { instanceId: id } },
    exportTo: { to: '/instances/$instanceId/export', params: { instanceId: id } },
    exportMode: !deployed ? 'unavailable' : connection === 'ready' ? 'enabled' : 'needs-connection',
    deleteMode: attached || alsoAttached ? 'detach' : 'disabled',
    ...connectionLook(connection, external, {
      tone: instanceTone(instance),
      status: unreadable ? 'unreadable' : deployed ? 'idle' : 'not-deployed',
    }),
    activatable: deployed && !connection,
    ...(connection === 'failed' && external.error && { connectionError: external.error.detail }),
  };
}

/**
 * Nothing reads counts for this kind, so they are null and marked as unknown for good. A failed
 * connection shows in tone and badge, without its reason.
 */
function unmanagedRow(profile: UnmanagedProfile, { external }: ProfileRowContext): ProfileRow {
  const { id, name, note = '', apiUrl } = profile;
  const connection = connectionTo(id, external);
  return {
    id,
    kind: 'unmanaged',
    name,
    note,
    tags: unmanagedTags(profile),
    schema: 'custom',
    records: null,
    entities: null,
    countsUnknown: true,
    endpoint: shownAddress(apiUrl),
    dimmed: false,
    undeployedHint: false,
    ...profileRoutes(id),
    exportMode: 'unavailable',
    deleteMode: 'delete',
    ...connectionLook(connection, external, { tone: 'neutral', status: 'idle' }),
    activatable: !connection,
  };
}

/**
 * Serves local and self-run profiles alike, as both are routed by their own id.
 */
function profileRoutes(profileId: string): Pick<ProfileRow, 'editTo' | 'exportTo'> {
  const params = { profileId };
  return {
    editTo: { to: '/profiles/$profileId/edit', params },
    exportTo: { to: '/profiles/$profileId/export', params },
  };
}

/** Undefined unless it is the one that is connected, or was to be. */
function connectionTo(id: string, { status, instance }: ExternalState): ConnectionStatus | undefined {
  // There is one external connection at a time, so at most the row with this id gets its status.
  return status !== 'idle' && instance?.instanceId === id ? status : undefined;
}

const CONNECTION_LOOK: Readonly<Record<ConnectionStatus, Pick<ProfileRow, 'tone' | 'status' | 'badge'>>> = {
  connecting: { tone: 'busy', status: 'connecting', badge: 'connecting' },
  ready: { tone: 'ready', status: 'active', badge: 'active' },
  failed: { tone: 'error', status: 'failed', badge: 'failed' },
};

/**
 * `resting` is the look of a row that isn't the connected one. For the connected one the table
 * above gives the look, and the light may then overrule its tone.
 */
function connectionLook(
  connection: ConnectionStatus | undefined,
  external: ExternalState,
  resting: Pick<ProfileRow, 'tone' | 'status'>,
) {
  // `pulse` comes last and is false even if the resting tone is 'ready'.
  if (!connection) return { badge: null, ...resting, pulse: false };
  // The light can be 'failed' while the status is still 'ready', when a connected instance stops
  // answering. The row then keeps status and badge 'active', but gets the tone 'error' and no
  // pulse.
  const light = externalLight(external);
  return {
    ...CONNECTION_LOOK[connection],
    ...(light === 'failed' && { tone: 'error' as const }),
    pulse: light === 'ready',
  };
}

/** Null for what only the cloud account can delete. */
export function deleteTarget(row: ProfileRow): DeleteTarget | null {
  if (row.deleteMode === 'disabled') return null;
  // A cloud row that gets this far can only be detached, hence the kind 'attached'. The other
  // kinds keep their name.
  return { id: ownId(row), name: row.name, kind: row.kind === 'external' ? 'attached' : row.kind };
}

/** The id by which the account, the connection and the local store know what the row shows. */
export function ownId({ id }: Pick<ProfileRow, 'id'>): string {
  // Ids without the prefix come back unchanged, so any row can be passed in without asking for its
  // kind.
  return id.startsWith(EXTERNAL_KEY_PREFIX) ? id.slice(EXTERNAL_KEY_PREFIX.length) : id;
}
