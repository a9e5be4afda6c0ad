/*
 * Checks that findings named by record ids land on the right places in a drawing's lists of nodes
 * and edges.
 */
import { expect, it } from 'vitest';
import { pairsOf } from '../../../lib/entity-graph.ts';
import { buildDetailedModel } from '../records/detailed-model.ts';
import { analyzeClusterHealth } from './cluster-health.ts';
import { projectHealth } from './overlay.tsx';

it('marks the one link between two triangles and its two records', () => {
  // The joint is written as d:c and the records come in reverse, so a match that relied on the
  // order of ids or places would fail.
  const edges = ['a:b:r', 'b:c:r', 'c:a:r', 'd:c:r', 'd:e:r', 'e:f:r', 'f:d:r'];
  const records = [...'fedcba'].map((id) => ({ id, source: 's' }));
  const model = buildDetailedModel(records, pairsOf(edges));
  const { edgeHealth, cutNodes } = projectHealth(analyzeClusterHealth(records, edges), model);
  const joints = model.edges.filter((_, at) => edgeHealth[at]!.joint);
  expect(joints.map(({ a, b }) => model.nodes[a]!.id + model.nodes[b]!.id)).toEqual(['cd']);
  expect(edgeHealth.filter(({ bridge }) => bridge)).toHaveLength(1);
  expect([...cutNodes].map((node) => model.nodes[node]!.id).sort()).toEqual(['c', 'd']);
});
