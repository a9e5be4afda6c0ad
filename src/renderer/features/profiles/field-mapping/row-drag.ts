import { landingPlace } from '../../../lib/landing-place.ts';
import type { VerticalDrag } from '../../../lib/use-vertical-drag.ts';

/** Between two rows, in px. */
const ROW_GAP = 2;

/**
 * Lifts a row out of a list, and has the others make room for it. The page's components stay as they are meanwhile:
 * rows are only shifted, once a frame. `onDrop` is told where the row was let go.
 */
export function dragRow(list: HTMLElement, from: number, onDrop: (to: number) => void): VerticalDrag {
  const rows = [...list.children] as HTMLElement[];
  const row = rows[from]!;
  const centres = rows.map(({ offsetTop, offsetHeight }) => offsetTop + offsetHeight / 2);
  const room = row.offsetHeight + ROW_GAP;
  const shifts = rows.map(() => 0);
  const listTop = list.getBoundingClientRect().top;
  let distance = 0;
  let to = from;
  let frame = 0;

  const shiftOf = (index: number, ownShift: number) => {
    if (index === from) return ownShift;
    if (index > from && index <= to) return -room;
    return index < from && index >= to ? room : 0;
  };
  const paint = () => {
    frame = 0;
    // Less what the page was scrolled under the pointer.
    const ownShift = distance + listTop - list.getBoundingClientRect().top;
    to = landingPlace(centres, from, centres[from]! + ownShift);
    rows.forEach((each, index) => {
      const shift = shiftOf(index, ownShift);
      if (shift === shifts[index]) return;
      shifts[index] = shift;
      each.style.transform = `translateY(${shift}px)`;
    });
  };

  const paintSoon = () => {
    frame ||= requestAnimationFrame(paint);
  };
  window.addEventListener('scroll', paintSoon, { capture: true });

  list.setAttribute('data-dragging', '');
  row.setAttribute('data-dragged', '');
  return {
    move(next) {
      distance = next;
      paintSoon();
    },
    end() {
      window.removeEventListener('scroll', paintSoon, { capture: true });
      cancelAnimationFrame(frame);
      if (frame) paint(); // up to where the pointer was let go
      for (const each of rows) each.style.transform = '';
      list.removeAttribute('data-dragging');
      row.removeAttribute('data-dragged');
      onDrop(to);
    },
  };
}
