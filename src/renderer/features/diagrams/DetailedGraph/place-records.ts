import { seededRng } from '../../../lib/seeded-random.ts';
import type { GraphEdge, GraphNode } from '../records/detailed-model.ts';
import { findCliques, isLoneClique } from './cliques.ts';
import { type Simulation, simulateHairball } from './simulate.ts';

export interface PlacementInput {
  entityId: string;
  degrees: number[];
  /** The places of linked records, two for each link: tens of thousands of objects take long to a thread. */
  links: Int32Array;
  /** Null groups them unless there is nothing but one clique. */
  groupCliques: boolean | null;
}

export interface Placement {
  simulation: Simulation;
  groupsCliques: boolean;
}

/** Where the records of an entity lie: the same for the same entity, on every day. */
export function placeRecords({ entityId, degrees, links, groupCliques }: PlacementInput): Placement {
  const edges: GraphEdge[] = [];
  for (let at = 0; at < links.length; at += 2) edges.push({ a: links[at]!, b: links[at + 1]! });
  const nodes: Pick<GraphNode, 'degree'>[] = degrees.map((degree) => ({ degree }));
  const cliques = groupCliques === false ? [] : findCliques(nodes.length, edges);
  const groupsCliques = groupCliques ?? !isLoneClique(cliques, edges);
  const random = seededRng(`${entityId}:detailed`);
  return { simulation: simulateHairball(nodes, edges, random, groupsCliques ? cliques : []), groupsCliques };
}
