/*
 * Decides which axes a radar shows: a choice made here comes first, then the stored one, and the
 * defaults where sanitizeAxisIds gives none. Stored axes are read through the bridge for each
 * storage key, and a choice is written back under the same key. The result is also announced to
 * the fingerprintAxes controller, whose requests for this entity go through the same choose
 * function as the user's.
 */
import { useEffect, useMemo, useState } from 'react';
import { defaultAxisIds, sanitizeAxisIds } from '../../../../shared/fingerprint.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { useConnectionStorageKey } from '../../../lib/active-connection.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { useRequests } from '../../../lib/steering/table-steering.ts';
import { fingerprintAxes } from '../fingerprint-controller.ts';

interface Axes {
  storageKey: string | null;
  ids: readonly string[] | null;
}

/** The fields that the radar of an entity shows, and how to choose others: they are kept for each connection. */
export function useFingerprintAxes(entityId: string, config: SchemaConfig) {
  const storageKey = useConnectionStorageKey();
  const [stored, setStored] = useState<Axes | null>(null);
  // Kept apart: what is stored may arrive after the choice, which holds.
  const [chosen, setChosen] = useState<Axes | null>(null);

  useEffect(() => {
    if (storageKey === null) return;
    // An answer for an earlier key, or one after unmounting, is dropped.
    let isCurrent = true;
    const keep = (ids: Axes['ids']) => {
      if (isCurrent) setStored({ storageKey, ids });
    };
    vandrelBridge()
      .fingerprintAxes.get(storageKey)
      .then(keep, () => keep(null));
    return () => {
      isCurrent = false;
    };
  }, [storageKey]);

  // Axes count only under the key they were set for, so those of one connection don't show under
  // another. Without a key, a choice still holds in memory.
  const ids = [chosen, stored].find((axes) => axes?.storageKey === storageKey)?.ids;
  const axisIds = useMemo(() => sanitizeAxisIds(ids, config) ?? defaultAxisIds(config), [ids, config]);
  const choose = (wanted: readonly string[]) => {
    const next = sanitizeAxisIds(wanted, config) ?? defaultAxisIds(config);
    setChosen({ storageKey, ids: next });
    if (storageKey === null) return;
    vandrelBridge()
      .fingerprintAxes.set(storageKey, next)
      .catch(() => {}); // it holds until the view closes
  };

  useRequests(fingerprintAxes, entityId, choose);
  useEffect(() => {
    fingerprintAxes.setActive(entityId, axisIds);
    return () => fingerprintAxes.clearActive(entityId, axisIds);
  }, [entityId, axisIds]);
  return [axisIds, choose] as const;
}
