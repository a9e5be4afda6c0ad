/*
 * Checks how discs grow with their records, where groups and labels lie on the ring, and when a
 * label is cut.
 */
import { expect, it } from 'vitest';
import type { RecordGroup } from '../../../lib/entity-graph.ts';
import { clusterRadius, labelPlacement, placeClusters } from './cluster-ring.ts';

/**
 * The middle and radius of the large graph, 720 by 440.
 */
const ring = { x: 360, y: 220, radius: 130 };
const group = (label: string): RecordGroup => ({ id: label, label, records: [{ id: '1', source: 's' }] });

// The radius is 8 + 3 * log2(count + 1): 7 records give 8 + 9 = 17. At 25 it would be 22.1, so the
// cap of 22 takes over.
it.each([
  ['one', 1, 11],
  ['seven', 7, 17],
  ['just under the largest', 24, 21.93],
  ['the largest', 25, 22],
  ['no more than that', 4000, 22],
])('grows a disc with its records: %s', (_case, count, radius) => {
  expect(clusterRadius(count)).toBeCloseTo(radius, 2);
});

// In SVG y grows downwards, so rising angles run clockwise from the top.
it.each([
  ['one above', 1, ['360,90 middle']],
  ['two above each other', 2, ['360,90 middle', '360,350 middle']],
  ['four clockwise', 4, ['360,90 middle', '490,220 start', '360,350 middle', '230,220 end']],
  ['none', 0, []],
])('puts the groups on the ring, their labels outside: %s', (_case, count, expected) => {
  const clusters = placeClusters(
    Array.from({ length: count }, (_, at) => group(`${at}`)),
    ring,
  );
  expect(
    clusters.map((cluster) => {
      const label = labelPlacement(cluster, ring, 25);
      // The ring's 130 plus the label's 25, whatever the angle.
      expect(Math.hypot(label.x - ring.x, label.y - ring.y)).toBeCloseTo(155);
      return `${Math.round(cluster.x)},${Math.round(cluster.y)} ${label.anchor}`;
    }),
  ).toEqual(expected);
});

it('cuts only labels that are too long', () => {
  // 22 letters stay whole; with 23, only 20 and the ellipsis remain.
  const [whole, cut] = placeClusters([group('a'.repeat(22)), group('b'.repeat(23))], ring);
  expect([whole?.label, cut?.label]).toEqual(['a'.repeat(22), `${'b'.repeat(20)}…`]);
});
