import type { TFunction } from 'i18next';
import { useMemo } from 'react';
import type { DiagramLegendEntry } from '../../../components/diagram-card/LegendMark.tsx';
import { pairKey } from '../../../lib/entity-graph.ts';
import type { DetailedModel } from '../records/detailed-model.ts';
import { CutRecordMark } from './CutRecordMark.tsx';
import type { ClusterHealthFindings } from './cluster-health.ts';
import { HEALTH_CRITICAL, HEALTH_WEAK } from './colors.ts';
import { useClusterHealth } from './context.ts';

export interface EdgeHealth {
  /** The entity hangs together by this link. */
  joint: boolean;
  /** And by it alone. */
  bridge: boolean;
}

export interface HealthOverlay {
  /** One for each link of the drawing, in its order. */
  edgeHealth: EdgeHealth[];
  /** The places of the records that hold the entity together. */
  cutNodes: Set<number>;
}

const HEALTHY: EdgeHealth = { joint: false, bridge: false };

/** Finds what the report names among what a diagram draws. */
export function projectHealth(
  { problematicEdges, problematicNodes }: Pick<ClusterHealthFindings, 'problematicEdges' | 'problematicNodes'>,
  { nodes, edges }: DetailedModel,
): HealthOverlay {
  const joints = new Map(problematicEdges.map(({ key, severity }) => [key, severity]));
  const cutIds = new Set(problematicNodes.map(({ id }) => id));
  return {
    edgeHealth: edges.map(({ a, b }) => {
      const severity = joints.size > 0 && joints.get(pairKey(nodes[a]!.id, nodes[b]!.id));
      return severity ? { joint: true, bridge: severity === 'critical' } : HEALTHY;
    }),
    cutNodes: new Set(nodes.flatMap(({ id }, at) => (cutIds.has(id) ? [at] : []))),
  };
}

/** What a diagram marks while the overlay is on; null otherwise. */
export function useHealthOverlay(model: DetailedModel): HealthOverlay | null {
  const { enabled, health } = useClusterHealth();
  return useMemo(() => (enabled && health ? projectHealth(health, model) : null), [enabled, health, model]);
}

/** What a diagram adds to its text and legend while it marks them. */
export function clusterHealthFooter(t: TFunction): { hint: string; legend: DiagramLegendEntry[] } {
  return {
    hint: t('exploration.clusterHealth.legendHint'),
    legend: [
      { label: t('exploration.clusterHealth.legendCritical'), color: HEALTH_CRITICAL, mark: 'line' },
      { label: t('exploration.clusterHealth.legendJoint'), color: HEALTH_WEAK, mark: 'dashed' },
      { label: t('exploration.clusterHealth.legendCutVertex'), mark: <CutRecordMark /> },
    ],
  };
}
