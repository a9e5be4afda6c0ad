/*
 * Scales and centres the simulated records in a box. One scale serves both axes, so the shape is
 * kept, and the tighter axis decides it. Record radii are then clamped to a visible range, after
 * which the clique discs are sized from the clamped radii.
 */
import type { Point } from '../drawing/point.ts';
import { type Simulation, spreadOf } from './simulate.ts';

const MIN_RADIUS = 1.5;
const MAX_RADIUS = 7;
const MAX_FIT_SCALE = 1.6;

export interface Box {
  width: number;
  height: number;
  padX: number;
  padY: number;
}

/** The records in the units of the picture. */
export interface FittedLayout {
  positions: Point[];
  radii: number[];
  groups: { members: number[]; x: number; y: number; r: number }[];
  groupOf: Int32Array;
}

/** Brings a simulation into the middle of a picture, as large as it allows. */
export function fitHairball({ turned, own, groups, groupOf }: Simulation, box: Box): FittedLayout {
  // Must come first: `extentOf` reduces without a start value and would throw on no records.
  if (turned.length === 0) return { positions: [], radii: [], groups: [], groupOf };
  const [x, y] = [extentOf(turned.map((point) => point.x)), extentOf(turned.map((point) => point.y))];
  const scale = Math.min(
    MAX_FIT_SCALE,
    x.length > 0 ? (box.width - 2 * box.padX) / x.length : MAX_FIT_SCALE,
    y.length > 0 ? (box.height - 2 * box.padY) / y.length : MAX_FIT_SCALE,
  );
  const place = (point: Point): Point => ({
    x: box.width / 2 - x.middle * scale + point.x * scale,
    y: box.height / 2 - y.middle * scale + point.y * scale,
  });
  const radii = Array.from(own, (radius) => Math.min(MAX_RADIUS, Math.max(MIN_RADIUS, radius * scale)));
  return {
    positions: turned.map(place),
    radii,
    groups: groups.map((disc) => {
      // A member raised to MIN_RADIUS is drawn larger than its scaled size. With a largest radius
      // of 5 at scale 0.1 it takes 1.5 instead of 0.5, so the disc must grow to still enclose it.
      const drawn = disc.members.reduce((most, member) => Math.max(most, radii[member]!), 0);
      return {
        members: disc.members,
        ...place(disc.centre),
        r: Math.max(disc.radius * scale, spreadOf(disc) * scale + 1.5 * drawn),
      };
    }),
    groupOf,
  };
}

function extentOf(values: readonly number[]): { length: number; middle: number } {
  const least = values.reduce((a, b) => Math.min(a, b));
  const most = values.reduce((a, b) => Math.max(a, b));
  return { length: most - least, middle: (least + most) / 2 };
}
