import { memo } from 'react';
import { HEALTH_WEAK } from '../ClusterHealth/colors.ts';
import type { RecordColors } from '../records/record-colors.ts';
import { type ChordLayout, pointAt } from './chord-layout.ts';

const RADIUS = 3.8;
const NEAR_RADIUS = 4.5;
const CHOSEN_RADIUS = 5.5;
const RING_RADIUS = 9;
/** Closer dots would cover each other with their outlines. */
const OUTLINE_SPACING = 9;

/** All records: one path for each colour. */
export const Dots = memo(function Dots({
  layout: { angles, spacing },
  colored: { colors },
}: {
  layout: ChordLayout;
  colored: RecordColors;
}) {
  const paths = new Map<string, string>();
  for (const [node, color] of colors.entries()) {
    const { x, y } = pointAt(angles[node]!);
    const arc = `a${RADIUS} ${RADIUS} 0 0 1`;
    const dot = `M${(x - RADIUS).toFixed(2)} ${y.toFixed(2)}${arc} ${2 * RADIUS} 0${arc} ${-2 * RADIUS} 0`;
    paths.set(color, (paths.get(color) ?? '') + dot);
  }
  const isOutlined = spacing >= OUTLINE_SPACING;
  return Array.from(paths, ([color, d]) => (
    <path key={color} d={d} fill={color} data-outlined={isOutlined || undefined} />
  ));
});

/** The records that stand out while the others fade, and rings round the chosen ones. */
export function LitDots({
  nodes,
  ringed,
  layout: { angles },
  colorOf,
  isNear,
}: {
  nodes: readonly number[];
  ringed: readonly number[];
  layout: ChordLayout;
  colorOf: (node: number) => string;
  /** They are the neighbours of the record under the pointer. */
  isNear: boolean;
}) {
  return [...new Set([...nodes, ...ringed])].map((node) => {
    const isRinged = ringed.includes(node);
    const { x, y } = pointAt(angles[node]!);
    return (
      <g key={node} className="vr-chord-dots">
        {isRinged && <circle className="vr-chord-ring" cx={x} cy={y} r={RING_RADIUS} stroke={colorOf(node)} />}
        <circle
          data-outlined
          data-chosen={isRinged || undefined}
          cx={x}
          cy={y}
          r={isRinged ? CHOSEN_RADIUS : isNear ? NEAR_RADIUS : RADIUS}
          fill={colorOf(node)}
        />
      </g>
    );
  });
}

/** Marks the records that hold the entity together. */
export function CutRings({ nodes, layout: { angles } }: { nodes: Iterable<number>; layout: ChordLayout }) {
  return Array.from(nodes, (node) => {
    const { x, y } = pointAt(angles[node]!);
    return <circle key={node} className="vr-chord-ring" data-cut cx={x} cy={y} r={RADIUS + 3} stroke={HEALTH_WEAK} />;
  });
}
