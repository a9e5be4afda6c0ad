/*
 * Turns a pointer event into the mark below it and that mark into an answer. The find step works
 * in the drawing's coordinates and the answer step maps node indexes to record ids before it asks
 * the given answers. The returned drawingRef must be attached to the drawing, because places are
 * measured against it.
 */
import { useRef } from 'react';
import type { HealthOverlay } from '../ClusterHealth/overlay.tsx';
import { pointerPlace } from '../drawing/pointer-place.ts';
import { usePointer } from '../pointer/use-pointer.ts';
import type { DetailedModel } from '../records/detailed-model.ts';
import type { Bundle } from './bundles.ts';
import type { FittedLayout } from './fit.ts';
import { bundleAt, recordAt } from './marks.ts';
import type { useGraphAnswers } from './use-graph-answers.ts';

/** What lies under the pointer; of a clique its number of records. */
type Mark = { recordId: string; node: number } | { bundle: Bundle } | { clique: number };

export function useGraphPointer({
  entityId,
  model: { nodes },
  layout,
  bundles,
  health,
  answers,
}: {
  entityId: string;
  model: DetailedModel;
  layout: FittedLayout;
  bundles: readonly Bundle[];
  health: HealthOverlay | null;
  answers: ReturnType<typeof useGraphAnswers>;
}) {
  const drawingRef = useRef<SVGGElement>(null);
  const pointer = usePointer<Mark>({
    entityId,
    layout,
    find(event) {
      const place = pointerPlace(event, drawingRef.current!);
      // Records are tried before lines, so a record wins where a line runs into it. Index 0 is a
      // valid node, hence the test against undefined.
      const node = recordAt(place, layout);
      if (node !== undefined) return { recordId: nodes[node]!.id, node };
      const bundle = bundleAt(place, bundles, ({ edges }) => edges.length === 1 || !answers.takesSingleLinks);
      if (bundle) return { bundle };
      const { records } = (event.target as SVGElement).dataset;
      return records ? { clique: Number(records) } : null;
    },
    answer(mark) {
      if ('clique' in mark) return answers.clique(mark.clique);
      if ('node' in mark) return answers.record(mark.recordId, health?.cutNodes.has(mark.node) === true);
      const { edges } = mark.bundle;
      // Links that share a record name it once: a-b and a-c give three ids for two links. A single
      // link gives its two ends in the order a, b.
      const recordIds = [...new Set(edges.flatMap(({ a, b }) => [nodes[a]!.id, nodes[b]!.id]))];
      return edges.length > 1 ? answers.links(edges.length, recordIds) : answers.link(recordIds[0]!, recordIds[1]!);
    },
  });
  return { drawingRef, ...pointer };
}
