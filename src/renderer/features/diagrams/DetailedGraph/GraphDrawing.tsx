/*
 * Draws a placed graph with everything that can lie over it: cliques, cluster health, review
 * decisions, a compared pair and the record or link pointed at. The simulation is fitted to the
 * view, the fitted layout bundles the links, and layers and pointer work on both. Nodes go by
 * their index in the model throughout, so model, simulation and colours must belong together.
 * Later elements cover earlier ones, which is why faint links come first, then clique shapes,
 * highlighted lines, dots and rings.
 */
import { Group } from 'lucide-react';
import { useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { AttributePicker } from '../../../components/chart-card/AttributePicker.tsx';
import { DiagramFooter } from '../../../components/diagram-card/DiagramFooter.tsx';
import type { AdjacencyPair } from '../../../lib/entity-graph.ts';
import { useCountText } from '../../../providers/use-count-text.ts';
import { useReviewedLinks } from '../../../review/decisions/context.ts';
import { useSplitNodeGroups } from '../../../review/split.tsx';
import { ClusterHealthToggle } from '../ClusterHealth/ClusterHealthToggle.tsx';
import { HEALTH_WEAK } from '../ClusterHealth/colors.ts';
import { useClusterHealth } from '../ClusterHealth/context.ts';
import { clusterHealthFooter, useHealthOverlay } from '../ClusterHealth/overlay.tsx';
import type { AttributeChoice } from '../diagram-input.ts';
import { DiagramSvg } from '../drawing/DiagramSvg.tsx';
import { useAttributeNoun } from '../drawing/GroupingPicker.tsx';
import { OverlayToggle } from '../drawing/OverlayToggle.tsx';
import { useMatchExplainerSelection } from '../MatchExplainer/context.ts';
import { MatchExplainerToggle } from '../MatchExplainer/MatchExplainerToggle.tsx';
import { usePanZoom } from '../pan-zoom/use-pan-zoom.ts';
import { transformOf } from '../pan-zoom/view.ts';
import { ZoomControls } from '../pan-zoom/ZoomControls.tsx';
import { useLit } from '../pointer/use-lit.ts';
import type { DetailedModel, GraphEdge } from '../records/detailed-model.ts';
import { colorRecords } from '../records/record-colors.ts';
import { bundleEdges, edgePath } from './bundles.ts';
import { Dots } from './Dots.tsx';
import { fitHairball } from './fit.ts';
import './GraphDrawing.css';
import { BundleLines, CliqueBlobs, CliqueLegendMark, HealthyLines, JointLines, Lines, Rings } from './GraphLayers.tsx';
import { ComparedPair, OtherLines, PartBlobs, ReviewLines, reviewLegend } from './ReviewLayers.tsx';
import { useComparedPair, useReviewMarks } from './review-marks.ts';
import type { Simulation } from './simulate.ts';
import { useGraphAnswers } from './use-graph-answers.ts';
import { useGraphPointer } from './use-graph-pointer.ts';
import { useViewHeight } from './use-view-height.ts';

const WIDTH = 1100;
export const DEFAULT_HEIGHT = 370;
const PADDING = { padX: 70, padY: 36 };

export interface GraphDrawingProps {
  entityId: string;
  model: DetailedModel;
  /** The linked records, with their rules. */
  pairs: readonly AdjacencyPair[];
  /**
   * Must come from placing the nodes of this model, since positions are looked up by node index.
   */
  simulation: Simulation;
  groupsCliques: boolean;
  /** Another layout is on its way. */
  isPlacing: boolean;
  config: SchemaConfig;
  coloring: AttributeChoice;
  onGroupCliquesChange: (isGrouped: boolean) => void;
}

export function GraphDrawing({
  entityId,
  model,
  pairs,
  simulation,
  groupsCliques,
  isPlacing,
  config,
  coloring,
  onGroupCliquesChange,
}: GraphDrawingProps) {
  const { t } = useTranslation();
  const svgRef = useRef<SVGSVGElement>(null);
  // The view height feeds both the pan and the fit, so a change of it fits the graph and bundles
  // its links anew. While pixelHeight is null, no inline height is set.
  const { viewHeight, pixelHeight } = useViewHeight(svgRef, WIDTH, DEFAULT_HEIGHT);
  // The view ends up in the transform of the inner group: panning and zooming move what is drawn
  // without fitting or bundling again. The entity id is the reset key, so another entity doesn't
  // share it.
  const { view, isPanning, ...zoom } = usePanZoom(svgRef, { width: WIDTH, height: viewHeight, resetKey: entityId });

  const layout = useMemo(
    () => fitHairball(simulation, { width: WIDTH, height: viewHeight, ...PADDING }),
    [simulation, viewHeight],
  );
  const bundles = useMemo(() => bundleEdges(model.edges, layout), [model, layout]);
  // Records go in by node order, so colours and values can be read by node index. Having t among
  // the dependencies renews the unknown and group labels when the language changes.
  const colored = useMemo(() => {
    const records = model.nodes.map(({ record }) => record);
    const text = (key: string, options = {}) => t(`exploration.charts.common.${key}`, options);
    return colorRecords(records, coloring.value, config, text('unknownValue'), (index) =>
      text('coherenceGroup', { index }),
    );
  }, [model, coloring.value, config, t]);
  const colorOf = (node: number) => colored.colors[node]!;

  // When lit is set without a hovered record, its lines take the foreground colour and links
  // inside cliques show too. With a hovered record, a link between two members of group 1 is
  // skipped, while one from group 1 to group 2, or to a record without a clique, is drawn.
  const { hovered, lit, ringed } = useLit(entityId, model);
  // The overlay tells whether the analysis is switched on and answered, health is what the layers
  // here draw from. Switched on without a result, the drawing is marked busy.
  const overlay = useClusterHealth();
  const health = useHealthOverlay(model);
  const answers = useGraphAnswers(entityId, pairs);
  const { drawingRef, mark, tip, area } = useGraphPointer({ entityId, model, layout, bundles, health, answers });
  // Rings and joint lines give way while something is lit; the thin lines in the background still
  // follow health.
  const marksHealth = health !== null && lit === null;
  // Review marks come before health for the faint links: with both present, the other links of the
  // review are drawn there and HealthyLines is not. The review lines themselves are hidden while
  // something is lit.
  const review = useReviewMarks(model);
  // The compared link is left out of the lit lines because ComparedPair draws it in a layer of its
  // own.
  const compared = useComparedPair(model);
  const parts = useSplitNodeGroups(model.nodes);
  // Links inside a clique are not drawn, also not those of the record under the pointer.
  const isDrawn = ({ a, b }: GraphEdge) =>
    !isSameLink({ a, b }, compared) &&
    (hovered === undefined || layout.groupOf[a]! < 0 || layout.groupOf[a] !== layout.groupOf[b]);
  // A pointed bundle shows its links only while no record is hovered, so the hovered record takes
  // precedence. A bundle of one gets a line twice as wide as the lines of a larger one.
  const pointed = hovered === undefined && mark && 'bundle' in mark ? mark.bundle.edges : null;

  return (
    <>
      <DiagramSvg
        {...area}
        ref={svgRef}
        width={WIDTH}
        height={viewHeight}
        label={t('exploration.charts.detailedGraph.ariaLabel', { id: entityId })}
        className="vr-detailed-graph"
        style={pixelHeight === null ? undefined : { height: pixelHeight, maxHeight: 'none' }}
        aria-busy={isPlacing || (overlay.enabled && !overlay.health)}
        data-pannable
        data-panning={isPanning || undefined}
        tip={isPanning ? null : tip}
        over={<ZoomControls {...zoom} />}
        tools={
          <>
            <AttributePicker
              {...coloring}
              surface="detailed"
              attributeRole="color"
              heading={t('exploration.charts.common.colorRecordsBy')}
              title={t('exploration.charts.common.colorRecordsByTitle')}
            />
            <MatchExplainerToggle />
            <ClusterHealthToggle />
            <CliqueToggle isOn={groupsCliques} onChange={onGroupCliquesChange} />
          </>
        }
      >
        <g ref={drawingRef} transform={transformOf(view)}>
          {parts && <PartBlobs groups={parts} layout={layout} />}
          <g className="vr-graph-rest" opacity={lit ? 0.04 : review ? 0.12 : health ? 0.15 : 0.2}>
            {review ? (
              <OtherLines edges={review.others} layout={layout} />
            ) : health ? (
              <HealthyLines edges={model.edges} bundles={bundles} health={health} layout={layout} />
            ) : (
              <BundleLines bundles={bundles} values={colored.values} />
            )}
          </g>
          <CliqueBlobs layout={layout} colors={colored.colors} />
          {lit && (
            <Lines
              d={edgePath(lit.edges.filter(isDrawn), layout.positions)}
              stroke={hovered === undefined ? 'var(--vr-fg)' : colorOf(hovered)}
              width={1.4}
              opacity={0.85}
            />
          )}
          {review && !lit && <ReviewLines links={review.links} layout={layout} />}
          {marksHealth && <JointLines edges={model.edges} health={health} layout={layout} />}
          {compared && <ComparedPair pair={compared} layout={layout} />}
          {pointed && (
            <Lines
              d={edgePath(pointed, layout.positions)}
              stroke="var(--vr-fg)"
              width={pointed.length > 1 ? 1 : 2}
              opacity={0.5}
            />
          )}
          <g className="vr-graph-dots" data-faded={lit !== null || undefined}>
            <Dots layout={layout} colors={colored.colors} />
          </g>
          {lit && (
            <g className="vr-graph-dots">
              <Dots layout={layout} colors={colored.colors} nodes={lit.nodes} />
            </g>
          )}
          {marksHealth && (
            <Rings nodes={health.cutNodes} layout={layout} distance={3} colorOf={() => HEALTH_WEAK} opacity={0.85} />
          )}
          <Rings nodes={ringed} layout={layout} distance={4} colorOf={colorOf} opacity={0.45} />
        </g>
      </DiagramSvg>
      <Footer
        model={model}
        coloring={coloring}
        buckets={colored.buckets}
        cliques={layout.groups.length}
        hasHealth={health !== null}
        hasReview={review !== null}
      />
    </>
  );
}

/**
 * Links have no direction: 0-2 and 2-0 are the same. With nothing compared, y is null and no link
 * matches.
 */
const isSameLink = (x: GraphEdge, y: GraphEdge | null) =>
  y !== null && ((x.a === y.a && x.b === y.b) || (x.a === y.b && x.b === y.a));

/**
 * The state stays with the caller, since a change of it asks for another layout and not just for
 * another look.
 */
function CliqueToggle({ isOn, onChange }: { isOn: boolean; onChange: (isOn: boolean) => void }) {
  const { t } = useTranslation();
  return (
    <OverlayToggle
      overlay="cliques"
      icon={Group}
      label={t('exploration.charts.detailedGraph.cliquesToggle')}
      title={t(`exploration.charts.detailedGraph.${isOn ? 'cliquesToggleOnTitle' : 'cliquesToggleOffTitle'}`)}
      isOn={isOn}
      onChange={onChange}
    />
  );
}

function Footer({
  model,
  coloring,
  buckets,
  cliques,
  hasHealth,
  hasReview,
}: {
  model: DetailedModel;
  coloring: AttributeChoice;
  buckets: readonly { label: string; color: string }[];
  cliques: number;
  hasHealth: boolean;
  hasReview: boolean;
}) {
  const { t } = useTranslation();
  const explainer = useMatchExplainerSelection();
  // The explainer takes precedence over the review: while it is enabled, the plain footer text is
  // used and the review hint is left out, even in review mode.
  const decides = useReviewedLinks().reviewing && !explainer.enabled;
  const countText = useCountText();
  const attribute = useAttributeNoun(coloring);
  const health = hasHealth ? clusterHealthFooter(t) : null;
  // Parts that don't apply are false or undefined, and filter(Boolean) drops them before the join
  // so that no empty separators appear.
  const parts = [
    t(`exploration.charts.detailedGraph.${decides ? 'footerReview' : 'footer'}`, {
      records: countText('exploration.charts.common.recordCount', model.nodes.length),
      edges: countText('exploration.charts.common.matchEdges', model.edges.length),
      attribute,
    }),
    cliques > 0 && countText('exploration.charts.detailedGraph.cliquesHint', cliques),
    decides && hasReview && t('exploration.reviewEdges.hint'),
    health?.hint,
  ];
  return (
    <DiagramFooter
      description={parts.filter(Boolean).join(' · ')}
      legend={[
        ...buckets.map(({ label, color }) => ({ label, color })),
        ...(cliques > 0
          ? [{ label: t('exploration.charts.detailedGraph.cliqueLegend'), mark: <CliqueLegendMark /> }]
          : []),
        ...(hasReview ? reviewLegend((key) => t(`exploration.reviewEdges.${key}`)) : []),
        ...(health?.legend ?? []),
      ]}
    />
  );
}
