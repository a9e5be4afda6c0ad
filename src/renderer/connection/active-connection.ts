import { useMemo } from 'react';
import { type ActiveConnection, activeConnection } from '../../shared/active-connection.ts';
import { externalProfileStorageKey } from '../../shared/profile-ids.ts';
import type { SchemaConfig } from '../../shared/use-cases.ts';
import { useExternalConnection } from './ExternalConnectionProvider.tsx';
import { useVandrel } from './VandrelStoreProvider.tsx';

export type { ActiveConnection };

export function useActiveConnection(): ActiveConnection {
  const { activeProfile, runtimeState } = useVandrel();
  const { state } = useExternalConnection();
  return useMemo(() => activeConnection(state, activeProfile, runtimeState), [state, activeProfile, runtimeState]);
}

export function useIsExternal(): boolean {
  return useActiveConnection().kind === 'external';
}

/** The fields of the connection's records; null while none are known. */
export function useConnectionSchemaConfig(): SchemaConfig | null {
  const connection = useActiveConnection();
  return connection.kind === 'none' ? null : connection.config;
}

/** What the connection can be searched by. */
export function useConnectionSearchConfig(): SchemaConfig | null {
  const connection = useActiveConnection();
  return useMemo(() => {
    if (connection.kind === 'none') return null;
    if (connection.kind === 'external') return connection.schema?.search ?? null;
    const { config } = connection;
    return { ...config, fields: config.fields.filter(({ searchable }) => searchable !== false) };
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
