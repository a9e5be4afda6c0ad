/*
 * Finds a place for each group's name round the circle and keeps those that have room. Spans are
 * tried in the order given, and a label that meets one already kept is dropped, so whoever comes
 * first in the list wins.
 */
import { fitText, MOST_GROWTH } from '../diagrams/fit-text.ts';
import { CENTER, type GroupSpan, LABEL_RADIUS, pointAt, WIDTH } from './chord-layout.ts';

export const LABEL_SIZE = 11.5;
const CHARACTER_WIDTH = 6.6;
const LABEL_HEIGHT = 26;

export interface SpanLabel {
  text: string;
  x: number;
  y: number;
  anchor: 'start' | 'middle' | 'end';
}

/** Where a group's label stands: outside its band, reaching away from it. */
export function labelPlace({ bucket, start, end }: GroupSpan): SpanLabel {
  const middle = (start + end) / 2;
  const sideways = Math.cos(middle);
  const place = pointAt(middle, LABEL_RADIUS);
  // The distance left between the label's point and the side of the canvas: the nearer the point
  // is to a side, the shorter the text is cut.
  const room = WIDTH / 2 - Math.abs(place.x - CENTER.x);
  return {
    ...place,
    text: fitText(bucket.label, { width: room / MOST_GROWTH, size: LABEL_SIZE }),
    anchor: sideways > 0.25 ? 'start' : sideways < -0.25 ? 'end' : 'middle',
  };
}

/** The groups whose labels don't lie on those of larger ones: hundreds of labels together can't be read. */
export function labelledSpans(spans: readonly GroupSpan[]): { span: GroupSpan; label: SpanLabel }[] {
  const taken: { left: number; right: number; top: number }[] = [];
  return spans.flatMap((span) => {
    const label = labelPlace(span);
    const width = label.text.length * CHARACTER_WIDTH;
    const left = label.x - { start: 0, middle: width / 2, end: width }[label.anchor];
    // Two labels clash when they overlap sideways and their tops are less than 26 apart. A centred
    // one above the middle counts from 13 higher.
    const top = label.anchor === 'middle' && label.y < CENTER.y ? label.y - LABEL_HEIGHT / 2 : label.y;
    const box = { left, right: left + width, top };
    const overlaps = taken.some(
      (other) => box.left < other.right && other.left < box.right && Math.abs(box.top - other.top) < LABEL_HEIGHT,
    );
    if (overlaps) return [];
    taken.push(box);
    return { span, label };
  });
}
