/*
 * Checks the health analysis on small entities written as pairs of letters, where the expected
 * cuts can be counted by hand. Most cases go through the whole analysis; two build a model and ask
 * for the cut between two records directly. The last ones use 10,000 records to show that the
 * passes cope with depth and with a crowded hub.
 */
import { expect, it } from 'vitest';
import { buildMatchModel } from '../MatchExplainer/match-path.ts';
import { analyzeClusterHealth, analyzeLinkCut, conservativeLinkCut } from './cluster-health.ts';

/** "ab bc" links a with b and b with c. */
const edgesOf = (links: string) => links.split(' ').map((link) => `${link[0]}:${link[1]}:rule`);

const health = (links: string) => {
  const { problematicEdges, problematicNodes, counts } = analyzeClusterHealth([], edgesOf(links));
  return {
    joints: problematicEdges.map(({ key, severity }) => `${key} ${severity}`),
    nodes: problematicNodes.map(({ id }) => id),
    healthy: counts.healthy,
    corroborated: counts.corroborated,
  };
};

// In the chain of four, b|c parts two records from two, while a|b would lose only a and stays
// healthy. In the chain of five, c leaves two groups of two; b leaves a alone, so it is not
// listed.
it.each([
  ['two records', 'ab', { joints: [], nodes: [], healthy: 1, corroborated: 0 }],
  ['a chain of four', 'ab bc cd', { joints: ['b|c critical'], nodes: [], healthy: 2, corroborated: 0 }],
  [
    'a chain of five',
    'ab bc cd de',
    { joints: ['b|c critical', 'c|d critical'], nodes: ['c'], healthy: 2, corroborated: 0 },
  ],
  [
    'two triangles joined by a link',
    'ab bc ca cx xy yz zx',
    { joints: ['c|x critical'], nodes: ['c', 'x'], healthy: 6, corroborated: 0 },
  ],
  [
    'two cliques joined by two links',
    'ab ac ad bc bd cd wx wy wz xy xz yz ax bw',
    { joints: ['a|x warn', 'b|w warn'], nodes: [], healthy: 12, corroborated: 12 },
  ],
  ['a clique', 'ab ac ad bc bd cd', { joints: [], nodes: [], healthy: 6, corroborated: 6 }],
  ['a star', 'xa xb xc xd', { joints: [], nodes: [], healthy: 4, corroborated: 0 }],
])('judges %s', (_case, links, expected) => {
  expect(health(links)).toEqual(expected);
});

it('shows joints by severity, then those with the fewest rules first', () => {
  // The second rule on b:c puts it behind c|d, although both are bridges and its key sorts first.
  const edges = [...edgesOf('ab bc cd de'), 'b:c:another'];
  expect(analyzeClusterHealth([], edges).problematicEdges.map(({ key }) => key)).toEqual(['c|d', 'b|c']);
});

it('reports every bridge and cut vertex, harmless ones too', () => {
  // Without c the groups are a with b, and d alone. That makes c a cut vertex, but with a single
  // group of more than one record.
  const { bridges, cutVertices, connectivity } = analyzeClusterHealth([{ id: 'alone' }], edgesOf('ab bc ca cd'));
  expect([bridges, cutVertices]).toEqual([new Set(['c|d']), new Set(['c'])]);
  expect(Object.fromEntries(connectivity)).toEqual({ 'a|b': 2, 'a|c': 2, 'b|c': 2, 'c|d': 1 });
});

it('takes the mildest of several smallest cuts, whichever end comes first', () => {
  // Two links join the cliques a-d and w-z, and two tie t to the second: either four records go with a, or t alone.
  const model = buildMatchModel([], edgesOf('ab ac ad bc bd cd wx wy wz xy xz yz cw dx yt zt'));
  // Of nine records, the search from a ends with its own clique, 4 against 5. From t it ends with
  // t alone, 1 against 8, and the conservative cut takes the smaller.
  expect(analyzeLinkCut(model, 'a', 't')).toEqual({ lambda: 2, smallerSide: 4 });
  expect(conservativeLinkCut(model, 'a', 't')).toEqual({ lambda: 2, smallerSide: 1 });
  expect(conservativeLinkCut(model, 't', 'a')).toEqual({ lambda: 2, smallerSide: 1 });
});

it('frees a link again when a later route needs it', () => {
  // The shortest route s-a-d-t blocks both others until the second one runs back over a-d.
  const model = buildMatchModel([], edgesOf('sa ad dt sb bd ac ct'));
  // The routes that remain are s-a-c-t and s-b-d-t.
  expect(analyzeLinkCut(model, 's', 't').lambda).toBe(2);
});

it.each([
  ['chain', (i: number) => `${i}:${i + 1}:rule`, { criticalJoints: 9997, cutVertices: 9996 }],
  ['star', (i: number) => `hub:${i}:rule`, { criticalJoints: 0, cutVertices: 0 }],
])('gets through a %s of 10,000 records', (_shape, link, expected) => {
  // The 9,999 links of the chain lose the two at its ends, which gives 9,997 joints. Of its 9,998
  // inner records the two next to the ends drop out, which gives 9,996.
  const edges = Array.from({ length: 9999 }, (_, i) => link(i));
  expect(analyzeClusterHealth([], edges).counts).toMatchObject(expected);
});
