/*
 * Turns records into what the drawing of an overlap needs: they are counted into a model, the
 * model is placed as geometry, and its ribbons are written as SVG path data. A ribbon becomes a
 * line with a stroke width or, where that would fold, a closed outline to fill. Nothing is kept
 * between calls.
 */
import type { Record } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { buildOverlapGeometry, curveTo, type OverlapGeometry, type Ribbon } from './overlap-geometry.ts';
import { buildOverlapModel, type Side } from './overlap-model.ts';

export interface OverlapInput {
  recordsA: readonly Record[];
  /** Null where there is one entity only. */
  recordsB: readonly Record[] | null;
  axisIds: readonly string[];
  config: SchemaConfig;
}

export interface RibbonPath {
  side: Side;
  /** Of a line; none where the path is an area. */
  width: number | null;
  d: string;
}

export interface OverlapLayout extends Omit<OverlapGeometry, 'ribbons'> {
  ribbons: RibbonPath[];
  sharedCount: number;
}

export function layOutOverlap({ recordsA, recordsB, axisIds, config }: OverlapInput): OverlapLayout {
  const model = buildOverlapModel(recordsA, recordsB ?? [], axisIds, config);
  // Null and an empty `recordsB` give the same model, but only null leaves the badges out of the
  // drawing's height.
  const geometry = buildOverlapGeometry(model, { badges: recordsB !== null });
  return { ...geometry, ribbons: ribbonPaths(geometry.ribbons), sharedCount: model.sharedCount };
}

/** With more of them, those of one width between two axes share a path. */
const MOST_PATHS = 400;

function ribbonPaths(ribbons: readonly Ribbon[]): RibbonPath[] {
  const paths = new Map<string, RibbonPath>();
  for (const ribbon of ribbons) {
    const { side, records, from } = ribbon;
    const isArea = wouldFold(ribbon);
    // A path has one stroke width, so ribbons that share it must agree in `records`, which sets
    // their height. Up to the limit, `from.top` keeps them apart.
    const key = [side, from.x, isArea, ribbons.length > MOST_PATHS ? records : from.top].join(' ');
    const path = paths.get(key) ?? { side, width: isArea ? null : from.bottom - from.top, d: '' };
    path.d += isArea ? areaOf(ribbon) : lineOf(ribbon);
    paths.set(key, path);
  }
  return [...paths.values()];
}

/** A line that is wide for its bends folds over at them. */
function wouldFold({ from, to }: Ribbon): boolean {
  const width = from.bottom - from.top;
  // A level ribbon gives 0 and stays a line at any width. One 30 high that shifts by 16 over 205
  // gives 480 against 10506.25: a line too.
  return width * Math.abs(to.top - from.top) > (to.x - from.x) ** 2 / 4;
}

function lineOf({ from, to }: Ribbon): string {
  const start = { x: from.x, y: (from.top + from.bottom) / 2 };
  return `M${start.x} ${start.y}${curveTo(start, { x: to.x, y: (to.top + to.bottom) / 2 })}`;
}

/**
 * Follows the upper edge, drops down the right end and returns along the lower edge; Z closes the
 * left end.
 */
function areaOf({ from, to }: Ribbon): string {
  const start = { x: from.x, y: from.top };
  const end = { x: to.x, y: to.bottom };
  const there = curveTo(start, { x: to.x, y: to.top });
  return `M${start.x} ${start.y}${there}V${end.y}${curveTo(end, { x: from.x, y: from.bottom })}Z`;
}
