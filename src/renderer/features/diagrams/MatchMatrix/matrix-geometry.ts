/** Of the drawing, until its grid needs more. */
export const WIDTH = 1100;
/** The side of a cell. */
export const CELL = 13;
export const TOP = 100;
const PAD_LEFT = 120;
const PAD_RIGHT = 124;
const PAD_BOTTOM = 32;
export const LEGEND_STEPS = 8;
export const LEGEND_STEP_HEIGHT = 22;

/** Where the grid and the legend of so many records lie. */
export function matrixGeometry(count: number) {
  const side = CELL * count;
  const width = Math.max(WIDTH, PAD_LEFT + side + PAD_RIGHT);
  const axisWidth = width - PAD_LEFT - PAD_RIGHT;
  return {
    side,
    width,
    height: TOP + Math.max(side, LEGEND_STEPS * LEGEND_STEP_HEIGHT) + PAD_BOTTOM,
    left: PAD_LEFT + (axisWidth - side) / 2,
    legendX: PAD_LEFT + axisWidth + 26,
  };
}

/** From more records on, the gaps between cells would be finer than a pixel: cells side by side become one mark. */
const MOST_WITH_GAPS = 150;
const GAP = 0.4;
/** No mark is smaller on screen, in px; else the links of thousands of records could not be seen. */
const LEAST_MARK = 0.7;
const USUAL_WIDTH = 920;

interface Cells {
  row: number;
  /** From left to right. */
  columns: readonly number[];
}

/** The squares of some cells as one path. */
export function cellsPath(rows: Iterable<Cells>, count: number): string {
  const { left, width } = matrixGeometry(count);
  const hasGaps = count <= MOST_WITH_GAPS;
  const grown = Math.max(0, (LEAST_MARK * width) / USUAL_WIDTH - CELL) / 2 - (hasGaps ? GAP / 2 : 0);
  const height = CELL + 2 * grown;
  let path = '';
  for (const { row, columns } of rows) {
    for (let at = 0; at < columns.length; at++) {
      const first = columns[at]!;
      while (!hasGaps && columns[at + 1] === columns[at]! + 1) at++;
      const length = (columns[at]! - first + 1) * CELL + 2 * grown;
      const [x, y] = [left + CELL * first - grown, TOP + CELL * row - grown];
      path += `M${x.toFixed(1)} ${y.toFixed(1)}h${length.toFixed(1)}v${height.toFixed(1)}h${(-length).toFixed(1)}z`;
    }
  }
  return path;
}
