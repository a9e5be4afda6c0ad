import type { Point } from '../drawing/point.ts';
import type { GraphEdge, GraphNode } from '../records/detailed-model.ts';
import { CollisionGrid } from './collision-grid.ts';

const BASE_RADIUS = 4;
const MAX_DEGREE_RADIUS = 40;
const COLLIDE_FACTOR = 6;
const LINK_DISTANCE = 30;
const CHARGE = -30;
const INITIAL_RADIUS = 10;
const INITIAL_ANGLE = Math.PI * (3 - Math.sqrt(5));
const VELOCITY_DECAY = 0.6;
const ALPHA_MIN = 0.001;
const GRAVITY = 0.02;
/** From more units on, links and collisions alone space them: each pair would repel each other. */
const CHARGE_LIMIT = 300;
const MEMBER_SPACING = 1.5;

/** Records that are drawn as one shape, in layout units. */
export interface CliqueDisc {
  members: number[];
  centre: Point;
  radius: number;
  /** The largest radius that one of its members has. */
  largest: number;
}

/** Where the records lie among each other, round their middle and with the widest spread from left to right. */
export interface Simulation {
  turned: Point[];
  /** The radius of each record. */
  own: Float64Array;
  groups: CliqueDisc[];
  /** The clique of each record, or -1. */
  groupOf: Int32Array;
}

/** How long the forces work: large graphs get fewer steps. */
export function tickBudget(units: number): { ticks: number; passes: number } {
  if (units <= 1000) return { ticks: 300, passes: 3 };
  return { ticks: Math.max(100, Math.round(300_000 / units)), passes: 2 };
}

/** A place in a disc that is filled evenly, from the middle outwards. */
function sunflower(at: number, step: number): Point {
  const radius = step * Math.sqrt(0.5 + at);
  const angle = at * INITIAL_ANGLE;
  return { x: radius * Math.cos(angle), y: radius * Math.sin(angle) };
}

/** How far the members of a clique reach from its centre to the last one's own. */
export const spreadOf = ({ members, largest }: Pick<CliqueDisc, 'members' | 'largest'>) =>
  MEMBER_SPACING * largest * Math.sqrt(0.5 + (members.length - 1));

/**
 * Places records by force: links pull, records push each other away. Each clique is one unit that nothing inside it
 * moves. `random` only parts what lies on one spot, so that the same records always come to lie the same.
 */
export function simulateHairball(
  nodes: readonly Pick<GraphNode, 'degree'>[],
  edges: readonly GraphEdge[],
  random: () => number,
  cliques: readonly (readonly number[])[] = [],
): Simulation {
  const own = Float64Array.from(nodes, ({ degree }) => BASE_RADIUS + Math.min(MAX_DEGREE_RADIUS, degree));
  const groupOf = new Int32Array(nodes.length).fill(-1);
  for (const [group, members] of cliques.entries()) for (const member of members) groupOf[member] = group;
  if (nodes.length === 0) return { turned: [], own, groups: [], groupOf };

  const unitOf = Int32Array.from(groupOf);
  let units = cliques.length;
  for (const [node, group] of groupOf.entries()) if (group < 0) unitOf[node] = units++;
  const discs = cliques.map((clique) => {
    const members = [...clique];
    const largest = members.reduce((most, member) => Math.max(most, own[member]!), 0);
    return { members, largest, radius: spreadOf({ members, largest }) + MEMBER_SPACING * largest };
  });
  const radii = new Float64Array(units);
  for (const [node, group] of groupOf.entries()) if (group < 0) radii[unitOf[node]!] = own[node]! * COLLIDE_FACTOR;
  for (const [unit, { radius, largest }] of discs.entries()) radii[unit] = radius + 5 * largest;

  const { x, y } = settle(radii, unitLinks(edges, unitOf, units), random);
  const placed = Array.from(unitOf, (unit) => ({ x: x[unit]!, y: y[unit]! }));
  for (const { members, largest } of discs) {
    for (const [at, member] of members.entries()) {
      const offset = sunflower(at, MEMBER_SPACING * largest);
      placed[member]!.x += offset.x;
      placed[member]!.y += offset.y;
    }
  }
  const turn = ontoPrincipalAxis(placed);
  return {
    turned: placed.map(turn),
    own,
    groups: discs.map((disc, unit) => ({ ...disc, centre: turn({ x: x[unit]!, y: y[unit]! }) })),
    groupOf,
  };
}

/** Links between different units, each pair once. */
interface UnitLinks {
  from: Int32Array;
  to: Int32Array;
  /** The share of a pull that moves the end: who has more links moves less. */
  bias: Float64Array;
  strength: Float64Array;
}

function unitLinks(edges: readonly GraphEdge[], unitOf: Int32Array, units: number): UnitLinks {
  const seen = new Set<number>();
  const from: number[] = [];
  const to: number[] = [];
  const counts = new Int32Array(units);
  for (const { a, b } of edges) {
    const [unitA, unitB] = [unitOf[a]!, unitOf[b]!];
    const key = Math.min(unitA, unitB) * units + Math.max(unitA, unitB);
    if (unitA === unitB || seen.has(key)) continue;
    seen.add(key);
    from.push(unitA);
    to.push(unitB);
    counts[unitA]!++;
    counts[unitB]!++;
  }
  return {
    from: Int32Array.from(from),
    to: Int32Array.from(to),
    bias: Float64Array.from(from, (unit, link) => counts[unit]! / (counts[unit]! + counts[to[link]!]!)),
    strength: Float64Array.from(from, (unit, link) => 1 / Math.min(counts[unit]!, counts[to[link]!]!)),
  };
}

/** Lets the forces work until they have cooled down. */
function settle(radii: Float64Array, links: UnitLinks, random: () => number): { x: Float64Array; y: Float64Array } {
  const count = radii.length;
  const x = new Float64Array(count);
  const y = new Float64Array(count);
  const vx = new Float64Array(count);
  const vy = new Float64Array(count);
  for (let i = 0; i < count; i++) {
    const start = sunflower(i, INITIAL_RADIUS);
    x[i] = start.x;
    y[i] = start.y;
  }
  /** Something tiny in place of no distance at all, which has no direction. */
  const jiggle = () => (random() - 0.5) * 1e-6;
  const { ticks, passes } = tickBudget(count);
  const cooling = ALPHA_MIN ** (1 / ticks);

  const pull = (alpha: number) => {
    const { from, to, bias, strength } = links;
    for (let link = 0; link < from.length; link++) {
      const a = from[link]!;
      const b = to[link]!;
      let dx = x[b]! + vx[b]! - x[a]! - vx[a]! || jiggle();
      let dy = y[b]! + vy[b]! - y[a]! - vy[a]! || jiggle();
      const length = Math.sqrt(dx * dx + dy * dy);
      const force = ((length - LINK_DISTANCE) / length) * alpha * strength[link]!;
      dx *= force;
      dy *= force;
      const share = bias[link]!;
      vx[b]! -= dx * share;
      vy[b]! -= dy * share;
      vx[a]! += dx * (1 - share);
      vy[a]! += dy * (1 - share);
    }
  };
  const repel = (alpha: number) => {
    for (let i = 0; i < count; i++) {
      let sumX = 0;
      let sumY = 0;
      for (let j = i + 1; j < count; j++) {
        const dx = x[j]! - x[i]! || jiggle();
        const dy = y[j]! - y[i]! || jiggle();
        const square = dx * dx + dy * dy;
        const weight = (CHARGE * alpha) / (square < 1 ? Math.sqrt(square) : square);
        sumX += dx * weight;
        sumY += dy * weight;
        vx[j]! -= dx * weight;
        vy[j]! -= dy * weight;
      }
      vx[i]! += sumX;
      vy[i]! += sumY;
    }
  };
  const grid = new CollisionGrid(count);
  const largest = radii.reduce((most, radius) => Math.max(most, radius), 0);
  const cellSize = Math.max((2 * radii.reduce((sum, radius) => sum + radius, 0)) / count, (2 * largest) / 3);
  /** The disc whose turn it is, where it was about to be when its turn began. */
  const now = { disc: 0, x: 0, y: 0 };
  const pushApart = (other: number) => {
    const { disc } = now;
    let dx = now.x - x[other]! - vx[other]!;
    let dy = now.y - y[other]! - vy[other]!;
    const [own, others] = [radii[disc]!, radii[other]!];
    const reach = own + others;
    if (dx * dx + dy * dy >= reach * reach) return;
    dx ||= jiggle();
    dy ||= jiggle();
    const length = Math.sqrt(dx * dx + dy * dy);
    const force = (reach - length) / length;
    dx *= force;
    dy *= force;
    const share = others ** 2 / (own ** 2 + others ** 2);
    vx[disc]! += dx * share;
    vy[disc]! += dy * share;
    vx[other]! -= dx * (1 - share);
    vy[other]! -= dy * (1 - share);
  };
  const collide = () => {
    grid.build(x, y, vx, vy, radii, cellSize);
    for (let disc = 0; disc < count; disc++) {
      now.disc = disc;
      now.x = x[disc]! + vx[disc]!;
      now.y = y[disc]! + vy[disc]!;
      grid.visitLater(disc, now.x, now.y, radii[disc]!, pushApart);
    }
  };

  let alpha = 1;
  for (let tick = 0; tick < ticks; tick++) {
    alpha *= cooling;
    pull(alpha);
    if (count <= CHARGE_LIMIT) repel(alpha);
    for (let pass = 0; pass < passes; pass++) collide();
    for (let i = 0; i < count; i++) {
      vx[i] = (vx[i]! - x[i]! * GRAVITY * alpha) * VELOCITY_DECAY;
      vy[i] = (vy[i]! - y[i]! * GRAVITY * alpha) * VELOCITY_DECAY;
      x[i]! += vx[i]!;
      y[i]! += vy[i]!;
    }
  }
  return { x, y };
}

/** Turns points round their middle, so that they spread most from left to right. */
function ontoPrincipalAxis(points: readonly Point[]): (point: Point) => Point {
  const mean = { x: 0, y: 0 };
  for (const { x, y } of points) {
    mean.x += x / points.length;
    mean.y += y / points.length;
  }
  let [xx, yy, xy] = [0, 0, 0];
  for (const point of points) {
    const dx = point.x - mean.x;
    const dy = point.y - mean.y;
    xx += dx * dx;
    yy += dy * dy;
    xy += dx * dy;
  }
  const angle = Math.atan2(2 * xy, xx - yy) / 2;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return (point) => {
    const dx = point.x - mean.x;
    const dy = point.y - mean.y;
    return { x: dx * cos + dy * sin, y: dy * cos - dx * sin };
  };
}
