/*
 * Draws layers of the graph as SVG: many links joined into single paths, clique shapes, and rings.
 * Nodes are looked up by index in the fitted layout, and edgeHealth is read at the same index as
 * the full edge list, so neither may be reordered alone. The layers for bundles, health and
 * cliques are memoised and skip rendering as long as the caller passes the same objects.
 */
import { memo } from 'react';
import { GROUP_PALETTE, UNKNOWN_COLOR } from '../../../lib/palette.ts';
import { HEALTH_CRITICAL, HEALTH_WEAK } from '../ClusterHealth/colors.ts';
import type { HealthOverlay } from '../ClusterHealth/overlay.tsx';
import type { GraphEdge } from '../records/detailed-model.ts';
import { type Bundle, bundleEdges, edgePath, linesPath } from './bundles.ts';
import type { FittedLayout } from './fit.ts';
import { blobPath } from './hull.ts';

const CLIQUE_PADDING = 6;
/** In the order in which a legend has them. */
const LEGEND_COLORS = [...GROUP_PALETTE, UNKNOWN_COLOR];

export interface LinesProps {
  d: string;
  stroke: string;
  width: number;
  opacity?: number;
  dashes?: string;
}

/** Any number of lines as one path, whose crossings never add up. */
export function Lines({ d, stroke, width, opacity, dashes }: LinesProps) {
  return (
    <path
      className="vr-graph-lines"
      d={d}
      stroke={stroke}
      strokeWidth={width}
      strokeOpacity={opacity}
      strokeDasharray={dashes}
    />
  );
}

/** All links; those that join records of different colours are thicker. */
export const BundleLines = memo(function BundleLines({
  bundles,
  values,
}: {
  bundles: readonly Bundle[];
  values: readonly string[];
}) {
  // A bundle counts as mixed as soon as one of its links joins different values, and then all of
  // it is drawn at the thicker width.
  const isMixed = ({ edges }: Bundle) => edges.some(({ a, b }) => values[a] !== values[b]);
  return [true, false].map((mixed) => (
    <Lines
      key={String(mixed)}
      d={linesPath(bundles.filter((bundle) => isMixed(bundle) === mixed))}
      stroke="var(--vr-fg)"
      width={mixed ? 1 : 0.4}
    />
  ));
});

/** Those that the entity doesn't hang together by. */
export const HealthyLines = memo(function HealthyLines({
  edges,
  bundles,
  health,
  layout,
}: HealthLinesProps & { bundles: readonly Bundle[] }) {
  const healthy = edges.filter((_, at) => !health.edgeHealth[at]!.joint);
  // Often it hangs together by none: tens of thousands of links need not be gathered again.
  const drawn = healthy.length === edges.length ? bundles : bundleEdges(healthy, layout);
  return <Lines d={linesPath(drawn)} stroke="var(--vr-fg-subtle)" width={0.5} />;
});

interface HealthLinesProps {
  edges: readonly GraphEdge[];
  health: HealthOverlay;
  layout: FittedLayout;
}

export const JointLines = memo(function JointLines({ edges, health: { edgeHealth }, layout }: HealthLinesProps) {
  // Splits the joints into two sets that share no link: bridges get the solid critical line, the
  // rest the dashed weak one.
  const joints = (bridge: boolean) =>
    edgePath(
      edges.filter((_, at) => edgeHealth[at]!.joint && edgeHealth[at]!.bridge === bridge),
      layout.positions,
    );
  return (
    <>
      <Lines d={joints(false)} stroke={HEALTH_WEAK} width={1.4} opacity={0.9} dashes="4 3" />
      <Lines d={joints(true)} stroke={HEALTH_CRITICAL} width={1.8} opacity={0.95} />
    </>
  );
});

/** Each clique as one shape, in the colour that most of its members have. */
export const CliqueBlobs = memo(function CliqueBlobs({
  layout: { positions, radii, groups },
  colors,
}: {
  layout: FittedLayout;
  colors: readonly string[];
}) {
  // Each legend colour is counted among the members, and indexOf takes the first of the highest
  // counts. With counts of 2, 2 and 1 the colour that comes first in the legend wins, so a tie
  // doesn't depend on the order of the members.
  const colorOf = (members: readonly number[]) => {
    const counts = LEGEND_COLORS.map((color) => members.filter((member) => colors[member] === color).length);
    return LEGEND_COLORS[counts.indexOf(Math.max(...counts))]!;
  };
  return groups.map(({ members }) => {
    // The largest member decides: with radii 3 and 5 the shape gets 5 + 6 = 11 as its padding
    // round the centres.
    const padding = members.reduce((most, member) => Math.max(most, radii[member]!), 0) + CLIQUE_PADDING;
    const outline = blobPath(
      members.map((member) => positions[member]!),
      padding,
    );
    const color = colorOf(members);
    return (
      <g key={members[0]} className="vr-clique">
        <path d={outline} fill="var(--vr-surface)" />
        <path d={outline} fill={color} stroke={color} data-records={members.length} />
      </g>
    );
  });
});

/** Rings round single records. */
export function Rings({
  nodes,
  layout: { positions, radii },
  distance,
  colorOf,
  opacity,
}: {
  nodes: Iterable<number>;
  layout: FittedLayout;
  distance: number;
  colorOf: (node: number) => string;
  opacity: number;
}) {
  // The node is the React key, so nodes must not name a record twice.
  return Array.from(nodes, (node) => (
    <circle
      key={node}
      className="vr-graph-lines"
      cx={positions[node]!.x}
      cy={positions[node]!.y}
      r={radii[node]! + distance}
      stroke={colorOf(node)}
      strokeWidth={1.4}
      strokeOpacity={opacity}
    />
  ));
}

export function CliqueLegendMark() {
  return <span className="vr-clique-mark" />;
}
