/*
 * Turns the records of one or two entities into everything the overlap drawing needs. The records
 * become a model, the model becomes geometry, and the ribbons of the geometry become SVG paths,
 * merged where there are very many.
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
  width: number;
  d: string;
}

export interface OverlapLayout extends Omit<OverlapGeometry, 'ribbons'> {
  ribbons: RibbonPath[];
  sharedCount: number;
}

export function layOutOverlap({ recordsA, recordsB, axisIds, config }: OverlapInput): OverlapLayout {
  const model = buildOverlapModel(recordsA, recordsB ?? [], axisIds, config);
  // The model sees no difference between a missing second entity and one without records; the
  // badges do, so this asks for null and not for an empty list.
  const geometry = buildOverlapGeometry(model, { badges: recordsB !== null });
  return { ...geometry, ribbons: ribbonPaths(geometry.ribbons), sharedCount: model.sharedCount };
}

/** With more of them, those of one width between two axes share a path. */
const MOST_PATHS = 400;

function ribbonPaths(ribbons: readonly Ribbon[]): RibbonPath[] {
  const paths = new Map<string, RibbonPath>();
  for (const { side, records, from, to } of ribbons) {
    // The path runs along the middle of the ribbon, and its stroke width makes up the thickness.
    const start = { x: from.x, y: (from.top + from.bottom) / 2 };
    const end = { x: to.x, y: (to.top + to.bottom) / 2 };
    // A path has one stroke width, so only equally thick ribbons may share it. Up to 400 ribbons
    // the key holds the place where each starts; from 401 on it holds the record count, and all of
    // one count between the same axes merge.
    const key = [side, from.x, ribbons.length > MOST_PATHS ? records : from.top].join(' ');
    const path = paths.get(key) ?? { side, width: from.bottom - from.top, d: '' };
    // Each piece begins with its own move, so ribbons in a shared path stay separate curves.
    path.d += `M${start.x} ${start.y}${curveTo(start, end)}`;
    paths.set(key, path);
  }
  return [...paths.values()];
}
