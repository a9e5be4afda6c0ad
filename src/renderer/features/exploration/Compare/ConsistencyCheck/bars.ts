/*
 * Turns compared keys into the coordinates of two columns of bars and the ribbons between them.
 * Slices become rows, both columns get one common height per record, and each is stacked and
 * centred in the height of the taller. Ribbons and slot marks come last, as they are measured from
 * the finished bars.
 */
import type { ComparedKey, Slice } from './consistency.ts';

const BARS_HEIGHT = 240;
const UNIT = { least: 1.5, most: 6 };
/** All bars of a side together, however many records there are: the names beside them stay in view. */
const MOST_HEIGHT = 450;
/**
 * Keeps a bar visible and its label readable even when its count is tiny, zero or negative.
 */
const LOWEST_BAR = 12;
const BAR_GAP = 10;
const MARGIN = 10;
const MOST_SLICES = 8;

export const CANVAS_WIDTH = 900;
export const BAR_WIDTH = 6;
/** The left edges of the bars, and where their labels end and start. */
export const COLUMNS = { A: { bars: 300, label: 288 }, B: { bars: 594, label: 612 } };

const KEY_CHARACTER = 7;
const VALUE_CHARACTER = 6.9;
const OVERFLOW_LABEL_LENGTH = 12;
const BADGE_GAP = 26;

export interface Bar {
  key: string;
  value: string;
  /** How many values it stands for together, where there are too many for a bar each; else 0. */
  overflow: number;
  top: number;
  bottom: number;
}

/** Joins values of both sides for the same key. */
export interface BarRibbon {
  id: string;
  agrees: boolean;
  path: string;
}

export interface BarPlaces {
  height: number;
  a: Bar[];
  b: Bar[];
  ribbons: BarRibbon[];
  badgeX: { A: number; B: number };
}

export function placeBars(keys: readonly ComparedKey[]): BarPlaces {
  const rowsA = keys.flatMap(({ key, a }) => rowsFor(key, a));
  const rowsB = keys.flatMap(({ key, b }) => rowsFor(key, b));
  const unit = unitFor(rowsA, rowsB);
  const [heightA, heightB] = [rowsA, rowsB].map((rows) => columnHeight(rows, unit)) as [number, number];
  // With no bars at all the height is still 12 + 20 = 32, so the drawing never has a height of
  // zero.
  const height = Math.max(heightA, heightB, LOWEST_BAR) + 2 * MARGIN;
  const a = stack(rowsA, unit, (height - heightA) / 2);
  const b = stack(rowsB, unit, (height - heightB) / 2);
  return {
    height,
    a,
    b,
    ribbons: ribbonsBetween(a, b),
    badgeX: {
      A: Math.max(0, COLUMNS.A.label - widestLabel(a) - BADGE_GAP),
      B: Math.min(CANVAS_WIDTH, COLUMNS.B.label + widestLabel(b) + BADGE_GAP),
    },
  };
}

type Row = Pick<Bar, 'key' | 'value' | 'overflow'> & { count: number };

/**
 * Gives the first eight slices a bar each, in the order they come, and adds up the rest in one
 * more: ten slices make nine rows, the last with overflow 2 and the sum of both counts.
 */
function rowsFor(key: string, slices: readonly Slice[]): Row[] {
  const rows = slices.slice(0, MOST_SLICES).map((slice) => ({ key, ...slice, overflow: 0 }));
  const rest = slices.slice(MOST_SLICES);
  if (rest.length === 0) return rows;
  return [...rows, { key, value: '', count: sumOf(rest), overflow: rest.length }];
}

const sumOf = (rows: readonly { count: number }[]) => rows.reduce((sum, { count }) => sum + count, 0);

/** The height of one record: the same on both sides. */
function unitFor(rowsA: readonly Row[], rowsB: readonly Row[]): number {
  // The side with more records sets the scale. The 1 keeps the divisions below from dividing by
  // zero.
  const records = Math.max(sumOf(rowsA), sumOf(rowsB), 1);
  const gaps = Math.max(rowsA.length, rowsB.length, 1) - 1;
  // With 22 records in three rows, (240 - 20) / 22 = 10 is cut to 6. Many gaps can use up the 240
  // and make this negative; the least of 1.5 then holds.
  const unit = Math.min(UNIT.most, Math.max(UNIT.least, (BARS_HEIGHT - gaps * BAR_GAP) / records));
  // Comes after the least of 1.5 and may go below it: 5000 records get 0.09 each, 450 together.
  // Gaps and raised low bars are added to that.
  return Math.min(unit, MOST_HEIGHT / records);
}

const barHeight = ({ count }: Row, unit: number) => Math.max(LOWEST_BAR, count * unit);

function columnHeight(rows: readonly Row[], unit: number): number {
  return rows.reduce((sum, row) => sum + barHeight(row, unit), 0) + Math.max(0, rows.length - 1) * BAR_GAP;
}

/**
 * Takes the count out of each row once it has become a height, and starts the next bar one gap
 * below.
 */
function stack(rows: readonly Row[], unit: number, from: number): Bar[] {
  let top = from;
  return rows.map(({ count, ...row }) => {
    const bar = { ...row, top, bottom: top + barHeight({ count, ...row }, unit) };
    top = bar.bottom + BAR_GAP;
    return bar;
  });
}

/**
 * Pairs each bar of A with each bar of B for the same key, whether the values agree or not. Bars
 * with overflow are left out, as they stand for no single value.
 */
function ribbonsBetween(a: readonly Bar[], b: readonly Bar[]): BarRibbon[] {
  const pairs = a.flatMap((barA) =>
    b
      .filter((barB) => barA.key === barB.key && !barA.overflow && !barB.overflow)
      .map((barB) => ({ barA, barB, id: [barA.key, barA.value, barB.value].join('|') })),
  );
  /** Each bar is cut into equal parts, one for each ribbon. */
  const partOf = (bar: Bar, at: number, side: 'barA' | 'barB') => {
    // Compares objects, not values, so the pairs must hold the very bars passed in. The list has
    // at least the pair asked for. A bar from 71 to 131 with two ribbons gives 71 to 101 to the
    // first and 101 to 131 to the second.
    const own = pairs.filter((pair) => pair[side] === bar);
    const height = (bar.bottom - bar.top) / own.length;
    const top = bar.top + own.indexOf(pairs[at]!) * height;
    return [top, top + height] as const;
  };
  const left = COLUMNS.A.bars + BAR_WIDTH;
  const right = COLUMNS.B.bars;
  const middle = (left + right) / 2;
  // Each outline curves from A to B along the top, runs down the bar of B and curves back along
  // the bottom. Control points halfway, at 450, let it leave and arrive level.
  return pairs.map(({ barA, barB, id }, at) => {
    const [topA, bottomA] = partOf(barA, at, 'barA');
    const [topB, bottomB] = partOf(barB, at, 'barB');
    return {
      id,
      agrees: barA.value === barB.value,
      path:
        `M${left} ${topA}C${middle} ${topA} ${middle} ${topB} ${right} ${topB}` +
        `V${bottomB}C${middle} ${bottomB} ${middle} ${bottomA} ${left} ${bottomA}Z`,
    };
  });
}

/**
 * Estimates widths from character counts, with 2 for the colon and the space. "born: 1984" gives 6
 * * 7 + 4 * 6.9 = 69.6, so the mark of A stands at 288 - 69.6 - 26 = 192.4.
 */
function widestLabel(bars: readonly Bar[]): number {
  const widths = bars.map(
    ({ key, value, overflow }) =>
      (key.length + 2) * KEY_CHARACTER + (overflow ? OVERFLOW_LABEL_LENGTH : value.length) * VALUE_CHARACTER,
  );
  return Math.max(0, ...widths);
}
