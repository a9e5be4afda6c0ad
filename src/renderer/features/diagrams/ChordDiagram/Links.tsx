/*
 * Draws the links in their different states: at rest, lit, marked by health, and the single one
 * under the pointer. Links of one look are joined by chordPath into one path, so even thousands of
 * them need just a few elements. The memoized components compare their props by reference, which
 * spares them the work while only the pointer moves.
 */
import { memo } from 'react';
import { HEALTH_CRITICAL, HEALTH_WEAK } from '../ClusterHealth/colors.ts';
import type { HealthOverlay } from '../ClusterHealth/overlay.tsx';
import type { DetailedModel, GraphEdge } from '../records/detailed-model.ts';
import type { ChordLayout } from './chord-layout.ts';
import { chordPath } from './chord-links.ts';

interface LinksProps {
  edges: readonly GraphEdge[];
  layout: ChordLayout;
}

/** Those between two groups are thicker than those inside one. */
function BothWidths({
  edges,
  layout: { angles },
  values,
  across,
  inside,
}: LinksProps & { values: readonly string[]; across: number; inside: number }) {
  // Two records without a value both have '' and so count as inside one group.
  const isAcross = ({ a, b }: GraphEdge) => values[a] !== values[b];
  return (
    <>
      <path d={chordPath(edges.filter(isAcross), angles)} strokeWidth={across} />
      <path
        d={chordPath(
          edges.filter((edge) => !isAcross(edge)),
          angles,
        )}
        strokeWidth={inside}
      />
    </>
  );
}

/**
 * Mixed, not translucent: of lines finer than a pixel the browser draws piece after piece, so that thousands of
 * crossings would add up to black.
 */
const faint = (color: string, percent: number) => `color-mix(in srgb, var(${color}) ${percent}%, var(--vr-surface))`;

export const RestingLinks = memo(function RestingLinks(props: LinksProps & { values: readonly string[] }) {
  return (
    <g stroke={faint('--vr-fg', 22)}>
      <BothWidths {...props} across={1} inside={0.2} />
    </g>
  );
});

export const LitLinks = memo(function LitLinks({
  color,
  ...props
}: LinksProps & { values: readonly string[]; color: string }) {
  return (
    <g className="vr-chord-lines" stroke={color} opacity="0.85">
      <BothWidths {...props} across={1.8} inside={1.4} />
    </g>
  );
});

/**
 * Shared by HealthLinks and PointedLink, so that a joint keeps its colour and dashes under the
 * pointer.
 */
const JOINTS = {
  thin: { stroke: HEALTH_WEAK, opacity: 0.9, strokeWidth: 1.4, strokeDasharray: '4 3' },
  critical: { stroke: HEALTH_CRITICAL, opacity: 0.95, strokeWidth: 1.8 },
};

export const HealthLinks = memo(function HealthLinks({
  model: { edges },
  layout: { angles },
  health: { edgeHealth },
}: {
  model: DetailedModel;
  layout: ChordLayout;
  health: HealthOverlay;
}) {
  // edgeHealth runs parallel to edges, so the two are paired by position before filtering would
  // shift the indexes.
  const joints = edges.map((edge, at) => ({ edge, ...edgeHealth[at]! }));
  const pathOf = (isWanted: (link: (typeof joints)[number]) => boolean) =>
    chordPath(
      joints.filter(isWanted).map(({ edge }) => edge),
      angles,
    );
  // Later paths lie on top: the bridges cover the thin joints, and those cover the faint rest. A
  // kind without links gives an empty path.
  return (
    <>
      <path d={pathOf(({ joint }) => !joint)} stroke={faint('--vr-fg-subtle', 15)} strokeWidth="0.5" />
      <path d={pathOf(({ joint, bridge }) => joint && !bridge)} {...JOINTS.thin} />
      <path d={pathOf(({ bridge }) => bridge)} {...JOINTS.critical} />
    </>
  );
});

/** The link under the pointer. */
export function PointedLink({
  edge,
  layout,
  health,
}: {
  edge: GraphEdge;
  layout: ChordLayout;
  /** Of this link, while the overlay marks it. */
  health: HealthOverlay['edgeHealth'][number] | undefined;
}) {
  // No health means that the overlay is off. Otherwise a joint takes its look from JOINTS, and a
  // link that is no joint stays subtle.
  const look = !health
    ? { stroke: 'var(--vr-fg)', opacity: 0.5 }
    : health.joint
      ? JOINTS[health.bridge ? 'critical' : 'thin']
      : { stroke: 'var(--vr-fg-subtle)', opacity: 0.6 };
  // The width stands after the spread, so 2 replaces the 1.4 or 1.8 from JOINTS.
  return <path className="vr-chord-lines" d={chordPath([edge], layout.angles)} {...look} strokeWidth="2" />;
}
