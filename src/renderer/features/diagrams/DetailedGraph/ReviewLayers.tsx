/*
 * Draws the review over a detailed graph: blobs round the groups that a split would leave, thin
 * lines for the links not under review, coloured lines for those that are, and the pair on the
 * decision card. The layers take their places from one fitted layout, whose `positions` are
 * indexed by record, so groups and edges must come from the same model as that layout. Lines,
 * compared pair and legend share one colour table.
 */
import { memo } from 'react';
import type { DiagramLegendEntry } from '../../../components/diagram-card/LegendMark.tsx';
import { LinkLine } from '../../../components/diagram-card/LegendMark.tsx';
import type { LinkState } from '../../../review/decisions/context.ts';
import type { SplitNodeGroup } from '../../../review/split.tsx';
import type { GraphEdge } from '../records/detailed-model.ts';
import { bundleEdges, edgePath, linesPath } from './bundles.ts';
import type { FittedLayout } from './fit.ts';
import { Lines } from './GraphLayers.tsx';
import { blobPath } from './hull.ts';
import type { ReviewMarks } from './review-marks.ts';

/**
 * Serves both as the blob's distance from its records and as the lift of the letter above the
 * topmost one, so the letter sits on the outline: a top record at y 100 gives a circle round y 74.
 */
const PART_PADDING = 26;
const STATE_COLORS: { readonly [State in LinkState]: string } = {
  undecided: 'var(--vr-fg-muted)',
  keep: 'var(--vr-review-keep)',
  reject: 'var(--vr-review-reject)',
};

/** The parts that the verdicts so far would leave, each with its letter. */
export const PartBlobs = memo(function PartBlobs({
  groups,
  layout: { positions },
}: {
  groups: readonly SplitNodeGroup[];
  layout: FittedLayout;
}) {
  const parts = groups.map(({ label, indices }) => {
    // A group needs at least one record: the `reduce` below has no start value and throws on an
    // empty list. Of equally high records the first one carries the letter.
    const points = indices.map((node) => positions[node]!);
    return { label, points, top: points.reduce((top, point) => (point.y < top.y ? point : top)) };
  });
  return (
    <g className="vr-graph-parts">
      {parts.map(({ label, points }) => (
        <path key={label} d={blobPath(points, PART_PADDING)} />
      ))}
      {/* After all shapes: parts overlap, and their letters must not. */}
      {parts.map(({ label, top: { x, y } }) => (
        <g key={label} transform={`translate(${x} ${y - PART_PADDING})`}>
          <circle r={9} />
          <text dy="0.35em">{label}</text>
        </g>
      ))}
    </g>
  );
});

/** What links the records besides the links under review. */
export const OtherLines = memo(function OtherLines({
  edges,
  layout,
}: {
  edges: readonly GraphEdge[];
  layout: FittedLayout;
}) {
  // Bundling ends a line at the centre of a clique's shape, while the links under review run from
  // record to record even inside a clique.
  return <Lines d={linesPath(bundleEdges(edges, layout))} stroke="var(--vr-fg)" width={0.6} />;
});

export const ReviewLines = memo(function ReviewLines({
  links,
  layout: { positions },
}: {
  links: ReviewMarks['links'];
  layout: FittedLayout;
}) {
  // One path for each state, later ones painted over earlier ones: where lines cross, rejected
  // links cover kept ones, and both cover the undecided.
  return (['undecided', 'keep', 'reject'] as const).map((state) => {
    const look = state === 'undecided' ? { width: 1.6, opacity: 0.65, dashes: '5 4' } : { width: 1.8, opacity: 0.9 };
    return <Lines key={state} d={edgePath(links[state], positions)} stroke={STATE_COLORS[state]} {...look} />;
  });
});

/** The link on the decision card. */
export function ComparedPair({
  pair: { a, b, state },
  layout: { positions },
}: {
  pair: GraphEdge & { state: LinkState };
  layout: FittedLayout;
}) {
  const color = STATE_COLORS[state];
  return (
    <g className="vr-graph-compared">
      <Lines
        d={edgePath([{ a, b }], positions)}
        stroke={color}
        width={3}
        {...(state === 'undecided' && { dashes: '5 4' })}
      />
      {[a, b].map((node) => (
        <circle key={node} cx={positions[node]!.x} cy={positions[node]!.y} r={8} stroke={color} />
      ))}
    </g>
  );
}

/** What the lines of a review mean. `text` gives a text below `exploration.reviewEdges`. */
export function reviewLegend(text: (key: string) => string): DiagramLegendEntry[] {
  return [
    { label: text('undecided'), color: STATE_COLORS.undecided, mark: 'dashed' },
    { label: text('keep'), color: STATE_COLORS.keep, mark: 'line' },
    { label: text('reject'), color: STATE_COLORS.reject, mark: 'line' },
    { label: text('current'), mark: <LinkLine color={STATE_COLORS.undecided} marked /> },
  ];
}
