/*
 * Draws an entity in the middle of a ring on which each group of its records is a disc. The
 * records are grouped by one field and given places on the ring; then either full nodes with
 * labels or, for too many groups, plain dots are drawn from them. Panning and zooming change one
 * transform around the whole drawing, while the measured width of the SVG tells how many units a
 * pixel takes, which decides the size of numbers and the length of labels. A picker appears only
 * when both the options and a change handler are given.
 */
import { type CSSProperties, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { type Entity, fieldById } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { DiagramFooter } from '../../../components/diagram-card/DiagramFooter.tsx';
import { groupRecords } from '../../../lib/entity-graph.ts';
import { textWidth } from '../../../lib/text-width.ts';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useCountText } from '../../../providers/use-count-text.ts';
import type { AttributeChoice } from '../diagram-input.ts';
import { DiagramTools } from '../drawing/DiagramSvg.tsx';
import { fitText } from '../drawing/fit-text.ts';
import { GroupingPicker } from '../drawing/GroupingPicker.tsx';
import type { Point } from '../drawing/point.ts';
import { useDrawnWidth } from '../drawing/use-drawn-width.ts';
import { usePanZoom } from '../pan-zoom/use-pan-zoom.ts';
import { transformOf } from '../pan-zoom/view.ts';
import { ZoomControls } from '../pan-zoom/ZoomControls.tsx';
import { type Cluster, labelPlacement, placeClusters } from './cluster-ring.ts';
import { englishPlural } from './english-plural.ts';
import './IdentityGraph.css';

const WIDTH = 720;
/**
 * The height is in units of the viewBox, shownHeight in px on screen; their ratio goes into
 * `pixel` below.
 */
const LAYOUTS = {
  lg: { height: 440, shownHeight: 380, ringRadius: 130 },
  sm: { height: 360, shownHeight: 296, ringRadius: 100 },
};

const ENTITY_RADIUS = 34;
const GLOW_RADIUS = 120;
/**
 * How far the pulse reaches beyond its disc.
 */
const HALO = 6;
/**
 * Counted from the edge of a disc, not from its centre.
 */
const LABEL_DISTANCE = 18;
/** One dash with its gap: the flowing line moves by so much and begins again, its ends hidden under the nodes. */
const DASH = 11;

export interface IdentityGraphProps {
  entity: Pick<Entity, 'id' | 'records'>;
  config: SchemaConfig;
  size?: keyof typeof LAYOUTS;
  /** The field whose values form the clusters. */
  groupBy?: string;
  /** Names the clusters in the line below. */
  groupingOptions?: AttributeChoice['options'];
  /** Lets the user choose one of these options. */
  onGroupByChange?: AttributeChoice['onChange'];
}

/** An entity in the middle of its records, which are clustered by one field. */
export function IdentityGraph({
  entity,
  config,
  size = 'lg',
  groupBy = 'source',
  groupingOptions,
  onGroupByChange,
}: IdentityGraphProps) {
  const { t } = useTranslation();
  const clusterNoun = useClusterNoun(groupBy, config, groupingOptions);
  const { height, shownHeight, ringRadius } = LAYOUTS[size];
  const middle = { x: WIDTH / 2, y: height / 2 };
  // The view is state of a hook in this component, so panning renders it again; the groups are
  // kept until the records, the field or the config change.
  const groups = useMemo(() => groupRecords(entity.records, groupBy, config), [entity.records, groupBy, config]);
  const clusters = placeClusters(groups, { ...middle, radius: ringRadius });
  // A url(#…) is looked up in the whole page, so graphs of different entities need gradients with
  // different ids.
  const glow = `ig-glow-${entity.id}`;
  // Serves both as the resetKey of the view and as the key of the clusters, so the two change
  // together.
  const shownAs = `${entity.id}:${groupBy}`;
  const svgRef = useRef<SVGSVGElement>(null);
  const { view, isPanning, ...zoom } = usePanZoom(svgRef, { width: WIDTH, height, resetKey: shownAs });
  const drawnWidth = useDrawnWidth(svgRef);
  // Units per px. An SVG scales its viewBox by the tighter side, hence the larger ratio: at 360 px
  // wide, 720 / 360 = 2 wins over 440 / 380 = 1.16. A width of 0, as before measuring, must not be
  // divided by, so it counts as 1.
  const pixel = drawnWidth === 0 ? 1 : Math.max(WIDTH / drawnWidth, height / shownHeight);
  // Where the SVG is wider than its scaled viewBox, labels may use the empty room at the sides:
  // 1000 px at 1.16 units each are about 1158 units, a reach of 579 instead of 360.
  const sheet = { middle, pixel, reach: Math.max(WIDTH, drawnWidth * pixel) / 2 };

  return (
    <figure className="vr-identity-graph" data-size={size} data-crowd={crowdOf(groups.length)}>
      <svg
        ref={svgRef}
        data-pannable
        data-panning={isPanning || undefined}
        viewBox={`0 0 ${WIDTH} ${height}`}
        role="img"
        aria-label={t('exploration.charts.identity.ariaLabel', { id: entity.id })}
      >
        <defs>
          <radialGradient id={glow} className="vr-identity-glow">
            <stop offset="0" stopOpacity="0.32" />
            <stop offset="0.6" stopOpacity="0.08" />
            <stop offset="1" stopOpacity="0" />
          </radialGradient>
        </defs>
        <g transform={transformOf(view)}>
          <circle className="vr-identity-ring" cx={middle.x} cy={middle.y} r={ringRadius} />
          <circle cx={middle.x} cy={middle.y} r={GLOW_RADIUS} fill={`url("#${glow}")`} />
          {/* Another entity or grouping comes in anew. */}
          {clusters.length > MOST_LABELLED ? (
            <ManyClusters key={shownAs} clusters={clusters} {...sheet} />
          ) : (
            <Clusters key={shownAs} clusters={clusters} {...sheet} ringRadius={ringRadius} />
          )}
        </g>
      </svg>
      <ZoomControls {...zoom} />
      {groupingOptions && onGroupByChange && (
        <DiagramTools>
          <GroupingPicker
            surface="overview"
            grouping={{ value: groupBy, onChange: onGroupByChange, options: groupingOptions }}
            title={t('exploration.charts.identity.graphSettings')}
          />
        </DiagramTools>
      )}
      <Legend records={entity.records.length} groups={groups.length} noun={clusterNoun(groups.length)} />
    </figure>
  );
}

/**
 * What a node must know of the drawing to fit its texts: free room is found in units from middle
 * and reach, then divided by pixel to compare it with text sizes in px.
 */
interface Sheet {
  middle: Point;
  /** How far it goes from the middle to each side. */
  reach: number;
  /** One of the screen, in units of the drawing. */
  pixel: number;
}

interface ClustersProps extends Sheet {
  clusters: readonly Cluster[];
}

/**
 * SVG paints later elements on top, so the spokes come first and the entity and discs cover their
 * ends. Each spoke is drawn along the x axis and turned by its cluster's angle. The flowing line
 * starts one dash before the middle and stops one dash short of the ring, which leaves it room to
 * move by a dash.
 */
function Clusters({ clusters, ringRadius, ...sheet }: ClustersProps & { ringRadius: number }) {
  const { middle } = sheet;
  return (
    <g>
      {clusters.map((cluster, at) => (
        <g
          key={cluster.id}
          className="vr-identity-spoke"
          style={inTurn(at)}
          transform={`translate(${middle.x} ${middle.y}) rotate(${cluster.angle})`}
        >
          <line x2={ringRadius} />
          <line x1={-DASH} x2={ringRadius - DASH} className="vr-identity-flow" />
        </g>
      ))}
      <EntityNode {...middle} />
      {clusters.map((cluster, at) => (
        <ClusterNode key={cluster.id} cluster={cluster} at={at} {...sheet} />
      ))}
    </g>
  );
}

/** No label of so many clusters could be read: they are drawn at once, each a dot on the ring. */
function ManyClusters({ clusters, middle }: ClustersProps) {
  // Two paths serve all clusters: first the spokes, then the dots. A dot is a line of length zero,
  // which SVG shows only with round or square caps, so its look depends on the styles of this
  // group.
  return (
    <g className="vr-identity-many">
      <path d={clusters.map(({ x, y }) => `M${middle.x} ${middle.y}L${x.toFixed(1)} ${y.toFixed(1)}`).join('')} />
      <path d={clusters.map(({ x, y }) => `M${x.toFixed(1)} ${y.toFixed(1)}h0`).join('')} />
      <EntityNode {...middle} />
    </g>
  );
}

/** From more clusters on, their labels lie over each other. */
const MOST_LABELLED = 48;

/** The labels of so many clusters have room for one line: in a narrow graph, or in any. */
const crowdOf = (clusters: number) => (clusters > 16 ? 'dense' : clusters > 10 ? 'close' : undefined);

/** Each cluster begins a little after the one before it. */
const inTurn = (at: number) => ({ '--at': at }) as CSSProperties;

/**
 * The transform moves the node into place, so its circles and the figure inside are written around
 * 0,0.
 */
function EntityNode({ x, y }: { x: number; y: number }) {
  return (
    <g className="vr-identity-entity" transform={`translate(${x} ${y})`}>
      <circle r={ENTITY_RADIUS} className="vr-identity-pulse" />
      <circle r={ENTITY_RADIUS} />
      <path d="M-7-7a7 7 0 1 0 14 0a7 7 0 1 0-14 0M-14 15a14 13 0 0 1 28 0" />
    </g>
  );
}

const LABEL_SIZE = 12;
const COUNT_SIZE = 11;
/** Between a number and the edge of its disc, on both sides together, in px. */
const COUNT_MARGIN = 6;

/**
 * Fits two texts to their space in different ways: the number gets a smaller font until it fits
 * its disc, while the label keeps its size and is shortened.
 */
function ClusterNode({ cluster, at, middle, reach, pixel }: Sheet & { cluster: Cluster; at: number }) {
  const countText = useCountText();
  const { formatNumber } = useFormatters();
  const { x, y, radius, count, label } = cluster;
  // The distance counts from the centre of the disc, so its radius is added: small and large discs
  // keep the same gap to their labels.
  const place = labelPlacement(cluster, middle, radius + LABEL_DISTANCE);
  const number = formatNumber(count);
  // The diameter in px, less the margin: a radius of 22 at 2 units per px leaves 44 / 2 - 6 = 16.
  const widestNumber = (2 * radius) / pixel - COUNT_MARGIN;
  // Measured at size 1, the width tells how much each px of font size takes, so the quotient is
  // the largest size that fits. A number 3 wide gets 16 / 3 = 5.3 px in that disc; a short one
  // stops at COUNT_SIZE.
  const numberSize = Math.min(COUNT_SIZE, widestNumber / textWidth(number, { size: 1, isMono: true }));
  // A centred label grows to both sides and has twice the room between its anchor and the edge.
  // One that starts or ends 155 units from the middle has 360 - 155 = 205 at a reach of 360, still
  // in units.
  const room = (place.anchor === 'middle' ? 2 : 1) * (reach - Math.abs(place.x - middle.x));
  return (
    <g className="vr-identity-cluster" style={inTurn(at)}>
      <circle cx={x} cy={y} r={radius + HALO} className="vr-identity-pulse" />
      <circle cx={x} cy={y} r={radius} />
      <text x={x} y={y} className="vr-identity-count" style={{ fontSize: `calc(${numberSize} * var(--vr-px))` }}>
        {number}
      </text>
      <g textAnchor={place.anchor} data-side={place.anchor !== 'middle' ? 'beside' : y < middle.y ? 'above' : 'below'}>
        <text x={place.x} y={place.y} className="vr-identity-label">
          {fitText(label, { width: room / pixel, size: LABEL_SIZE })}
        </text>
        <text x={place.x} y={place.y} className="vr-identity-records">
          {countText('exploration.charts.common.recordCount', count)}
        </text>
      </g>
    </g>
  );
}

/** What the clusters are called: "source" gives "5 sources" and, in German, "Gruppen nach Quelle: 5". */
function useClusterNoun(groupBy: string, config: SchemaConfig, options: IdentityGraphProps['groupingOptions']) {
  const { locale } = useFormatters();
  const { fieldLabel } = useUsecaseText(config.id);
  const field = fieldById(config, groupBy);
  // The picker's label wins, then the label of the config's field; a field found in neither is
  // called by its id.
  const label = options?.find(({ id }) => id === groupBy)?.label ?? (field ? fieldLabel(field) : groupBy);
  // Other languages use the label unchanged for every count, so the returned function ignores its
  // argument.
  if (locale !== 'en') return () => label;
  const noun = label.toLowerCase();
  return (count: number) => (count === 1 ? noun : englishPlural(noun));
}

/**
 * The noun arrives already in the singular or plural that fits the number of groups.
 */
function Legend({ records, groups, noun }: { records: number; groups: number; noun: string }) {
  const { t } = useTranslation();
  const countText = useCountText();
  const counts = [
    countText('exploration.charts.common.recordCount', records),
    countText('exploration.charts.identity.groupCount', groups, { noun }),
  ];
  return (
    <DiagramFooter
      description={counts.join(' · ')}
      legend={[
        { label: t('exploration.charts.identity.legendEntity'), color: 'var(--vr-red-hex)' },
        { label: t('exploration.charts.identity.legendCluster'), color: 'var(--vr-red-hex)', mark: 'ring' },
      ]}
    />
  );
}
