import { type PointerEvent, useRef } from 'react';
import { clamp } from '../../../shared/clamp.ts';
import './ColumnResizeHandle.css';

const MIN_WIDTH = 72;
const MAX_WIDTH = 720;

export interface ColumnResizeHandleProps {
  /** In px, like all that follow. */
  width: number;
  onCommit: (width: number) => void;
  onReset: () => void;
  /** Told each width on the way. */
  onPreview?: ((width: number) => void) | undefined;
  min?: number;
  max?: number;
}

/** The grip at the right edge of a head cell. The cell itself follows the pointer; its table is told at the end. */
export function ColumnResizeHandle(props: ColumnResizeHandleProps) {
  const { width, onCommit, onReset, onPreview, min = MIN_WIDTH, max = MAX_WIDTH } = props;
  const drag = useRef<{ startX: number; width: number }>(undefined);

  const start = (event: PointerEvent<HTMLElement>) => {
    if (event.button !== 0) return;
    event.preventDefault();
    event.stopPropagation(); // the column itself stays where it is
    const grip = event.currentTarget;
    drag.current = { startX: event.clientX, width };
    showReach(grip);
    grip.toggleAttribute('data-resizing', true);
    grip.setPointerCapture(event.pointerId);
  };
  const move = (event: PointerEvent<HTMLElement>) => {
    if (!drag.current) return;
    const next = clamp(width + event.clientX - drag.current.startX, min, max);
    drag.current.width = next;
    applyWidth(event.currentTarget.closest('th'), next);
    onPreview?.(next);
    showReach(event.currentTarget);
  };
  const end = (event: PointerEvent<HTMLElement>) => {
    if (!drag.current) return;
    const { width: last } = drag.current;
    drag.current = undefined;
    event.currentTarget.releasePointerCapture(event.pointerId);
    onCommit(last);
  };
  /** After the end, or in its place when the browser takes the pointer away. */
  const stop = (event: PointerEvent<HTMLElement>) => {
    event.currentTarget.removeAttribute('data-resizing');
    if (!drag.current) return;
    drag.current = undefined;
    applyWidth(event.currentTarget.closest('th'), width);
    onPreview?.(width);
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: sizes the column for the pointer, which keys don't need
    <span
      className="vr-resize"
      data-nodrag
      onPointerEnter={(event) => showReach(event.currentTarget)}
      onPointerDown={start}
      onPointerMove={move}
      onPointerUp={end}
      onLostPointerCapture={stop}
      onDoubleClick={(event) => {
        event.preventDefault();
        event.stopPropagation();
        onReset();
      }}
    />
  );
}

function applyWidth(cell: HTMLElement | null, px: number): void {
  if (!cell) return;
  cell.style.width = `${px}px`;
  cell.style.minWidth = cell.style.width;
  cell.style.maxWidth = cell.style.width;
}

/** How long the guide line under the grip is. */
function showReach(grip: HTMLElement): void {
  grip.style.setProperty('--col-resize-reach', `${reachBelow(grip)}px`);
}

const CLIPS = ['auto', 'scroll', 'hidden', 'clip'];

/** From the grip down to the end of what the table can be seen in, in px. */
function reachBelow(grip: HTMLElement): number {
  const bottom = grip.getBoundingClientRect().bottom;
  let area = grip.parentElement;
  while (area && area !== document.body) {
    const { overflowX, overflowY } = getComputedStyle(area);
    if (CLIPS.includes(overflowX) || CLIPS.includes(overflowY)) break;
    area = area.parentElement;
  }
  if (!area || area === document.body) area = grip.closest('table');
  if (!area) return 0;
  // Its inner height ends above a scroll bar.
  return Math.max(area.getBoundingClientRect().top + area.clientTop + area.clientHeight - bottom, 0);
}
