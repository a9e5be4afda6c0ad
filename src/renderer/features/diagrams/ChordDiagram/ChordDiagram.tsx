import { useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { DiagramFooter } from '../../../components/diagram-card/DiagramFooter.tsx';
import { pairsOf } from '../../../lib/entity-graph.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { ClusterHealthToggle } from '../ClusterHealth/ClusterHealthToggle.tsx';
import { clusterHealthFooter, type HealthOverlay, useHealthOverlay } from '../ClusterHealth/overlay.tsx';
import type { DiagramInput } from '../diagram-input.ts';
import { DiagramSvg } from '../drawing/DiagramSvg.tsx';
import { GroupingPicker, useAttributeNoun } from '../drawing/GroupingPicker.tsx';
import { useDrawnWidth } from '../drawing/use-drawn-width.ts';
import { MatchExplainerToggle } from '../MatchExplainer/MatchExplainerToggle.tsx';
import { toggleGroupFilter } from '../pointer/record-clicks.ts';
import { useLit } from '../pointer/use-lit.ts';
import { useMarkTips } from '../pointer/use-mark-tips.ts';
import { buildDetailedModel, type DetailedModel } from '../records/detailed-model.ts';
import { type ColorBucket, colorRecords, type RecordColors } from '../records/record-colors.ts';
import './ChordDiagram.css';
import { CENTER, HEIGHT, placeOnCircle, RADIUS, WIDTH } from './chord-layout.ts';
import { CutRings, Dots, LitDots } from './Dots.tsx';
import { GroupArcs } from './GroupArcs.tsx';
import { HealthLinks, LitLinks, PointedLink, RestingLinks } from './Links.tsx';
import { type Mark, useChordPointer } from './use-chord-pointer.ts';

/** The records of an entity on a circle, group by group, with their links through the middle. */
export function ChordDiagram({ entity, config, grouping }: DiagramInput) {
  const { t } = useTranslation();
  const { id, records, edges } = entity;
  const groupBy = grouping.value;
  const attribute = useAttributeNoun(grouping);
  const unknown = t('exploration.charts.common.unknownValue');
  const model = useMemo(() => buildDetailedModel(records, pairsOf(edges)), [records, edges]);
  const colored = useMemo(() => colorRecords(records, groupBy, config, unknown), [records, groupBy, config, unknown]);
  const layout = useMemo(() => placeOnCircle(colored.buckets, colored.values), [colored]);

  const svgRef = useRef<SVGSVGElement>(null);
  const drawnWidth = useDrawnWidth(svgRef);
  const { mark, handlers } = useChordPointer(id, model, layout);
  const [pointedGroup, setPointedGroup] = useState<ColorBucket | null>(null);
  const { hovered, lit, ringed } = useLit(id, model);
  const health = useHealthOverlay(model);
  const marksHealth = health !== null && lit === null;
  const colorOf = (node: number) => colored.colors[node]!;
  const markTip = useMarkTip(mark, model, health);
  // A filter may have taken the group out.
  const group = pointedGroup && colored.buckets.includes(pointedGroup) ? pointedGroup : null;
  const tip = group ? t('exploration.charts.common.groupTitle', { label: group.label, attribute }) : markTip;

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
        <g {...handlers}>
          <circle
            className="vr-diagram-hit"
            style={markTip ? undefined : { cursor: 'default' }}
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
          {!lit && mark?.kind === 'link' && (
            <PointedLink edge={mark.edge} layout={layout} health={health?.edgeHealth[model.edges.indexOf(mark.edge)]} />
          )}
        </g>
        <GroupArcs
          spans={layout.spans}
          pixel={drawnWidth === 0 ? 1 : Math.max(1, WIDTH / drawnWidth)}
          litGroup={hovered === undefined ? null : colored.values[hovered]!}
          onPoint={setPointedGroup}
          onPick={(group) => toggleGroupFilter(entity, config, groupBy, [group])}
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

/** What a mark is and what a click on it does. */
function useMarkTip(mark: Mark | null, { nodes }: DetailedModel, health: HealthOverlay | null): string | null {
  const { t } = useTranslation();
  const tips = useMarkTips();
  if (!mark) return null;
  if (mark.kind === 'link') return tips.pair(nodes[mark.edge.a]!.id, nodes[mark.edge.b]!.id);
  const { id, node } = mark;
  return health?.cutNodes.has(node) ? t('exploration.clusterHealth.nodeCutVertex', { id }) : tips.linkedRecords(id);
}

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
  const { formatNumber } = useFormatters();
  const health = hasHealth ? clusterHealthFooter(t) : null;
  const text = t('exploration.charts.chord.footer', {
    records: formatNumber(nodes.length),
    edges: formatNumber(edges.length),
    attribute,
  });
  return (
    <DiagramFooter
      description={health ? `${text} · ${health.hint}` : text}
      legend={[...buckets.map(({ label, color }) => ({ label, color })), ...(health?.legend ?? [])]}
    />
  );
}
