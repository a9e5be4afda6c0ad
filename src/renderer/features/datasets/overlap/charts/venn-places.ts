import type { VennRegion, VennSlot } from '../../../../../shared/dataset-overlap.ts';

type Letter = VennSlot['letter'];
type Point = readonly [x: number, y: number];

/** Where a diagram of so many circles has its parts, in the units of its drawing. */
export interface VennPlaces {
  radius: number;
  middle: Point;
  centres: Readonly<Partial<Record<Letter, Point>>>;
  counts: Readonly<Record<VennRegion['key'], Point>>;
  /** Of the letters, from the middle of their circles. */
  tags: Readonly<Partial<Record<Letter, Point>>>;
}

const ONE: VennPlaces = {
  radius: 150,
  middle: [240, 220],
  centres: { A: [240, 220] },
  counts: { A: [240, 220] },
  tags: { A: [0, -172] },
};
const TWO: VennPlaces = {
  radius: 124,
  middle: [240, 220],
  centres: { A: [190, 220], B: [290, 220] },
  counts: { A: [138, 220], B: [342, 220], AB: [240, 220] },
  tags: { A: [-136, 0], B: [136, 0] },
};
const THREE: VennPlaces = {
  radius: 130,
  middle: [240, 200],
  centres: { A: [240, 152], B: [175, 268], C: [305, 268] },
  counts: {
    A: [240, 95],
    B: [110, 290],
    C: [370, 290],
    AB: [162, 196],
    AC: [318, 196],
    BC: [240, 312],
    ABC: [240, 232],
  },
  tags: { A: [0, -152], B: [-144, 14], C: [144, 14] },
};

export function vennPlaces(slots: readonly VennSlot[]): VennPlaces {
  return slots.length >= 3 ? THREE : slots.length === 2 ? TWO : ONE;
}

/** The count of a region that belongs to one circle alone is larger. */
export const countSize = (key: VennRegion['key']) => (key.length === 1 ? 17 : 14);

/** What lies behind the count of the selected region. */
export function pillSize(text: string, fontSize: number): { width: number; height: number } {
  const height = fontSize + 12;
  return { width: Math.max(height, text.length * fontSize * 0.62 + 14), height };
}
