import { type MouseEvent, type PointerEvent, useCallback, useEffect, useRef } from 'react';
import { useLatestCallback } from '../../../lib/use-latest-callback.ts';
import { sendRecordHover } from './record-events.ts';
import { usePointed } from './use-pointed.ts';

/** What a mark of a diagram answers with. */
export interface MarkAnswer {
  /** What it is and, after " · ", what a click on it does. */
  tip: string;
  click?: () => void;
}

export interface PointerOptions<Mark> {
  entityId: string;
  /** What the marks lie in. */
  layout: object;
  find: (at: MouseEvent<SVGGraphicsElement>) => Mark | null;
  answer: (mark: Mark) => MarkAnswer;
}

/**
 * Follows the pointer over a diagram. Marks are plain objects, told apart by their members; where one has a `recordId`, the
 * other views of the entity light that record up.
 */
export function usePointer<Mark extends object>({ entityId, layout, find, answer }: PointerOptions<Mark>) {
  const [mark, setMark] = usePointed<Mark>(layout);
  const told = useRef<string | null>(null);
  const point = useLatestCallback((next: Mark | null) => {
    if (!isSameMark(mark, next)) setMark(next);
    const recordId = recordOf(next);
    if (recordId === told.current) return;
    told.current = recordId;
    sendRecordHover(entityId, recordId);
  });
  // A diagram that is taken away under the pointer isn't told that it left.
  useEffect(() => () => point(null), [point]);

  const click = useLatestCallback((mark: Mark | null) => mark && answer(mark).click?.());
  const on = useCallback(
    (mark: Mark) => ({
      className: 'vr-diagram-pick',
      onPointerMove: () => point(mark),
      onPointerLeave: () => point(null),
      onClick: () => click(mark),
    }),
    [point, click],
  );
  return {
    /** What lies under the pointer. */
    mark,
    tip: mark && answer(mark).tip,
    /**
     * For the area in which marks are found by their place: thousands of elements that each listen would make the page
     * slow. To the keyboard, the records table offers the same.
     */
    area: {
      onPointerMove: (event: PointerEvent<SVGGraphicsElement>) => event.buttons === 0 && point(find(event)),
      onPointerLeave: () => point(null),
      onClick: (event: MouseEvent<SVGGraphicsElement>) => click(find(event)),
    },
    /** For an element that is a mark by itself. The function is always the same one. */
    on,
  };
}

export type OnMark<Mark extends object> = ReturnType<typeof usePointer<Mark>>['on'];

const recordOf = (mark: { recordId?: string } | null) => mark?.recordId ?? null;

function isSameMark(x: object | null, y: object | null): boolean {
  if (!x || !y) return x === y;
  const members = new Map<string, unknown>(Object.entries(x));
  const others = Object.entries(y);
  return members.size === others.length && others.every(([name, value]) => members.get(name) === value);
}
