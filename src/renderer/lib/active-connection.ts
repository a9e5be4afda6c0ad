import { useMemo } from 'react';
import type { ExternalSchema } from '../../shared/external-schema/external-schema.ts';
import type { ExternalInstanceRef, ExternalState } from '../../shared/external-state.ts';
import type { Profile, RuntimeState } from '../../shared/ipc-contracts/profiles.ts';
import { externalProfileStorageKey } from '../../shared/profile-ids.ts';
import { getUseCaseConfig, type SchemaConfig } from '../../shared/use-cases.ts';
import { useExternalConnection } from '../app/ExternalConnectionProvider.tsx';
import { useVandrel } from '../app/VandrelStoreProvider.tsx';

/** What is connected. An external instance that is still connecting, or has failed, hides the local profile. */
export type ActiveConnection =
  | {
      kind: 'external';
      instance: ExternalInstanceRef | null;
      status: ExternalState['status'];
      schema: ExternalSchema | null;
      ready: boolean;
    }
  | { kind: 'local'; profile: Profile; runtime: RuntimeState; ready: boolean }
  | { kind: 'none' };

export function useActiveConnection(): ActiveConnection {
  const { activeProfile, runtimeState } = useVandrel();
  const { state } = useExternalConnection();
  return useMemo(() => {
    if (state.status !== 'idle') {
      const { instance = null, schema = null, status } = state;
      return { kind: 'external', instance, schema, status, ready: status === 'ready' };
    }
    if (activeProfile) {
      return { kind: 'local', profile: activeProfile, runtime: runtimeState, ready: runtimeState.status === 'ready' };
    }
    return { kind: 'none' };
  }, [activeProfile, runtimeState, state]);
}

export function useIsExternal(): boolean {
  return useActiveConnection().kind === 'external';
}

/** The fields of the connection's records; null while none are known. */
export function useConnectionSchemaConfig(): SchemaConfig | null {
  const connection = useActiveConnection();
  if (connection.kind === 'local') return getUseCaseConfig(connection.profile.useCaseId) ?? null;
  return connection.kind === 'external' ? (connection.schema?.record ?? null) : null;
}

/** What the connection can be searched by. */
export function useConnectionSearchConfig(): SchemaConfig | null {
  const connection = useActiveConnection();
  return useMemo(() => {
    if (connection.kind === 'external') return connection.schema?.search ?? null;
    const config = connection.kind === 'local' ? getUseCaseConfig(connection.profile.useCaseId) : undefined;
    return config ? { ...config, fields: config.fields.filter(({ searchable }) => searchable !== false) } : null;
  }, [connection]);
}

/** Scopes what the page remembers for each connection; null: it is remembered until the page closes. */
export function useConnectionStorageKey(): string | null {
  const connection = useActiveConnection();
  if (connection.kind === 'local') return connection.profile.id;
  if (connection.kind === 'none' || !connection.instance) return null;
  return externalProfileStorageKey(connection.instance.instanceId);
}

/** How many values of a search are filled in: usage events carry its shape, never its content. */
export function countFilledFields(value: unknown): number {
  if (value === null || value === undefined) return 0;
  if (typeof value === 'string') return value.trim() === '' ? 0 : 1;
  if (typeof value !== 'object') return 1;
  return Object.values(value).reduce((sum: number, member) => sum + countFilledFields(member), 0);
}
