/**
 * Computes fixed coordinates for the three panels from the number of rules alone. Up to five rules
 * keep a constant height and share it among their rows; beyond that the rows keep their height and
 * the drawing grows downwards. The panels draw at these places without measuring anything, so
 * whatever they add must fit the room reserved here.
 */
interface Place {
  x: number;
  y: number;
}

/** Where the three panels stand, in units of the drawing. */
export interface PanelPlaces {
  height: number;
  /** Lines between the panels, as a path. */
  dividers: string;
  frequency: {
    title: Place;
    labelX: number;
    /** The upper edge of the first row. */
    top: number;
    rowHeight: number;
    barX: number;
    barWidth: number;
    numberX: number;
  };
  matrix: { title: Place; grid: Place };
  corroboration: { title: Place; baseline: number; from: number; to: number; barHeight: number };
}

export const WIDTH = 1100;
export const COMPACT_HEIGHT = 520;
/**
 * The side of a matrix cell. The stacked layout reserves room with it and the matrix draws with
 * it, so both must use this constant.
 */
export const CELL = 26;
/** Up to so many rules fit beside the other two panels. */
const COMPACT_RULES = 5;

export function placePanels(ruleCount: number): PanelPlaces {
  return ruleCount <= COMPACT_RULES ? compactPlaces(ruleCount) : stackedPlaces(ruleCount);
}

/**
 * Rows fill the 370 units from 100 down to 470, where the vertical divider ends too: one rule gets
 * all of them, five get 74 each.
 */
function compactPlaces(ruleCount: number): PanelPlaces {
  return {
    height: COMPACT_HEIGHT,
    dividers: 'M636 56V470M664 284H1056',
    frequency: {
      title: { x: 62, y: 66 },
      labelX: 106,
      top: 100,
      rowHeight: 370 / ruleCount,
      barX: 314,
      barWidth: 180,
      numberX: 506,
    },
    matrix: { title: { x: 664, y: 66 }, grid: { x: 742, y: 112 } },
    corroboration: { title: { x: 664, y: 312 }, baseline: 452, from: 700, to: 1044, barHeight: 80 },
  };
}

const MARGIN = 20;
const GAP = 24;

/**
 * Stacks from top to bottom, each panel starting GAP below the end of the one before. Six rules
 * end the bars at 20 + 60 + 264 + 8 = 352, the matrix runs from 376 to 618, and the last panel
 * starts at 642, for a height of 842. The dividers lie in the middle of the gaps, at 364 and 630.
 */
function stackedPlaces(ruleCount: number): PanelPlaces {
  const rowHeight = 44;
  const frequencyEnd = MARGIN + 60 + rowHeight * ruleCount + 8;
  const matrix = frequencyEnd + GAP;
  const matrixEnd = matrix + 70 + CELL * ruleCount + 16;
  const corroboration = matrixEnd + GAP;
  return {
    height: corroboration + 180 + MARGIN,
    dividers: [frequencyEnd, matrixEnd].map((end) => `M40 ${end + GAP / 2}H1060`).join(''),
    frequency: { title: { x: 40, y: 42 }, labelX: 86, top: 80, rowHeight, barX: 488, barWidth: 432, numberX: 940 },
    matrix: {
      title: { x: 40, y: matrix + 22 },
      grid: { x: Math.round((WIDTH - CELL * ruleCount) / 2), y: matrix + 70 },
    },
    corroboration: {
      title: { x: 40, y: corroboration + 22 },
      baseline: corroboration + 160,
      from: 370,
      to: 730,
      barHeight: 110,
    },
  };
}
