import type { GraphEdge } from '../records/detailed-model.ts';
import { CENTER, pointAt } from './chord-layout.ts';

interface Place {
  x: number;
  y: number;
}

/** Links as curves through the middle of the circle: one path for any number of them, whose crossings never add up. */
export function chordPath(edges: readonly GraphEdge[], angles: Float32Array): string {
  // Each record has many links.
  const places: string[] = [];
  const place = (node: number) => {
    if (places[node]) return places[node];
    const { x, y } = pointAt(angles[node]!);
    places[node] = `${x.toFixed(1)} ${y.toFixed(1)}`;
    return places[node];
  };
  return edges.map(({ a, b }) => `M${place(a)}Q${CENTER.x} ${CENTER.y} ${place(b)}`).join('');
}

/** Half the width of the strip in which a link answers. */
const LINK_REACH = 4.5;
const RECORD_REACH = 11;
const STEPS = 24;

export function recordAt({ x, y }: Place, angles: Float32Array): number | undefined {
  let nearest: number | undefined;
  let least = RECORD_REACH;
  angles.forEach((angle, node) => {
    const point = pointAt(angle);
    const distance = Math.hypot(point.x - x, point.y - y);
    if (distance > least) return;
    nearest = node;
    least = distance;
  });
  return nearest;
}

/** The nearest link, where one is near enough. */
export function linkAt(at: Place, edges: readonly GraphEdge[], angles: Float32Array): GraphEdge | undefined {
  const [x, y] = [at.x - CENTER.x, at.y - CENTER.y];
  const ends = Array.from(angles, (angle) => {
    const point = pointAt(angle);
    return { x: point.x - CENTER.x, y: point.y - CENTER.y };
  });
  let nearest: GraphEdge | undefined;
  let least = LINK_REACH;
  for (const edge of edges) {
    const [a, b] = [ends[edge.a]!, ends[edge.b]!];
    if (isOutside(x, y, a, b)) continue;
    const distance = distanceToCurve(x, y, a, b);
    if (distance > least) continue;
    nearest = edge;
    least = distance;
  }
  return nearest;
}

/** A curve keeps to the triangle of its ends and the middle; most of thousands are ruled out by it. */
function isOutside(x: number, y: number, a: Place, b: Place): boolean {
  const [left, right] = [Math.min(a.x, b.x, 0), Math.max(a.x, b.x, 0)];
  const [top, bottom] = [Math.min(a.y, b.y, 0), Math.max(a.y, b.y, 0)];
  return x < left - LINK_REACH || x > right + LINK_REACH || y < top - LINK_REACH || y > bottom + LINK_REACH;
}

/** From the middle of the circle, a point of the curve is (1 − t)² a + t² b. */
function distanceToCurve(x: number, y: number, a: Place, b: Place): number {
  let least = Number.POSITIVE_INFINITY;
  let [fromX, fromY] = [a.x, a.y];
  for (let step = 1; step <= STEPS; step++) {
    const t = step / STEPS;
    const [toA, toB] = [(1 - t) ** 2, t ** 2];
    const [toX, toY] = [toA * a.x + toB * b.x, toA * a.y + toB * b.y];
    const [dx, dy] = [toX - fromX, toY - fromY];
    const along = Math.min(1, Math.max(0, ((x - fromX) * dx + (y - fromY) * dy) / (dx * dx + dy * dy || 1)));
    least = Math.min(least, (fromX + along * dx - x) ** 2 + (fromY + along * dy - y) ** 2);
    [fromX, fromY] = [toX, toY];
  }
  return Math.sqrt(least);
}
