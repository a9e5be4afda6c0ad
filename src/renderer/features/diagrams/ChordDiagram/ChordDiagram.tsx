/*
 * Draws the records of an entity as dots on a circle, with links as curves through the middle,
 * group bands outside and a footer below. Records and edges become a model, the grouping gives
 * records their values and colours, and the layout turns those values into angles. All of these
 * share one numbering: a node number indexes model.nodes, layout.angles, colored.values and
 * colored.colors alike, so their order must agree. A pointer event becomes a mark in find, and
 * answer picks the response to it. While records are lit, they displace both the health marks and
 * the pointed link.
 */
import { useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { DiagramFooter } from '../../../components/diagram-card/DiagramFooter.tsx';
import { pairsOf } from '../../../lib/entity-graph.ts';
import { useCountText } from '../../../providers/use-count-text.ts';
import { ClusterHealthToggle } from '../ClusterHealth/ClusterHealthToggle.tsx';
import { clusterHealthFooter, useHealthOverlay } from '../ClusterHealth/overlay.tsx';
import type { DiagramInput } from '../diagram-input.ts';
import { DiagramSvg } from '../drawing/DiagramSvg.tsx';
import { GroupingPicker, useAttributeNoun } from '../drawing/GroupingPicker.tsx';
import { pointerPlace } from '../drawing/pointer-place.ts';
import { useDrawnWidth } from '../drawing/use-drawn-width.ts';
import { MatchExplainerToggle } from '../MatchExplainer/MatchExplainerToggle.tsx';
import { useGroupAnswer } from '../pointer/use-group-answer.ts';
import { useLit } from '../pointer/use-lit.ts';
import { usePointer } from '../pointer/use-pointer.ts';
import { useRecordAnswers } from '../pointer/use-record-answers.ts';
import { buildDetailedModel, type DetailedModel, type GraphEdge } from '../records/detailed-model.ts';
import { type ColorBucket, colorRecords, type RecordColors } from '../records/record-colors.ts';
import './ChordDiagram.css';
import { CENTER, HEIGHT, placeOnCircle, RADIUS, WIDTH } from './chord-layout.ts';
import { linkAt, recordAt } from './chord-links.ts';
import { CutRings, Dots, LitDots } from './Dots.tsx';
import { GroupArcs } from './GroupArcs.tsx';
import { HealthLinks, LitLinks, PointedLink, RestingLinks } from './Links.tsx';

/** What lies under the pointer. */
type Mark = { recordId: string; node: number } | { edge: GraphEdge } | { group: ColorBucket };

/** The records of an entity on a circle, group by group, with their links through the middle. */
export function ChordDiagram({ entity, config, grouping }: DiagramInput) {
  const { t } = useTranslation();
  const { id, records, edges } = entity;
  const groupBy = grouping.value;
  const attribute = useAttributeNoun(grouping);
  const unknown = t('exploration.charts.common.unknownValue');
  // Kept while records and edges stay the same objects, because the memoized link components
  // compare model.edges by reference and pointedEdge is later looked up in it by identity.
  const model = useMemo(() => buildDetailedModel(records, pairsOf(edges)), [records, edges]);
  const colored = useMemo(() => colorRecords(records, groupBy, config, unknown), [records, groupBy, config, unknown]);
  // A new colouring brings a new layout object even if the angles come out equal, so whatever
  // compares layouts by reference sees a change of grouping.
  const layout = useMemo(() => placeOnCircle(colored.buckets, colored.values), [colored]);

  const svgRef = useRef<SVGSVGElement>(null);
  // A width of 0 counts as not measured yet and gives GroupArcs a pixel of 1. Drawn 550 px wide,
  // the 1100 units give 1100 / 550 = 2 units for one px; above 1100 px it stays at 1.
  const drawnWidth = useDrawnWidth(svgRef);
  // Node 0 is a valid hovered record, so hovered is compared with undefined below and not tested
  // for truth.
  const { hovered, lit, ringed } = useLit(id, model);
  const health = useHealthOverlay(model);
  // Health colours give way as soon as records are lit; RestingLinks then stands in for
  // HealthLinks, faded under the lit links. The check also narrows health to non-null where
  // marksHealth guards the JSX.
  const marksHealth = health !== null && lit === null;
  const colorOf = (node: number) => colored.colors[node]!;

  const { linkedRecord, pair } = useRecordAnswers(id);
  const group = useGroupAnswer({ entity, config, grouping });
  const { mark, tip, area, on } = usePointer<Mark>({
    entityId: id,
    layout,
    // Records come before links: each link ends at a record, so near a dot both would match and
    // the dot could hardly be hit.
    find(event) {
      const place = pointerPlace(event, event.currentTarget);
      const node = recordAt(place, layout.angles);
      if (node !== undefined) return { recordId: model.nodes[node]!.id, node };
      const edge = linkAt(place, model.edges, layout.angles);
      return edge ? { edge } : null;
    },
    // Group marks do not come from find but from the bands, through the handlers that GroupArcs
    // makes with on. Without the overlay, health is null and the record counts as not cut.
    answer(mark) {
      if ('group' in mark) return group(mark.group);
      if ('edge' in mark) return pair(model.nodes[mark.edge.a]!.id, model.nodes[mark.edge.b]!.id);
      return linkedRecord(mark.recordId, health?.cutNodes.has(mark.node) === true);
    },
  });
  // Has to be the very object from model.edges: indexOf finds its place there, which is also its
  // place in edgeHealth.
  const pointedEdge = mark && 'edge' in mark ? mark.edge : null;

  // SVG paints in document order, so links lie lowest, then bands, dots, lit dots and cut rings.
  // The hit circle reaches 11 beyond the records, as far as recordAt searches. The `|| undefined`
  // drops an attribute, since React would write a false data attribute out as "false", which still
  // counts as present.
  return (
    <>
      <DiagramSvg
        ref={svgRef}
        width={WIDTH}
        height={HEIGHT}
        className="vr-chord"
        label={t('exploration.charts.chord.ariaLabel', { id })}
        tip={tip}
        hasGlow
        tools={
          <>
            <GroupingPicker surface="chord" grouping={grouping} />
            <MatchExplainerToggle />
            <ClusterHealthToggle />
          </>
        }
      >
        <g {...area}>
          <circle
            className="vr-diagram-hit"
            style={mark ? undefined : { cursor: 'default' }}
            cx={CENTER.x}
            cy={CENTER.y}
            r={RADIUS + 11}
          />
          <g className="vr-chord-links" data-faded={lit !== null || undefined}>
            {marksHealth ? (
              <HealthLinks model={model} layout={layout} health={health} />
            ) : (
              <RestingLinks edges={model.edges} layout={layout} values={colored.values} />
            )}
          </g>
          {lit && (
            <LitLinks
              edges={lit.edges}
              layout={layout}
              values={colored.values}
              color={hovered === undefined ? 'var(--vr-fg)' : colorOf(hovered)}
            />
          )}
          {!lit && pointedEdge && (
            <PointedLink
              edge={pointedEdge}
              layout={layout}
              health={health?.edgeHealth[model.edges.indexOf(pointedEdge)]}
            />
          )}
        </g>
        <GroupArcs
          spans={layout.spans}
          pixel={drawnWidth === 0 ? 1 : Math.max(1, WIDTH / drawnWidth)}
          litGroup={hovered === undefined ? null : colored.values[hovered]!}
          on={on}
        />
        <g className="vr-chord-dots" data-faded={lit !== null || undefined}>
          <Dots layout={layout} colored={colored} />
        </g>
        <LitDots
          nodes={lit?.nodes ?? []}
          ringed={ringed}
          layout={layout}
          colorOf={colorOf}
          isNear={hovered !== undefined}
        />
        {marksHealth && <CutRings nodes={health.cutNodes} layout={layout} />}
      </DiagramSvg>
      <Footer model={model} colored={colored} attribute={attribute} hasHealth={health !== null} />
    </>
  );
}

/**
 * Counts the whole model, not what is lit at the moment. The legend lists the groups in bucket
 * order, which is also their order clockwise on the circle, and puts the entries of the health
 * overlay after them.
 */
function Footer({
  model: { nodes, edges },
  colored: { buckets },
  attribute,
  hasHealth,
}: {
  model: DetailedModel;
  colored: RecordColors;
  attribute: string;
  hasHealth: boolean;
}) {
  const { t } = useTranslation();
  const countText = useCountText();
  const health = hasHealth ? clusterHealthFooter(t) : null;
  const text = t('exploration.charts.chord.footer', {
    records: countText('exploration.charts.common.recordCount', nodes.length),
    edges: countText('exploration.charts.common.matchEdges', edges.length),
    attribute,
  });
  return (
    <DiagramFooter
      description={health ? `${text} · ${health.hint}` : text}
      legend={[...buckets.map(({ label, color }) => ({ label, color })), ...(health?.legend ?? [])]}
    />
  );
}
