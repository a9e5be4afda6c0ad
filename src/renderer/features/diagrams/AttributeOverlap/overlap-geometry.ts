import { clamp } from '../../../../shared/clamp.ts';
import { textWidth } from '../../../lib/text-width.ts';
import type { OverlapAxis, OverlapModel, OverlapValue, Side } from './overlap-model.ts';

const NARROWEST = 1100;
/** What the highest axis aims for. */
const HEIGHT = 380;
/** For a record, in units of the drawing. One unit serves all axes, so that ribbons compare. */
const UNIT = { least: 1.5, leastOfMany: 1, most: 3 };
const MANY_RECORDS = 100;

export const NODE_GAP = 16;
/** Between the shared values and those of one side. */
const GROUP_GAP = 28;
export const NODE_WIDTH = 5;

const MARGIN = 104;
const STEP = { least: 210, most: 630 };
/** From so many values on, an axis asks for more room beside it; from so many records, all do. */
const CROWD_FROM = 4;
const CROWD_FULL = 40;
const RECORDS_FROM = 60;
const RECORDS_FULL = 500;
const STEP_FOR_RECORDS = 190;

export const LABEL_SIZE = 11.5;
/** Steps count characters only; the room of a label takes their real widths. */
const CHARACTER_WIDTH = 6.6;
const LABEL_CLEARANCE = 40;
/** Between labels that were cut. */
const LABEL_GAP = 12;
const BLANK_LABEL_LENGTH = 10;

const BAND_PADDING = 14;
const WAIST = 3;
const LONE_BAND_WIDTH = 24;

const BADGE_RADIUS = 11;
const ABOVE_NODES = 34;
const BELOW_NODES = 22;
const LEAST_DRAWN = 180;
const BELOW_DRAWING = 28;

export interface OverlapNode extends OverlapValue {
  x: number;
  top: number;
  bottom: number;
  center: number;
  height: number;
}

export interface PlacedAxis {
  id: string;
  x: number;
  /** Of its widest label. */
  labelWidth: number;
  /** From top to bottom. */
  nodes: OverlapNode[];
  /** From the first shared value to the last; zeros without any. */
  hasShared: boolean;
  sharedTop: number;
  sharedBottom: number;
}

/** The records of one side that go from one value to another. */
export interface Ribbon {
  side: Side;
  records: number;
  from: { x: number; top: number; bottom: number };
  to: { x: number; top: number; bottom: number };
}

export interface OverlapGeometry {
  axes: PlacedAxis[];
  ribbons: Ribbon[];
  width: number;
  viewTop: number;
  viewHeight: number;
  axisTop: number;
  axisBottom: number;
  /** Behind the shared values. */
  bandPath: string | null;
  /** The heights at which the two sides' letters stand. */
  badgeY: { A: number; B: number };
}

export function buildOverlapGeometry(model: OverlapModel, { badges = true } = {}): OverlapGeometry {
  const unit = pickUnit(model.axes);
  const steps = axisSteps(model);
  const width = Math.max(NARROWEST, MARGIN + steps.reduce((sum, step) => sum + step, 0) + MARGIN);
  let x = model.axes.length === 1 ? width / 2 : MARGIN;
  const labelWidths = labelReach(model.axes);
  const axes = model.axes.map((axis, at) => {
    const placed = { ...placeAxis(axis, x, unit), labelWidth: labelWidths[at]! };
    x += steps[at] ?? 0;
    return placed;
  });

  const nodes = axes.flatMap((axis) => axis.nodes);
  const nodeTop = nodes.reduce((least, { top }) => Math.min(least, top), nodes[0]?.top ?? 0);
  const nodeBottom = nodes.reduce((most, { bottom }) => Math.max(most, bottom), nodes[0]?.bottom ?? 0);
  const axisTop = nodeTop - ABOVE_NODES;
  const axisBottom = nodeBottom + BELOW_NODES;
  const badgeY = { A: meanCenter(nodes, 'aOnly'), B: meanCenter(nodes, 'bOnly') };
  const badgeEdges = badges ? Object.values(badgeY).flatMap((y) => [y - BADGE_RADIUS, y + BADGE_RADIUS]) : [];
  const drawnTop = Math.min(axisTop, ...badgeEdges);
  const drawnBottom = Math.max(axisBottom, ...badgeEdges);
  const spare = Math.max(0, LEAST_DRAWN - (drawnBottom - drawnTop)) / 2;
  const viewTop = drawnTop - spare;
  return {
    axes,
    ribbons: buildRibbons(model, axes, unit),
    width,
    viewTop,
    viewHeight: drawnBottom + spare + BELOW_DRAWING - viewTop,
    axisTop,
    axisBottom,
    bandPath: buildBandPath(axes),
    badgeY,
  };
}

const valuesOf = ({ aOnly, shared, bOnly }: OverlapAxis) => [...aOnly, ...shared, ...bOnly];
const totalOf = ({ a, b }: OverlapValue) => a + b;

/** The height of one record. */
export function pickUnit(axes: readonly OverlapAxis[]): number {
  const records = Math.max(0, ...axes.map((axis) => valuesOf(axis).reduce((sum, value) => sum + totalOf(value), 0)));
  if (records === 0) return UNIT.most;
  const mostNodes = Math.max(...axes.map((axis) => valuesOf(axis).length));
  const room = HEIGHT - (Math.max(0, mostNodes - 1) * NODE_GAP + 2 * GROUP_GAP);
  return clamp(room / records, records > MANY_RECORDS ? UNIT.leastOfMany : UNIT.least, UNIT.most);
}

/** The widest label of each axis. */
function labelReach(axes: readonly OverlapAxis[]): number[] {
  const blank = BLANK_LABEL_LENGTH * CHARACTER_WIDTH;
  return axes.map((axis) =>
    valuesOf(axis).reduce((widest, { key, value }) => {
      if (key === '') return Math.max(widest, blank);
      // No character is wider than it is high: most labels need no measuring.
      return value.length * LABEL_SIZE <= widest ? widest : Math.max(widest, textWidth(value, { size: LABEL_SIZE }));
    }, 0),
  );
}

const labelWidthsOf = (axes: readonly OverlapAxis[]) =>
  axes.map((axis) =>
    valuesOf(axis).reduce(
      (widest, { key, value }) => Math.max(widest, (key === '' ? BLANK_LABEL_LENGTH : value.length) * CHARACTER_WIDTH),
      0,
    ),
  );

/** How wide the labels of each axis may be, so that they end before those of the next one. They are `scale` times as large as usual. */
export function labelRooms(axes: readonly Pick<PlacedAxis, 'x' | 'labelWidth'>[], scale = 1): number[] {
  // The outermost labels stand beside their axis, the others centred on it.
  const partInGap = (at: number) => (at === 0 || at === axes.length - 1 ? 1 : 0.5);
  const roomBeside = (at: number, other: number) => {
    const neighbour = axes[other];
    if (!neighbour) return Infinity;
    const room = Math.abs(neighbour.x - axes[at]!.x) - LABEL_GAP;
    return Math.max(room / 2, room - neighbour.labelWidth * scale * partInGap(other)) / partInGap(at);
  };
  return axes.map((_, at) => Math.min(roomBeside(at, at - 1), roomBeside(at, at + 1)));
}

/** The distances between neighbouring axes: wider where many values, long labels or many records meet. */
export function axisSteps({ axes, paths }: Pick<OverlapModel, 'axes' | 'paths'>): number[] {
  const counts = axes.map((axis) => valuesOf(axis).length);
  const labelWidths = labelWidthsOf(axes);
  const recordPart = clamp((paths.length - RECORDS_FROM) / (RECORDS_FULL - RECORDS_FROM), 0, 1);
  const byRecords = STEP.least + recordPart * STEP_FOR_RECORDS;
  return axes.slice(1).map((_, at) => {
    const next = at + 1;
    // The outermost labels stand beside their axis, the others centred on it.
    const left = labelWidths[at]! * (at === 0 ? 1 : 0.5);
    const right = labelWidths[next]! * (next === axes.length - 1 ? 1 : 0.5);
    const crowd = clamp((Math.max(counts[at]!, counts[next]!) - CROWD_FROM) / (CROWD_FULL - CROWD_FROM), 0, 1);
    const byCount = STEP.least + crowd * (STEP.most - STEP.least);
    const byLabels = STEP.least + crowd * (left + right + LABEL_CLEARANCE - STEP.least);
    return clamp(Math.max(byRecords, byCount, byLabels), STEP.least, STEP.most);
  });
}

/** The shared values lie round the middle line, those of side A above them and those of side B below. */
function placeAxis({ id, aOnly, shared, bOnly }: OverlapAxis, x: number, unit: number): Omit<PlacedAxis, 'labelWidth'> {
  const heightOf = (value: OverlapValue) => Math.max(1, totalOf(value) * unit);
  const stackHeight = (values: readonly OverlapValue[]) =>
    values.reduce((sum, value) => sum + heightOf(value), 0) + Math.max(0, values.length - 1) * NODE_GAP;
  const stackFrom = (values: readonly OverlapValue[], from: number) => {
    let top = from;
    return values.map((value): OverlapNode => {
      const height = heightOf(value);
      const node = { ...value, x, top, height, bottom: top + height, center: top + height / 2 };
      top = node.bottom + NODE_GAP;
      return node;
    });
  };
  const hasShared = shared.length > 0;
  const sharedBottom = hasShared ? stackHeight(shared) / 2 : 0;
  const sharedTop = hasShared ? -sharedBottom : 0;
  return {
    id,
    x,
    hasShared,
    sharedTop,
    sharedBottom,
    nodes: [
      ...stackFrom(aOnly, sharedTop - GROUP_GAP - stackHeight(aOnly)),
      ...stackFrom(shared, sharedTop),
      ...stackFrom(bOnly, sharedBottom + GROUP_GAP),
    ],
  };
}

function meanCenter(nodes: readonly OverlapNode[], kind: OverlapValue['kind']): number {
  const centers = nodes.filter((node) => node.kind === kind).map(({ center }) => center);
  return centers.length === 0 ? 0 : centers.reduce((sum, center) => sum + center, 0) / centers.length;
}

interface Flow {
  side: Side;
  records: number;
  source: OverlapNode;
  target: OverlapNode;
  /** Its rank among those that leave the axis, and among those that reach the next one. */
  departure: number;
  arrival: number;
}

function buildRibbons({ paths }: Pick<OverlapModel, 'paths'>, axes: readonly PlacedAxis[], unit: number): Ribbon[] {
  return axes.slice(1).flatMap((right, at) => {
    const flows = flowsBetween(paths, axes[at]!, right, at);
    const departures = slots(flows, 'source', 'departure', unit);
    const arrivals = slots(flows, 'target', 'arrival', unit);
    return flows.map((flow) => ({
      side: flow.side,
      records: flow.records,
      from: { x: flow.source.x + NODE_WIDTH / 2, ...departures.get(flow)! },
      to: { x: flow.target.x - NODE_WIDTH / 2, ...arrivals.get(flow)! },
    }));
  });
}

/**
 * At each node, side A lies above side B, so that a shared one splits into two parts, and then ribbons follow the order
 * of their other ends, so that few of them cross. Nodes are numbered from top to bottom, which makes each rank a number:
 * comparing the places themselves takes far longer.
 */
function flowsBetween(paths: OverlapModel['paths'], left: PlacedAxis, right: PlacedAxis, at: number): Flow[] {
  const [sources, targets] = [left, right].map(({ nodes }) => new Map(nodes.map(({ key }, place) => [key, place])));
  const flows = new Map<number, Flow>();
  for (const { side, keys } of paths) {
    const [from, to] = [sources!.get(keys[at]!)!, targets!.get(keys[at + 1]!)!];
    const below = side === 'A' ? 0 : 1;
    const departure = (2 * from + below) * right.nodes.length + to;
    const known = flows.get(departure);
    if (known) known.records++;
    else {
      const arrival = (2 * to + below) * left.nodes.length + from;
      const [source, target] = [left.nodes[from]!, right.nodes[to]!];
      flows.set(departure, { side, records: 1, source, target, departure, arrival });
    }
  }
  return [...flows.values()];
}

/** Each ribbon's part of the node at one of its ends. */
function slots(flows: readonly Flow[], end: 'source' | 'target', rank: 'departure' | 'arrival', unit: number) {
  const used = new Map<OverlapNode, number>();
  const parts = new Map<Flow, { top: number; bottom: number }>();
  for (const flow of flows.toSorted((x, y) => x[rank] - y[rank])) {
    const top = used.get(flow[end]) ?? flow[end].top;
    const bottom = top + flow.records * unit;
    used.set(flow[end], bottom);
    parts.set(flow, { top, bottom });
  }
  return parts;
}

/** Narrows to a waist where an axis shares nothing, but never ends between two that do. */
function buildBandPath(axes: readonly PlacedAxis[]): string | null {
  if (!axes.some(({ hasShared }) => hasShared)) return null;
  const edges = axes.map(({ x, hasShared, sharedTop, sharedBottom }) => {
    const middle = (sharedTop + sharedBottom) / 2;
    return hasShared
      ? { x, top: sharedTop - BAND_PADDING, bottom: sharedBottom + BAND_PADDING }
      : { x, top: middle - WAIST / 2, bottom: middle + WAIST / 2 };
  });
  if (edges.length === 1) {
    const { x, top, bottom } = edges[0]!;
    const half = LONE_BAND_WIDTH / 2;
    return `M${x - half} ${top}H${x + half}V${bottom}H${x - half}Z`;
  }
  const along = (points: readonly { x: number; y: number }[]) =>
    points.slice(1).map((to, at) => curveTo(points[at]!, to));
  const there = edges.map(({ x, top }) => ({ x, y: top }));
  const back = edges.map(({ x, bottom }) => ({ x, y: bottom })).reverse();
  return `M${there[0]!.x} ${there[0]!.y}${along(there).join('')}L${back[0]!.x} ${back[0]!.y}${along(back).join('')}Z`;
}

/** Leaves one point and reaches the other on the level. */
export function curveTo(from: { x: number; y: number }, to: { x: number; y: number }): string {
  const middle = (from.x + to.x) / 2;
  return `C${middle} ${from.y} ${middle} ${to.y} ${to.x} ${to.y}`;
}
