/*
 * Supplies the fishing game with entities to catch and with names for them, from a local profile
 * or an external connection. The pool is loaded as a query once a connection is ready, while a
 * name is looked up only when label is called. Both choose their source by whether there is a
 * local profile id.
 */
import { useQuery } from '@tanstack/react-query';
import { computeGoldenRecord } from '../../../../shared/golden-record.ts';
import { useActiveConnection } from '../../../connection/active-connection.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { entityLabel } from '../../../lib/entity-label.ts';
import { ONCE_A_VISIT } from '../../../lib/query-options.ts';
import type { Catch } from './catch.ts';
import { externalPool, localPool } from './catch-pool.ts';

interface CatchSource {
  /** Null while there is nothing to fish for. */
  pool: readonly Catch[] | null;
  /** What to call an entity; null when its records don't say. */
  label: (entityId: string) => Promise<string | null>;
}

/** The entities of whatever is connected. */
export function useCatchSource(): CatchSource {
  const connection = useActiveConnection();
  const profileId = connection.kind === 'local' && connection.ready ? connection.profile.id : null;
  const isExternal = connection.kind === 'external' && connection.ready;
  const { data: pool } = useQuery({
    queryKey: ['fishery-pool', profileId, isExternal],
    // A null id means external here, because the query is enabled only with a local id or a ready
    // external connection.
    queryFn: () => (profileId === null ? externalPool(Math.random) : localPool(profileId)),
    enabled: profileId !== null || isExternal,
    ...ONCE_A_VISIT,
    structuralSharing: false,
  });
  const label = async (entityId: string) => {
    const { batches, external } = vandrelBridge();
    const config = connection.kind === 'none' ? null : connection.config;
    const records =
      profileId === null
        ? (await external.entity(entityId))?.records
        : (await batches.loadEntityRecords(profileId, [entityId]))[entityId];
    // Null comes out of every gap: no connection, no records or an empty label.
    return (config && records?.length && entityLabel(computeGoldenRecord(records, config), config)) || null;
  };
  // An empty pool counts as none, just like one that is still loading.
  return { pool: pool?.length ? pool : null, label };
}
