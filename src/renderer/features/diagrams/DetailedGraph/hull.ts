import type { Point } from '../drawing/point.ts';

/** The corners of the tightest ring round all points, without those that lie on a side (monotone chain). */
export function convexHull(points: readonly Point[]): Point[] {
  const sorted = points.toSorted((p, q) => p.x - q.x || p.y - q.y);
  const half = (ordered: readonly Point[]) => {
    const chain: Point[] = [];
    for (const point of ordered) {
      while (chain.length > 1 && turn(chain.at(-2)!, chain.at(-1)!, point) <= 0) chain.pop();
      chain.push(point);
    }
    return chain.slice(0, -1);
  };
  const hull = [...half(sorted), ...half(sorted.toReversed())];
  if (hull.length > 2) return hull;
  // On one line, or on one spot.
  const distinct = new Map(points.map((point) => [`${point.x.toFixed(3)} ${point.y.toFixed(3)}`, point]));
  return distinct.size > 2 ? [sorted[0]!, sorted.at(-1)!] : [...distinct.values()];
}

/** Above 0 where the way from a over b to c turns towards the y axis' positive side. */
const turn = (a: Point, b: Point, c: Point) => (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);

/** The outline of a shape that keeps this distance from all points, with round corners. */
export function blobPath(points: readonly Point[], radius: number): string {
  const hull = convexHull(points);
  const r = short(radius);
  if (hull.length === 0) return '';
  if (hull.length === 1) {
    const [{ x, y }] = hull as [Point];
    return `M${short(x - radius)} ${short(y)}a${r} ${r} 0 1 1 ${short(2 * radius)} 0a${r} ${r} 0 1 1 ${short(-2 * radius)} 0Z`;
  }
  // Clockwise on screen, where y grows downwards: then each side's outside lies to its left.
  const ring = signedArea(hull) < 0 ? hull.toReversed() : hull;
  const sides = ring.map((from, at) => {
    const to = ring[(at + 1) % ring.length]!;
    const length = Math.hypot(to.x - from.x, to.y - from.y);
    const [dx, dy] = [((to.y - from.y) / length) * radius, ((from.x - to.x) / length) * radius];
    return [`${short(from.x + dx)} ${short(from.y + dy)}`, `${short(to.x + dx)} ${short(to.y + dy)}`] as const;
  });
  const arc = (to: string) => `A${r} ${r} 0 0 1 ${to}`;
  return `M${sides.map(([from, to], at) => `${at > 0 ? arc(from) : from}L${to}`).join('')}${arc(sides[0]![0])}Z`;
}

function signedArea(ring: readonly Point[]): number {
  return ring.reduce((sum, { x, y }, at) => {
    const next = ring[(at + 1) % ring.length]!;
    return sum + x * next.y - next.x * y;
  }, 0);
}

/** At most two decimals; -0 has none. */
const short = (value: number) => String(Math.round(value * 100) / 100 + 0);
