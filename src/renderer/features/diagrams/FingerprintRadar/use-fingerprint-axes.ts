/*
 * Reads the stored field ids for the current connection, turns them into a list the radar can
 * draw, and saves new choices through the bridge. Picks in the radar and requests from the keyed
 * controller both go through choose, and the list in effect is reported back to that controller.
 */
import { useEffect, useMemo } from 'react';
import { defaultAxisIds, sanitizeAxisIds } from '../../../../shared/fingerprint.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { useConnectionStorageKey } from '../../../connection/active-connection.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { useRequests } from '../../../lib/steering/table-steering.ts';
import { useStoredValue } from '../../../lib/use-stored-value.ts';
import { fingerprintAxes } from './axes-controller.ts';

/** The fields that the radar of an entity shows, and how to choose others: they are kept for each connection. */
export function useFingerprintAxes(entityId: string, config: SchemaConfig) {
  const storageKey = useConnectionStorageKey();
  const { fingerprintAxes: kept } = vandrelBridge();
  // Without a connection key there is no place to read from or write to, so the hook below gets
  // null.
  const store = storageKey !== null && {
    read: () => kept.get(storageKey),
    write: (ids: readonly string[] | null) => kept.set(storageKey, [...(ids ?? [])]),
  };
  const [ids, setIds] = useStoredValue(['fingerprint-axes', storageKey], store || null);
  // Kept ids are checked on reading too, since the config may have changed after they were saved.
  const axisIds = useMemo(() => sanitizeAxisIds(ids, config) ?? defaultAxisIds(config), [ids, config]);
  const choose = (wanted: readonly string[]) => setIds(sanitizeAxisIds(wanted, config) ?? defaultAxisIds(config));

  useRequests(fingerprintAxes, entityId, choose);
  useEffect(() => {
    fingerprintAxes.setActive(entityId, axisIds);
    return () => fingerprintAxes.clearActive(entityId, axisIds);
  }, [entityId, axisIds]);
  return [axisIds, choose] as const;
}
