import type { Point } from '../drawing/point.ts';
import type { Bundle } from './bundles.ts';
import type { FittedLayout } from './fit.ts';

/** From more lines on, none of them answers the pointer: they lie too close to be told apart. */
export const MOST_HIT_LINES = 2500;
/** Half the width of the strip in which a line answers, in pixels. */
const LINE_REACH = 4;

/** What lies under the pointer. */
export type Mark =
  { kind: 'record'; node: number } | { kind: 'bundle'; bundle: Bundle } | { kind: 'clique'; records: number };

/** Finds a dot or a line by its place: thousands of elements that each listen would make the page slow. */
export function markAt(
  point: Point,
  /** One of the screen, in units of the layout. */
  pixel: number,
  { positions, radii }: Pick<FittedLayout, 'positions' | 'radii'>,
  bundles: readonly Bundle[],
): Mark | null {
  let node = -1;
  let nearest = 0;
  for (const [at, { x, y }] of positions.entries()) {
    // The smallest dots are hard to meet: they answer a pixel round them too.
    const beyond = Math.hypot(x - point.x, y - point.y) - radii[at]! - pixel;
    if (beyond < nearest) [node, nearest] = [at, beyond];
  }
  if (node >= 0) return { kind: 'record', node };
  let found: Bundle | undefined;
  let closest = LINE_REACH * pixel;
  for (const bundle of bundles) {
    const distance = distanceToLine(point, bundle);
    if (distance <= closest) [found, closest] = [bundle, distance];
  }
  return found ? { kind: 'bundle', bundle: found } : null;
}

export function isSameMark(x: Mark | null, y: Mark | null): boolean {
  if (x?.kind === 'record' && y?.kind === 'record') return x.node === y.node;
  if (x?.kind === 'bundle' && y?.kind === 'bundle') return x.bundle === y.bundle;
  if (x?.kind === 'clique' && y?.kind === 'clique') return x.records === y.records;
  return x === y;
}

function distanceToLine({ x, y }: Point, { from, to }: { from: Point; to: Point }): number {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const along = ((x - from.x) * dx + (y - from.y) * dy) / (dx * dx + dy * dy || 1);
  const t = Math.min(1, Math.max(0, along));
  return Math.hypot(from.x + t * dx - x, from.y + t * dy - y);
}
