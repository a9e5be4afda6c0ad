import type { ColorBucket } from '../records/record-colors.ts';

export const WIDTH = 1100;
export const HEIGHT = 520;
export const CENTER = { x: WIDTH / 2, y: HEIGHT / 2 };
/** Of the circle on which the records lie. */
export const RADIUS = HEIGHT / 2 - 90;
export const LABEL_RADIUS = RADIUS + 42;
const ARC = { inner: RADIUS + 10, outer: RADIUS + 22 };

const FULL = 2 * Math.PI;
const GAP = 0.035 * FULL;
/** Of the circle. With more groups their gaps are smaller, so that the records keep some room. */
const MOST_GAPS = 0.8 * FULL;

/** A group's part of the circle, in radians from the right, clockwise. */
export interface GroupSpan {
  bucket: ColorBucket;
  start: number;
  end: number;
}

export interface ChordLayout {
  /** One for each record, in their order. */
  angles: Float32Array;
  /** In the order in which they lie on the circle. */
  spans: GroupSpan[];
  /** Between two neighbours of a group, along the circle. */
  spacing: number;
}

/** Lines up the records on a circle, group after group from the top on. */
export function placeOnCircle(buckets: readonly ColorBucket[], values: readonly string[]): ChordLayout {
  const members = new Map(buckets.map((bucket) => [bucket.id, [] as number[]]));
  for (const [record, value] of values.entries()) members.get(value)?.push(record);
  const gap = buckets.length > 1 ? Math.min(GAP, MOST_GAPS / buckets.length) : 0;
  const share = values.length === 0 ? 0 : (FULL - buckets.length * gap) / values.length;

  const angles = new Float32Array(values.length);
  const spans: GroupSpan[] = [];
  let angle = -Math.PI / 2 + gap / 2;
  for (const bucket of buckets) {
    const start = angle;
    for (const record of members.get(bucket.id)!) {
      angles[record] = angle + share / 2;
      angle += share;
    }
    spans.push({ bucket, start, end: angle });
    angle += gap;
  }
  return { angles, spans, spacing: share * RADIUS };
}

export function pointAt(angle: number, radius = RADIUS): { x: number; y: number } {
  return { x: CENTER.x + Math.cos(angle) * radius, y: CENTER.y + Math.sin(angle) * radius };
}

const ALL_ROUND = FULL - 0.000001;

/** The band outside the records of a group. */
export function arcPath({ start, end }: Pick<GroupSpan, 'start' | 'end'>): string {
  const place = (angle: number, radius: number) => {
    const { x, y } = pointAt(angle, radius);
    return `${x} ${y}`;
  };
  if (end - start >= ALL_ROUND) {
    const ring = (radius: number, sweep: 0 | 1) =>
      `M${place(start, radius)}${[start + Math.PI, start].map((angle) => `A${radius} ${radius} 0 1 ${sweep} ${place(angle, radius)}`).join('')}z`;
    return ring(ARC.outer, 1) + ring(ARC.inner, 0);
  }
  const large = end - start > Math.PI ? 1 : 0;
  const outer = `M${place(start, ARC.outer)}A${ARC.outer} ${ARC.outer} 0 ${large} 1 ${place(end, ARC.outer)}`;
  return `${outer}L${place(end, ARC.inner)}A${ARC.inner} ${ARC.inner} 0 ${large} 0 ${place(start, ARC.inner)}z`;
}
