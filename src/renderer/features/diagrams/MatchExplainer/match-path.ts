import { type AdjacencyPair, pairKey, pairsOf } from '../../../lib/entity-graph.ts';

export interface Neighbor {
  to: string;
  rules: string[];
}

/** An entity's records as a graph. Ids that only the edges know are nodes too. */
export interface MatchModel {
  ids: string[];
  pairs: readonly AdjacencyPair[];
  neighbors: Map<string, Neighbor[]>;
  /** The rules that link two records, given in either order. */
  pairRules: (a: string, b: string) => string[] | undefined;
}

export interface MatchHop {
  from: string;
  to: string;
  rules: string[];
}

export interface MatchConnection {
  path: string[];
  hops: MatchHop[];
  dist: number;
  /** How many different shortest routes there are; `path` is one of them. */
  routeCount: number;
  direct: boolean;
}

export function buildMatchModel(records: readonly { id: string }[], edges: readonly string[]): MatchModel {
  return matchModelOf(
    records.map(({ id }) => id),
    pairsOf(edges),
  );
}

export function matchModelOf(recordIds: readonly string[], pairs: readonly AdjacencyPair[]): MatchModel {
  const neighbors = new Map<string, Neighbor[]>();
  const neighborsOf = (id: string) => {
    const known = neighbors.get(id);
    if (known) return known;
    const added: Neighbor[] = [];
    neighbors.set(id, added);
    return added;
  };
  for (const id of recordIds) if (id) neighborsOf(id);

  const rulesByPair = new Map<string, string[]>();
  for (const { key, a, b, rules } of pairs) {
    neighborsOf(a).push({ to: b, rules });
    neighborsOf(b).push({ to: a, rules });
    rulesByPair.set(key, rules);
  }
  return { ids: [...neighbors.keys()], pairs, neighbors, pairRules: (a, b) => rulesByPair.get(pairKey(a, b)) };
}

/** The number of hops from one record to each that can be reached from it. */
export function bfs(model: MatchModel, start: string): Map<string, number> {
  const distances = new Map([[start, 0]]);
  // A map visits what is added while it is walked, in that order: it is the queue as well.
  for (const [id, distance] of distances) {
    for (const { to } of model.neighbors.get(id) ?? []) if (!distances.has(to)) distances.set(to, distance + 1);
  }
  return distances;
}

/** The shortest way from one record to another over the links between records. */
export function connectRecords(
  model: MatchModel,
  a: string | null | undefined,
  b: string | null | undefined,
): MatchConnection | null {
  if (!a || !b || a === b || !model.neighbors.has(a) || !model.neighbors.has(b)) return null;
  const fromA = bfs(model, a);
  const fromB = bfs(model, b);
  const dist = fromA.get(b);
  if (dist === undefined) return null;

  const nextOnRoute = (id: string) =>
    (model.neighbors.get(id) ?? []).map(({ to }) => to).filter((to) => fromA.get(id)! + 1 + fromB.get(to)! === dist);

  const path = [a];
  while (path.at(-1) !== b) path.push(nextOnRoute(path.at(-1)!).sort((x, y) => x.localeCompare(y))[0]!);
  const hops = path.slice(1).map((to, i) => ({ from: path[i]!, to, rules: model.pairRules(path[i]!, to) ?? [] }));

  // Breadth-first order has counted all ways to a record before it hands them on.
  const ways = new Map([[a, 1]]);
  for (const id of fromA.keys()) {
    const waysHere = ways.get(id);
    if (waysHere) for (const to of nextOnRoute(id)) ways.set(to, (ways.get(to) ?? 0) + waysHere);
  }
  return { path, hops, dist, routeCount: ways.get(b)!, direct: dist === 1 };
}

export function rulesUnion(hops: readonly MatchHop[]): string[] {
  return [...new Set(hops.flatMap((hop) => hop.rules))];
}
