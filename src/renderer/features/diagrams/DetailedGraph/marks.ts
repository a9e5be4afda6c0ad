import type { Point } from '../drawing/point.ts';
import type { pointerPlace } from '../drawing/pointer-place.ts';
import type { Bundle } from './bundles.ts';
import type { FittedLayout } from './fit.ts';

/** From more lines on, none of them answers the pointer: they lie too close to be told apart. */
const MOST_HIT_LINES = 2500;
/** Half the width of the strip in which a line answers, in pixels. */
const LINE_REACH = 4;

type Place = ReturnType<typeof pointerPlace>;

export function recordAt(place: Place, { positions, radii }: FittedLayout): number | undefined {
  let found: number | undefined;
  let nearest = 0;
  for (const [node, { x, y }] of positions.entries()) {
    // The smallest dots are hard to meet: they answer a pixel round them too.
    const beyond = Math.hypot(x - place.x, y - place.y) - radii[node]! - place.pixel;
    if (beyond < nearest) [found, nearest] = [node, beyond];
  }
  return found;
}

export function bundleAt(place: Place, bundles: readonly Bundle[], isOffered: (bundle: Bundle) => boolean) {
  if (bundles.length > MOST_HIT_LINES) return undefined;
  let found: Bundle | undefined;
  let closest = LINE_REACH * place.pixel;
  for (const bundle of bundles) {
    const distance = distanceToLine(place, bundle);
    if (distance <= closest && isOffered(bundle)) [found, closest] = [bundle, distance];
  }
  return found;
}

function distanceToLine({ x, y }: Point, { from, to }: { from: Point; to: Point }): number {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const along = ((x - from.x) * dx + (y - from.y) * dy) / (dx * dx + dy * dy || 1);
  const t = Math.min(1, Math.max(0, along));
  return Math.hypot(from.x + t * dx - x, from.y + t * dy - y);
}
