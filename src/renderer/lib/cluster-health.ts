import { pairKey } from './entity-graph.ts';
import { bfs, buildMatchModel, type MatchModel } from './match-path.ts';

/** From so many independent routes on, a link counts as well supported and nobody asks for the exact number. */
export const CONNECTIVITY_CAP = 3;

/** What it takes to separate two linked records. */
export interface LinkCut {
  /** The number of links that have to go, counted up to the cap. */
  lambda: number;
  /** How many records the smaller part would have; 0 when the cap was reached. */
  smallerSide: number;
}

/** A link whose loss could tear a group of records off the entity. */
export interface ProblematicEdge {
  key: string;
  a: string;
  b: string;
  rules: string[];
  connectivity: number;
  bridge: boolean;
  severity: 'critical' | 'warn';
}

export interface ProblematicNode {
  id: string;
  cutVertex: true;
}

export interface ClusterHealthReport {
  /** λ of every linked pair, by pair key. */
  connectivity: Map<string, number>;
  bridges: Set<string>;
  cutVertices: Set<string>;
  problematicEdges: ProblematicEdge[];
  problematicNodes: ProblematicNode[];
  counts: { healthy: number; warnJoints: number; criticalJoints: number; cutVertices: number };
}

/**
 * Finds the links and records that alone hold an entity together. What would only lose a single record is healthy:
 * every record that matched once hangs on such a link.
 */
export function analyzeClusterHealth(
  records: readonly { id: string }[],
  edges: readonly string[],
): ClusterHealthReport {
  const model = buildMatchModel(records, edges);
  const { bridges, cutVertices } = findBridgesAndArticulations(model);
  // The link itself and a detour over each common neighbour: with two of them, three routes are certain.
  const provenSupport = CONNECTIVITY_CAP - 1;
  const support = computeLinkSupport(model, provenSupport);

  const connectivity = new Map<string, number>();
  const problematicEdges: ProblematicEdge[] = [];
  let healthy = 0;
  for (const { key, a, b, rules } of model.pairs) {
    const { lambda, smallerSide } =
      support.get(key) === provenSupport
        ? { lambda: CONNECTIVITY_CAP, smallerSide: 0 }
        : conservativeLinkCut(model, a, b);
    connectivity.set(key, lambda);
    if (lambda >= CONNECTIVITY_CAP || smallerSide < 2) healthy++;
    else {
      const bridge = lambda === 1;
      problematicEdges.push({
        key,
        a,
        b,
        rules,
        connectivity: lambda,
        bridge,
        severity: bridge ? 'critical' : 'warn',
      });
    }
  }
  problematicEdges.sort(
    (x, y) => x.connectivity - y.connectivity || x.rules.length - y.rules.length || x.key.localeCompare(y.key),
  );
  const problematicNodes = [...cutVertices]
    .filter((id) => splitsIntoGroups(model, id))
    .sort((x, y) => x.localeCompare(y))
    .map((id) => ({ id, cutVertex: true as const }));

  const criticalJoints = problematicEdges.filter((edge) => edge.bridge).length;
  return {
    connectivity,
    bridges,
    cutVertices,
    problematicEdges,
    problematicNodes,
    counts: {
      healthy,
      warnJoints: problematicEdges.length - criticalJoints,
      criticalJoints,
      cutVertices: problematicNodes.length,
    },
  };
}

/**
 * The links (by pair key) and the records whose removal cuts their component in two, in one depth-first pass. The pass
 * keeps its own stack: a chain of some ten thousand records would exhaust the call stack.
 */
export function findBridgesAndArticulations(model: MatchModel): { bridges: Set<string>; cutVertices: Set<string> } {
  const bridges = new Set<string>();
  const cutVertices = new Set<string>();
  const discovered = new Map<string, number>();
  /** The earliest discovered record that can be reached from here without the link to the parent. */
  const low = new Map<string, number>();
  const open = (id: string, parent: Frame | null): Frame => {
    low.set(id, discovered.size);
    discovered.set(id, discovered.size);
    return { id, parent, next: 0, children: 0 };
  };
  const lower = (id: string, time: number) => low.set(id, Math.min(low.get(id)!, time));

  for (const root of model.ids) {
    if (discovered.has(root)) continue;
    let frame: Frame | null = open(root, null);
    while (frame) {
      const { id, parent }: Frame = frame;
      const neighbor = model.neighbors.get(id)![frame.next++]?.to;
      if (neighbor !== undefined) {
        if (neighbor === parent?.id) continue;
        const seenAt = discovered.get(neighbor);
        if (seenAt !== undefined) lower(id, seenAt);
        else {
          frame.children++;
          frame = open(neighbor, frame);
        }
        continue;
      }
      if (parent) {
        lower(parent.id, low.get(id)!);
        const parentSeenAt = discovered.get(parent.id)!;
        if (low.get(id)! > parentSeenAt) bridges.add(pairKey(parent.id, id));
        if (parent.parent && low.get(id)! >= parentSeenAt) cutVertices.add(parent.id);
      } else if (frame.children > 1) cutVertices.add(id);
      frame = parent;
    }
  }
  return { bridges, cutVertices };
}

interface Frame {
  id: string;
  parent: Frame | null;
  next: number;
  children: number;
}

/** For every link, by pair key, the number of records that both of its ends are linked to, counted up to `enough`. */
export function computeLinkSupport(model: MatchModel, enough = Number.POSITIVE_INFINITY): Map<string, number> {
  const linkedTo = new Map([...model.neighbors].map(([id, list]) => [id, new Set(list.map(({ to }) => to))]));
  const support = new Map<string, number>();
  for (const [a, linkedToA] of linkedTo) {
    for (const b of linkedToA) {
      const key = pairKey(a, b);
      if (support.has(key)) continue;
      const linkedToB = linkedTo.get(b)!;
      const [fewer, more] = linkedToA.size <= linkedToB.size ? [linkedToA, linkedToB] : [linkedToB, linkedToA];
      let common = 0;
      for (const id of fewer) {
        if (more.has(id) && id !== a && id !== b) common++;
        if (common === enough) break;
      }
      support.set(key, common);
    }
  }
  return support;
}

/** How many independent routes lead from one record to another, and what is cut off where they are fewest. */
export function analyzeLinkCut(model: MatchModel, source: string, sink: string, cap = CONNECTIVITY_CAP): LinkCut {
  if (source === sink) return { lambda: 0, smallerSide: 0 };
  /** The links that a route takes, each in its direction. Going back over one frees it again. */
  const taken = new Set<string>();
  for (let lambda = 0; lambda < cap; lambda++) {
    const cameFrom = reachOverFreeLinks(model, source, sink, taken);
    if (!cameFrom.has(sink)) {
      const componentSize = bfs(model, source).size;
      return { lambda, smallerSide: Math.min(cameFrom.size, componentSize - cameFrom.size) };
    }
    for (let to = sink; to !== source; to = cameFrom.get(to)!) {
      const from = cameFrom.get(to)!;
      if (!taken.delete(direction(to, from))) taken.add(direction(from, to));
    }
  }
  return { lambda: cap, smallerSide: 0 };
}

/** Every record that is reached before the sink, with the record that it was reached from. */
function reachOverFreeLinks(
  model: MatchModel,
  source: string,
  sink: string,
  taken: ReadonlySet<string>,
): Map<string, string> {
  const cameFrom = new Map([[source, source]]);
  for (const from of cameFrom.keys()) {
    for (const { to } of model.neighbors.get(from) ?? []) {
      if (cameFrom.has(to) || taken.has(direction(from, to))) continue;
      cameFrom.set(to, from);
      if (to === sink) return cameFrom;
    }
  }
  return cameFrom;
}

/** Record ids hold no colon. */
const direction = (from: string, to: string) => `${from}:${to}`;

/**
 * Several smallest cuts may separate two records, and each direction finds the one nearest to its start. A link is only
 * as bad as the mildest of them, whichever of its records comes first.
 */
export function conservativeLinkCut(model: MatchModel, a: string, b: string): LinkCut {
  const there = analyzeLinkCut(model, a, b);
  if (there.lambda >= CONNECTIVITY_CAP || there.smallerSide < 2) return there;
  const back = analyzeLinkCut(model, b, a);
  return { lambda: there.lambda, smallerSide: Math.min(there.smallerSide, back.smallerSide) };
}

/** Whether the entity would fall into two or more groups, single records not counted, without this record. */
export function splitsIntoGroups(model: MatchModel, removed: string): boolean {
  const reached = new Set([removed]);
  let groups = 0;
  for (const { to: start } of model.neighbors.get(removed) ?? []) {
    if (reached.has(start)) continue;
    const before = reached.size;
    const queue = [start];
    reached.add(start);
    for (const id of queue) {
      for (const { to } of model.neighbors.get(id) ?? []) {
        if (reached.has(to)) continue;
        reached.add(to);
        queue.push(to);
      }
    }
    if (reached.size - before >= 2) groups++;
    if (groups === 2) return true;
  }
  return false;
}
