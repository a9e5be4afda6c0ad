import type { RecordGroup } from '../../../lib/entity-graph.ts';
import { cutText } from '../drawing/cut-text.ts';
import type { Point } from '../drawing/point.ts';

interface Ring extends Point {
  radius: number;
}

/** A group of records as a disc on the ring round the entity. */
export interface Cluster extends Point {
  id: string;
  label: string;
  count: number;
  radius: number;
  /** Where it lies on the ring, in degrees. */
  angle: number;
}

const LONGEST_LABEL = 22;

export function clusterRadius(count: number): number {
  return Math.min(22, 8 + 3 * Math.log2(count + 1));
}

/** Even steps, clockwise, the first one straight above the middle. */
export function placeClusters(groups: readonly RecordGroup[], ring: Ring): Cluster[] {
  return groups.map(({ id, label, records }, at) => {
    const angle = (360 * at) / groups.length - 90;
    const radians = (angle * Math.PI) / 180;
    return {
      id,
      label: cutText(label, LONGEST_LABEL, LONGEST_LABEL - 2),
      count: records.length,
      x: ring.x + Math.cos(radians) * ring.radius,
      y: ring.y + Math.sin(radians) * ring.radius,
      radius: clusterRadius(records.length),
      angle,
    };
  });
}

/** Where a node's label goes: this far from it, away from the middle, so that it never lies on the node. */
export function labelPlacement(node: Point, middle: Point, distance: number) {
  const angle = Math.atan2(node.y - middle.y, node.x - middle.x);
  const sideways = Math.cos(angle);
  const anchor = sideways > 0.3 ? 'start' : sideways < -0.3 ? 'end' : 'middle';
  return { x: node.x + sideways * distance, y: node.y + Math.sin(angle) * distance, anchor } as const;
}
