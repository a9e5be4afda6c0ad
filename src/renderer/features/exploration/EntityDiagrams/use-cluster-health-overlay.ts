import { useMemo, useState } from 'react';
import type { Entity } from '../../../../shared/record-fields.ts';
import { analyzeClusterHealth } from '../../../lib/cluster-health.ts';
import type { ClusterHealthOverlay } from '../ClusterHealth/context.ts';

/** Marks the weak links of what is shown. `isOffered`: the diagram shown now can do that. */
export function useClusterHealthOverlay({ records, edges }: Entity, isOffered: boolean): ClusterHealthOverlay {
  const [isOn, setIsOn] = useState(false);
  const enabled = isOn && isOffered;
  const health = useMemo(() => (enabled ? analyzeClusterHealth(records, edges) : null), [enabled, records, edges]);
  return useMemo(() => ({ enabled, setEnabled: setIsOn, health, available: true }), [enabled, health]);
}
