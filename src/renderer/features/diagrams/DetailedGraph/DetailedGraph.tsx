/*
 * Turns the records and links into a model of nodes and edges, has a worker place it, and hands
 * model and simulation to GraphDrawing. The links that decide the places can differ from the links
 * drawn, so there may be two models of the same records. The simulation refers to records by their
 * index in the model, hence both must list the nodes alike.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { pairsOf } from '../../../lib/entity-graph.ts';
import type { DiagramInput } from '../diagram-input.ts';
import { Placeholder } from '../drawing/Placeholder.tsx';
import { buildDetailedModel } from '../records/detailed-model.ts';
import { graphJob, useGraphJob } from '../use-graph-job.ts';
import { DEFAULT_HEIGHT, GraphDrawing } from './GraphDrawing.tsx';
import type { placeRecords } from './place-records.ts';

const placeInThread = graphJob<typeof placeRecords>(
  () => new Worker(new URL('./place-worker.ts', import.meta.url), { type: 'module' }),
);

/** Every record as a dot and every linked pair as a line, placed by force. */
export function DetailedGraph({ entity, config, coloring, cliques, layoutEdges }: DiagramInput) {
  const { t } = useTranslation();
  const { id, records, edges } = entity;
  const placedEdges = layoutEdges ?? edges;
  const model = useMemo(() => buildDetailedModel(records, pairsOf(placedEdges)), [records, placedEdges]);
  const drawn = useMemo(
    () => (edges === placedEdges ? model : buildDetailedModel(records, pairsOf(edges))),
    [records, edges, placedEdges, model],
  );
  // Links go over flattened: edges 0-2 and 1-2 become [0, 2, 1, 2]. The memo matters, as a new
  // object counts as a new request below.
  const request = useMemo(
    () => ({
      entityId: id,
      model,
      input: {
        entityId: id,
        degrees: model.nodes.map(({ degree }) => degree),
        links: Int32Array.from(model.edges.flatMap(({ a, b }) => [a, b])),
        groupCliques: cliques.isGrouped,
      },
    }),
    [id, model, cliques.isGrouped],
  );
  // While a filter or the switch has them placed anew, the records stay where they were.
  const placed = useGraphJob(placeInThread, request);
  if (placed?.request.entityId !== id) {
    return <Placeholder height={DEFAULT_HEIGHT} isLoading text={t('exploration.diagrams.loadingGraph')} />;
  }
  // A simulation that was placed for an earlier model is drawn with that model, as its indices
  // need not fit the current one.
  return (
    <GraphDrawing
      entityId={id}
      model={placed.request.model === model ? drawn : placed.request.model}
      pairs={pairsOf(edges)}
      simulation={placed.result.simulation}
      groupsCliques={cliques.isGrouped ?? placed.result.groupsCliques}
      isPlacing={placed.request !== request}
      config={config}
      coloring={coloring}
      onGroupCliquesChange={cliques.onChange}
    />
  );
}
