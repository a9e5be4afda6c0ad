import type { Record as EntityRecord } from '../../../../shared/record-fields.ts';
import type { AdjacencyPair } from '../../../lib/entity-graph.ts';

/** A record as a dot. */
export interface GraphNode {
  id: string;
  record: EntityRecord;
  /** The number of records that it is linked to. */
  degree: number;
}

/** A linked pair of records, by their places among the nodes. */
export interface GraphEdge {
  a: number;
  b: number;
}

export interface DetailedModel {
  nodes: GraphNode[];
  edges: GraphEdge[];
}

/** The records in their own order, with the links between them. Pairs that name other records are left out. */
export function buildDetailedModel(
  records: readonly EntityRecord[],
  pairs: readonly Pick<AdjacencyPair, 'a' | 'b'>[],
): DetailedModel {
  const nodes = records.map((record, at) => ({ id: record.id || `__row_${at}`, record, degree: 0 }));
  const indexOf = new Map(records.flatMap(({ id }, at) => (id ? [[id, at] as const] : [])));
  const edges: GraphEdge[] = [];
  for (const pair of pairs) {
    const [a, b] = [indexOf.get(pair.a), indexOf.get(pair.b)];
    if (a === undefined || b === undefined) continue;
    edges.push({ a, b });
    nodes[a]!.degree++;
    nodes[b]!.degree++;
  }
  return { nodes, edges };
}
