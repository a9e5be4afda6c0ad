import { textWidth } from '../../../lib/text-width.ts';
import { fitText } from '../drawing/fit-text.ts';
import { CENTER, type GroupSpan, LABEL_RADIUS, pointAt, WIDTH } from './chord-layout.ts';

export const LABEL_SIZE = 11.5;
export const COUNT_SIZE = 10;
/** Between a label and the edge of the drawing. */
const MARGIN = 8;
const LINE_HEIGHT = 13;
/** Between labels of two lines, so that each line is seen to belong to its own. */
const GAP = 6;
/** What the buttons take in the upper right corner, in px. */
const TOOLS = { width: 52, height: 116 };
/** The part of the groups that have to be named before their sizes are told too. */
const MOST = 0.75;

export interface SpanLabel {
  span: GroupSpan;
  text: string;
  x: number;
  y: number;
  anchor: 'start' | 'middle' | 'end';
  /** A second line goes up from the place, else down: over the circle it would reach into the band. */
  isAbove: boolean;
}

/** Tells the size of a group, as it stands under its name. */
type CountText = (count: number) => string;

/** Where a group's label stands: outside its band, reaching away from it. `pixel` is one of the screen, in units. */
function labelOf(span: GroupSpan, pixel: number): SpanLabel {
  const middle = (span.start + span.end) / 2;
  const sideways = Math.cos(middle);
  const place = pointAt(middle, LABEL_RADIUS);
  const isBesideTools = sideways > 0 && place.y < TOOLS.height * pixel;
  const room = WIDTH / 2 - MARGIN - Math.abs(place.x - CENTER.x) - (isBesideTools ? TOOLS.width * pixel : 0);
  return {
    ...place,
    span,
    text: fitText(span.bucket.label, { width: room / pixel, size: LABEL_SIZE }),
    anchor: sideways > 0.25 ? 'start' : sideways < -0.25 ? 'end' : 'middle',
    isAbove: Math.sin(middle) < -0.5,
  };
}

/** Leaves out the labels that would lie on those of larger groups. */
function withoutOverlaps(labels: readonly SpanLabel[], pixel: number, countText?: CountText): SpanLabel[] {
  const line = LINE_HEIGHT * pixel;
  const step = countText ? 2 * line + GAP * pixel : line;
  const taken: { left: number; right: number; top: number }[] = [];
  return labels.filter(({ span, text, x, y, anchor, isAbove }) => {
    const countWidth = countText ? textWidth(countText(span.bucket.count), { size: COUNT_SIZE, isMono: true }) : 0;
    const width = Math.max(textWidth(text, { size: LABEL_SIZE }), countWidth) * pixel;
    const left = x - { start: 0, middle: width / 2, end: width }[anchor];
    const box = { left, right: left + width, top: countText && isAbove ? y - line : y };
    const overlaps = taken.some(
      (other) => box.left < other.right && other.left < box.right && Math.abs(box.top - other.top) < step,
    );
    if (!overlaps) taken.push(box);
    return !overlaps;
  });
}

/** The labels that can be read beside each other. Of many groups they give only the names, so that more have one. */
export function labelSpans(
  spans: readonly GroupSpan[],
  countText: CountText,
  pixel = 1,
): { labels: SpanLabel[]; hasCounts: boolean } {
  const all = spans.map((span) => labelOf(span, pixel));
  const counted = withoutOverlaps(all, pixel, countText);
  const hasCounts = counted.length >= all.length * MOST;
  return { labels: hasCounts ? counted : withoutOverlaps(all, pixel), hasCounts };
}
