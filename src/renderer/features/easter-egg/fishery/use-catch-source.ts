import { useEffect, useState } from 'react';
import { computeGoldenRecord } from '../../../../shared/golden-record.ts';
import { useActiveConnection } from '../../../lib/active-connection.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { entityLabel } from '../../../lib/entity-label.ts';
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
  const [pool, setPool] = useState<readonly Catch[] | null>(null);

  useEffect(() => {
    if (profileId === null && !isExternal) return;
    let isCurrent = true;
    (profileId === null ? externalPool(Math.random) : localPool(profileId)).then(
      (found) => isCurrent && found.length > 0 && setPool(found),
      (error) => console.warn('[fishery] no entities to fish for', error),
    );
    return () => {
      isCurrent = false;
      setPool(null);
    };
  }, [profileId, isExternal]);

  const label = async (entityId: string) => {
    const { batches, external } = vandrelBridge();
    const config = connection.kind === 'none' ? null : connection.config;
    const records =
      profileId === null
        ? (await external.entity(entityId))?.records
        : (await batches.loadEntityRecords(profileId, [entityId]))[entityId];
    return (config && records?.length && entityLabel(computeGoldenRecord(records, config), config)) || null;
  };
  return { pool, label };
}
