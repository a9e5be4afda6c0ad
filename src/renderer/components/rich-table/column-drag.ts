import { clamp } from '../../../shared/clamp.ts';
import { landingPlace } from '../../lib/landing-place.ts';
import { swallowClick } from '../../lib/swallow-click.ts';
import './column-drag.css';

/** How far a press goes sideways before it is a drag and no click. */
const THRESHOLD = 6;
/** At both sides of the scroller, which scrolls by itself while the pointer is in there. */
const EDGE_ZONE = 48;
const MAX_EDGE_STEP = 18;
const EDGE_TICK_MS = 16;

/** What scrolls a table's head sideways wears this attribute. */
const SCROLLER = '[data-column-scroller]';
const NEVER_DRAGS = '[data-nodrag], select, option, input, textarea, a';

/** Where a head cell lies, in px from any one line. */
export interface CellSpan {
  left: number;
  width: number;
}

/** How far the dragged cell is shifted by `dx`, which ends a pixel behind the outermost places, and where it lands. */
export function dragPlace(cells: readonly CellSpan[], from: number, dx: number): { shift: number; to: number } {
  const [cell, first, last] = [cells[from]!, cells[0]!, cells.at(-1)!];
  const furthestLeft = Math.min(first.left - cell.left, centre(first) - centre(cell)) - 1;
  const furthestRight = Math.max(right(last) - right(cell), centre(last) - centre(cell)) + 1;
  const shift = clamp(dx, furthestLeft, furthestRight);
  return { shift, to: landingPlace(cells.map(centre), from, centre(cell) + shift) };
}

const centre = ({ left, width }: CellSpan) => left + width / 2;
const right = ({ left, width }: CellSpan) => left + width;

/** How far the scroller moves in one tick, for a pointer at `x`. */
export function edgeStep(x: number, scroller: { left: number; right: number }): number {
  const fromLeft = x - scroller.left;
  const fromRight = scroller.right - x;
  if (fromLeft < EDGE_ZONE) return -stepAt(fromLeft);
  return fromRight < EDGE_ZONE ? stepAt(fromRight) : 0;
}

function stepAt(distance: number): number {
  return Math.ceil(((EDGE_ZONE - Math.max(distance, 0)) / EDGE_ZONE) * MAX_EDGE_STEP);
}

export function canStartDrag(press: { button: number; target: EventTarget }): boolean {
  return press.button === 0 && !(press.target as Element).closest(NEVER_DRAGS);
}

/**
 * Follows a press on the head cell at `from` until it ends, and then says at which place the column was dropped, if it
 * was dragged to one. The page's components stay as they are meanwhile: only the cell itself is moved, once a frame.
 * Returns a function that ends it without a drop.
 */
export function followColumnDrag(
  press: { clientX: number; clientY: number },
  cells: readonly (HTMLElement | undefined)[],
  from: number,
  onEnd: (droppedAt: number | undefined) => void,
): () => void {
  const cell = cells[from]!;
  const scroller = cell.closest<HTMLElement>(SCROLLER);
  const scrolledBefore = scroller?.scrollLeft ?? 0;
  const listening = new AbortController();
  let spans: CellSpan[] | undefined; // from when the press is a drag
  let x = press.clientX;
  let to = from;
  let frame = 0;
  let edgeTimer: ReturnType<typeof setInterval> | undefined;

  const paint = () => {
    frame = 0;
    if (!spans || spans[from]!.width === 0) return;
    const place = dragPlace(spans, from, x - press.clientX + (scroller?.scrollLeft ?? 0) - scrolledBefore);
    cell.style.transform = `translateX(${place.shift}px)`;
    if (place.to === to) return;
    cells[to]?.removeAttribute('data-drop-edge');
    to = place.to;
    if (to !== from) cells[to]?.setAttribute('data-drop-edge', to > from ? 'right' : 'left');
  };
  const paintSoon = () => {
    frame ||= requestAnimationFrame(paint);
  };

  const scrollAtEdge = () => {
    if (!scroller) return;
    const step = edgeStep(x, scroller.getBoundingClientRect());
    if (step === 0) {
      clearInterval(edgeTimer);
      edgeTimer = undefined;
    }
    // A timer that runs keeps its pace until the pointer has left the edge.
    else
      edgeTimer ??= setInterval(() => {
        const before = scroller.scrollLeft;
        scroller.scrollLeft += step;
        if (scroller.scrollLeft !== before) paintSoon();
      }, EDGE_TICK_MS);
  };

  const begin = () => {
    spans = cells.map((each) => each?.getBoundingClientRect() ?? { left: 0, width: 0 });
    cell.setAttribute('data-dragged', '');
    document.body.setAttribute('data-column-drag', '');
  };

  const end = (isDropped: boolean, isReleased = true) => {
    listening.abort();
    cancelAnimationFrame(frame);
    if (spans && isDropped) paint(); // up to where the pointer was let go
    clearInterval(edgeTimer);
    cell.style.transform = '';
    cell.removeAttribute('data-dragged');
    cells[to]?.removeAttribute('data-drop-edge');
    document.body.removeAttribute('data-column-drag');
    if (spans) swallowClick({ isReleased }); // or it would sort the column
    onEnd(spans && isDropped ? to : undefined);
  };

  const { signal } = listening;
  window.addEventListener(
    'pointermove',
    (event) => {
      x = event.clientX;
      if (!spans) {
        const dx = Math.abs(x - press.clientX);
        if (dx < THRESHOLD || dx <= Math.abs(event.clientY - press.clientY)) return;
        event.preventDefault();
        begin();
      }
      scrollAtEdge();
      paintSoon();
    },
    { signal },
  );
  window.addEventListener('pointerup', () => end(true), { signal });
  window.addEventListener('pointercancel', () => end(false), { signal });
  window.addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape') return;
      event.preventDefault();
      event.stopPropagation();
      end(false, false);
    },
    { signal, capture: true },
  );
  return () => end(false);
}
