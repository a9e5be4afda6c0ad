import type { UpsetIntersection, UpsetModel } from '../../../../../shared/dataset-overlap.ts';

/** A dataset or a source; its place in the list gives its row and its letter. */
export interface UpsetDataset {
  batchId: string;
  fileName: string;
}

const SIZES_END = 120;
const LONGEST_SIZE = 64;
const MATRIX_LEFT = 138;
const COLUMN_WIDTH = 28;
const BASELINE = 192;
const TALLEST_BAR = 158;
const MATRIX_TOP = 208;
const ROW_HEIGHT = 30;
const NAMES_GAP = 12;
const NAMES_WIDTH = 220;
const BELOW_MATRIX = 26;

export interface UpsetColumn {
  intersection: UpsetIntersection;
  left: number;
  x: number;
  barHeight: number;
  /** Of the rows whose datasets the intersection holds, from the top. */
  dots: number[];
}

export interface UpsetRow {
  dataset: UpsetDataset;
  letter: string;
  size: number;
  sizeLength: number;
  y: number;
}

export interface UpsetPlot {
  width: number;
  height: number;
  matrix: { left: number; right: number; bottom: number };
  columns: UpsetColumn[];
  rows: UpsetRow[];
}

export const UPSET = { SIZES_END, COLUMN_WIDTH, BASELINE, MATRIX_TOP, ROW_HEIGHT } as const;

/** The letter of the dataset at a place, counted from 0. Behind "Z" the next characters follow. */
export const datasetLetter = (at: number) => String.fromCharCode(65 + at);

/** Where everything stands that the plot shows, in pixels. */
export function upsetPlot(
  datasets: readonly UpsetDataset[],
  intersections: readonly UpsetIntersection[],
  setSizes: UpsetModel['setSizes'],
): UpsetPlot {
  const sizeOf = ({ batchId }: UpsetDataset) => setSizes.get(batchId) ?? 0;
  const most = Math.max(1, ...intersections.map(({ count }) => count));
  const largest = Math.max(1, ...datasets.map(sizeOf));
  const rows = datasets.map((dataset, at) => ({
    dataset,
    letter: datasetLetter(at),
    size: sizeOf(dataset),
    sizeLength: (sizeOf(dataset) / largest) * LONGEST_SIZE,
    y: MATRIX_TOP + ROW_HEIGHT * at + ROW_HEIGHT / 2,
  }));
  const right = MATRIX_LEFT + COLUMN_WIDTH * intersections.length;
  const bottom = MATRIX_TOP + ROW_HEIGHT * datasets.length;
  return {
    width: right + NAMES_GAP + NAMES_WIDTH,
    height: bottom + BELOW_MATRIX,
    matrix: { left: MATRIX_LEFT, right, bottom },
    rows,
    columns: intersections.map((intersection, at) => ({
      intersection,
      left: MATRIX_LEFT + COLUMN_WIDTH * at,
      x: MATRIX_LEFT + COLUMN_WIDTH * at + COLUMN_WIDTH / 2,
      barHeight: (intersection.count / most) * TALLEST_BAR,
      dots: rows.filter(({ dataset }) => intersection.batchIds.includes(dataset.batchId)).map(({ y }) => y),
    })),
  };
}
