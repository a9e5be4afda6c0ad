import { type AdjacencyPair, pairKey } from '../../../lib/entity-graph.ts';
import { buildMatchModel, type MatchModel } from '../MatchExplainer/match-path.ts';
import { type LinkCut, LinkNetwork } from './link-network.ts';

/** From so many independent routes on, a link counts as well supported and nobody asks for the exact number. */
export const CONNECTIVITY_CAP = 3;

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

/** What is shown of it. */
export interface ClusterHealthFindings {
  problematicEdges: ProblematicEdge[];
  problematicNodes: ProblematicNode[];
  counts: {
    healthy: number;
    /** Of the healthy links those that enough other routes back. */
    corroborated: number;
    warnJoints: number;
    criticalJoints: number;
    cutVertices: number;
  };
}

export interface ClusterHealthReport extends ClusterHealthFindings {
  /** λ of every linked pair, by pair key. */
  connectivity: Map<string, number>;
  bridges: Set<string>;
  cutVertices: Set<string>;
}

/**
 * Finds the links and records that alone hold an entity together. What would only lose a single record is healthy:
 * every record that matched once hangs on such a link.
 */
export function analyzeClusterHealth(
  records: readonly { id: string }[],
  edges: readonly string[],
): ClusterHealthReport {
  return analyzeHealthOf(buildMatchModel(records, edges));
}

export function analyzeHealthOf(model: MatchModel): ClusterHealthReport {
  const { bridges, cutVertices } = findBridgesAndArticulations(model);
  // The link itself and a detour over each common neighbour: with two of them, three routes are certain.
  const provenSupport = CONNECTIVITY_CAP - 1;
  const support = computeLinkSupport(model, provenSupport);
  const network = new LinkNetwork(model);

  const connectivity = new Map<string, number>();
  const problematicEdges: ProblematicEdge[] = [];
  let healthy = 0;
  let corroborated = 0;
  const linksOf = (id: string) => model.neighbors.get(id)!.length;
  const cutOf = ({ key, a, b }: AdjacencyPair): LinkCut => {
    const bridgeSide = bridges.get(key);
    if (bridgeSide !== undefined) return { lambda: 1, smallerSide: bridgeSide };
    if (support.get(key) === provenSupport) return { lambda: CONNECTIVITY_CAP, smallerSide: 0 };
    // With two links a record is cut off alone; each search would walk through the whole entity to find that.
    if (a !== b && (linksOf(a) === 2 || linksOf(b) === 2)) return { lambda: 2, smallerSide: 1 };
    return mildestCut(network, a, b);
  };
  for (const pair of model.pairs) {
    const { key, a, b, rules } = pair;
    const { lambda, smallerSide } = cutOf(pair);
    connectivity.set(key, lambda);
    if (lambda >= CONNECTIVITY_CAP) corroborated++;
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
    .filter(([, groups]) => groups >= 2)
    .map(([id]) => ({ id, cutVertex: true as const }))
    .sort((x, y) => x.id.localeCompare(y.id));

  const criticalJoints = problematicEdges.filter((edge) => edge.bridge).length;
  return {
    connectivity,
    bridges: new Set(bridges.keys()),
    cutVertices: new Set(cutVertices.keys()),
    problematicEdges,
    problematicNodes,
    counts: {
      healthy,
      corroborated,
      warnJoints: problematicEdges.length - criticalJoints,
      criticalJoints,
      cutVertices: problematicNodes.length,
    },
  };
}

/** What alone holds records together. */
export interface WeakPoints {
  /** Links, by pair key, with the number of records in the smaller part that is left without them. */
  bridges: Map<string, number>;
  /** Records with the number of groups that are left without them; single records are no group. */
  cutVertices: Map<string, number>;
}

/** A record on the way of the depth-first pass. */
interface Frame {
  id: string;
  parent: Frame | null;
  seenAt: number;
  /** The earliest discovered record that can be reached from here without the link to the parent. */
  low: number;
  next: number;
  /** The records discovered from here on, this one included. */
  size: number;
  /** The parts that only this record ties to the rest. */
  cutOff: number[];
}

/**
 * Finds them all in one depth-first pass. It keeps its own stack: a chain of some ten thousand records would exhaust the
 * call stack.
 */
export function findBridgesAndArticulations(model: MatchModel): WeakPoints {
  const found: WeakPoints = { bridges: new Map(), cutVertices: new Map() };
  const discovered = new Map<string, number>();
  const open = (id: string, parent: Frame | null): Frame => {
    const seenAt = discovered.size;
    discovered.set(id, seenAt);
    return { id, parent, seenAt, low: seenAt, next: 0, size: 1, cutOff: [] };
  };

  for (const root of model.ids) {
    if (discovered.has(root)) continue;
    const finished: Frame[] = [];
    let frame: Frame | null = open(root, null);
    while (frame) {
      const { id, parent }: Frame = frame;
      const neighbor = model.neighbors.get(id)![frame.next++]?.to;
      if (neighbor === undefined) {
        if (parent) {
          parent.low = Math.min(parent.low, frame.low);
          parent.size += frame.size;
          if (frame.low >= parent.seenAt) parent.cutOff.push(frame.size);
        }
        finished.push(frame);
        frame = parent;
      } else if (neighbor !== parent?.id) {
        const seenAt = discovered.get(neighbor);
        if (seenAt === undefined) frame = open(neighbor, frame);
        else frame.low = Math.min(frame.low, seenAt);
      }
    }
    addWeakPoints(found, finished);
  }
  return found;
}

/** Only when all records of a component are known can the sizes of its parts be told. */
function addWeakPoints({ bridges, cutVertices }: WeakPoints, component: readonly Frame[]): void {
  for (const { id, parent, seenAt, low, size, cutOff } of component) {
    if (parent && low === seenAt) bridges.set(pairKey(parent.id, id), Math.min(size, component.length - size));
    const rest = component.length - 1 - cutOff.reduce((sum, part) => sum + part, 0);
    const parts = rest > 0 ? [...cutOff, rest] : cutOff;
    if (parts.length > 1) cutVertices.set(id, parts.filter((part) => part > 1).length);
  }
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
  return new LinkNetwork(model).cut(source, sink, cap);
}

/**
 * Several smallest cuts may separate two records, and each direction finds the one nearest to its start. A link is only
 * as bad as the mildest of them, whichever of its records comes first.
 */
export function conservativeLinkCut(model: MatchModel, a: string, b: string): LinkCut {
  return mildestCut(new LinkNetwork(model), a, b);
}

function mildestCut(network: LinkNetwork, a: string, b: string): LinkCut {
  const there = network.cut(a, b, CONNECTIVITY_CAP);
  if (there.lambda >= CONNECTIVITY_CAP || there.smallerSide < 2) return there;
  const back = network.cut(b, a, CONNECTIVITY_CAP);
  return { lambda: there.lambda, smallerSide: Math.min(there.smallerSide, back.smallerSide) };
}
