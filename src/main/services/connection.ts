/*
 * Joins three sources of state, the external connection, the stored active profile and the local
 * runtime, into answers about what is connected. `getActiveConnection` reads them afresh on each
 * call, and the functions for whole requests build on it: one throws with advice where nothing is
 * ready, another brings both kinds of connection into one flat shape. `readyProfileId` takes a
 * shorter way and asks the two live states directly. Nothing is cached here, so an answer holds
 * for the moment of the call and may differ after an `await`.
 */
import { type ActiveConnection, activeConnection, type ReadyConnection } from '../../shared/active-connection.ts';
import type { ExternalState } from '../../shared/external-state.ts';
import type { RuntimeState } from '../../shared/ipc-contracts/profiles.ts';
import { externalTags, LOCAL_TAGS } from '../../shared/profile-tags.ts';
import { shownAddress } from '../../shared/shown-address.ts';
import type { SchemaConfig } from '../../shared/use-cases.ts';
import { externalConnection } from '../external/external-connection.ts';
import { persistence } from '../persistence/index.ts';
import { vandrelRuntime } from '../vandrel/runtime.ts';

/** For whole requests. What runs once a row asks `readyProfileId`. */
export function getActiveConnection(): ActiveConnection {
  const profile = persistence.getProfile(persistence.getActiveProfileId());
  return activeConnection(externalConnection.getState(), profile, vandrelRuntime.getState());
}

/**
 * The flag alone isn't enough for the narrowed type. A local connection also needs its endpoint
 * and an external one its config, because callers such as `requireConnectionSchemaConfig` read
 * these without a null check.
 */
function isReady(connection: ActiveConnection): connection is ReadyConnection {
  if (connection.kind === 'none' || !connection.ready) return false;
  return connection.kind === 'local' ? connection.endpointUrl !== null : connection.config !== null;
}

/** Throws where nothing is ready, with what an agent or a user can do about it. */
export function requireReadyConnection(): ReadyConnection {
  const connection = getActiveConnection();
  if (isReady(connection)) return connection;
  throw new Error(whatToDo(connection));
}

function whatToDo(connection: ActiveConnection): string {
  switch (connection.kind) {
    case 'local':
      return `The Vandrel engine is not ready (status: ${connection.runtime.status}). Wait for it, or activate another profile with vandrel_amblet_activate_profile.`;
    case 'external': {
      const name = connection.instance?.name ?? 'the profile';
      // Any status but 'failed' is told as still connecting, so the advice to retry fits both
      // cases.
      const problem = connection.status === 'failed' ? `connecting to ${name} failed` : `still connecting to ${name}`;
      return `No profile is ready — ${problem}. Retry with vandrel_amblet_activate_profile.`;
    }
    case 'none':
      return 'No profile is active. Activate one with vandrel_amblet_activate_profile (vandrel_amblet_list_profiles shows them).';
  }
}

/** The fields by which the records of the connection are read. */
export function requireConnectionSchemaConfig(): SchemaConfig {
  return requireReadyConnection().config;
}

export interface ConnectionInfo {
  profileId: string | null;
  name: string | null;
  tags: readonly string[];
  schema: string | null;
  status: RuntimeState['status'];
  ready: boolean;
  endpoint: string | null;
  error?: { message: string; detail?: string };
}

/**
 * The external side says 'connecting' where the runtime says 'starting'. The other external
 * statuses pass through unchanged, so one that `RuntimeState` lacks fails to compile here until it
 * is mapped.
 */
function unifyStatus(status: RuntimeState['status'] | ExternalState['status']): RuntimeState['status'] {
  return status === 'connecting' ? 'starting' : status;
}

/**
 * The result is wrapped in `error` so that it can be spread: `false && errorOf(...)` then adds no
 * key at all. An undefined or empty detail is left out in the same way.
 */
const errorOf = (message: string, detail?: string) => ({ error: { message, ...(detail && { detail }) } });

/** What is connected, in the words that serve every kind of connection. */
export function connectionInfo(): ConnectionInfo {
  const connection = getActiveConnection();
  switch (connection.kind) {
    case 'local': {
      const { profile, runtime, config, ready, endpointUrl } = connection;
      return {
        profileId: profile.id,
        name: profile.name,
        tags: LOCAL_TAGS,
        schema: config.id,
        status: runtime.status,
        ready,
        endpoint: endpointUrl,
        ...(runtime.status === 'failed' && errorOf(runtime.message, runtime.detail)),
      };
    }
    case 'external': {
      const { instance, status, config, ready } = connection;
      // The error is taken from the external state itself, not from the combined connection.
      const { error } = externalConnection.getState();
      return {
        profileId: instance?.instanceId ?? null,
        name: instance?.name ?? null,
        tags: externalTags(instance),
        schema: config?.id ?? null,
        status: unifyStatus(status),
        ready,
        endpoint: instance ? shownAddress(instance.apiUrl) : null,
        ...(error && errorOf(error.code, error.detail)),
      };
    }
    case 'none':
      return { profileId: null, name: null, tags: [], schema: null, status: 'idle', ready: false, endpoint: null };
  }
}

/** The profile whose engine or instance answers now. It reads no settings: long jobs ask before every row. */
export function readyProfileId(): string | null {
  const external = externalConnection.getState();
  // An external connection that isn't idle decides alone. While it is connecting or has failed,
  // the answer is null even if the local engine is ready.
  if (external.status !== 'idle') return external.status === 'ready' ? (external.instance?.instanceId ?? null) : null;
  const runtime = vandrelRuntime.getState();
  return runtime.status === 'ready' ? runtime.profileId : null;
}

/**
 * This doesn't look at `ready`, so an instance that is still connecting is named too. Where the
 * answer must mean that something can be queried, use `readyProfileId`.
 */
export function activeInstanceId(): string | null {
  const connection = getActiveConnection();
  return connection.kind === 'external' ? (connection.instance?.instanceId ?? null) : null;
}
