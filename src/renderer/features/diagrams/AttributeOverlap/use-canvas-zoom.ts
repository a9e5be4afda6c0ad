import { useLayoutEffect, useRef, useState } from 'react';
import { clamp } from '../../../../shared/clamp.ts';
import type { OverlapLayout } from './lay-out-overlap.ts';

const LOWEST = 0.2;
const STEP = 1.25;

/** In px: over the canvas, the frame shows the names of the attributes. */
const HEAD = 22;

/**
 * Scales a canvas within a frame that scrolls, down to where it fits sideways. The point zoomed at stays in its place. It
 * opens at the canvas's middle line. When the canvas grows or shrinks, what was in view stays there.
 */
export function useCanvasZoom(layout: OverlapLayout | undefined) {
  const [frame, setFrame] = useState<HTMLElement | null>(null);
  const [frameWidth, setFrameWidth] = useState(0); // while the frame is hidden
  const [wanted, setWanted] = useState(1);
  const lowest = clamp(frameWidth / (layout?.width ?? 1), LOWEST, 1);
  const zoom = clamp(wanted, lowest, 1);

  /** A height on the canvas, and the part of the frame's height at which it stands: the lower end stays at the lower edge. */
  const level = useRef({ y: 0, part: 0.5 });
  /** The first attribute in view, and how far it stands from the frame's edge. */
  const first = useRef<{ id: string; offset: number } | null>(null);
  /** What to scroll to when the canvas has its new width. */
  const nextLeft = useRef<number | null>(null);
  useLayoutEffect(() => {
    if (!frame || !layout || frameWidth === 0) return;
    const firstAxis = layout.axes.find(({ id }) => id === first.current?.id);
    if (nextLeft.current !== null) frame.scrollLeft = nextLeft.current;
    else if (firstAxis) frame.scrollLeft = firstAxis.x * zoom - first.current!.offset;
    nextLeft.current = null;
    const { y, part } = level.current;
    frame.scrollTop = HEAD + (y - layout.viewTop) * zoom - part * frame.clientHeight;
  }, [frame, frameWidth, layout, zoom]);

  /** The point is one of the frame. */
  const zoomAt = (next: number, x: number, y: number) => {
    const clamped = clamp(next, lowest, 1);
    if (clamped === zoom || !frame || !layout) return;
    nextLeft.current = ((frame.scrollLeft + x) * clamped) / zoom - x;
    level.current = { y: layout.viewTop + (frame.scrollTop + y - HEAD) / zoom, part: y / frame.clientHeight };
    setWanted(clamped);
  };

  const latest = useRef({ zoom, zoomAt, layout });
  useLayoutEffect(() => {
    latest.current = { zoom, zoomAt, layout };
  });
  useLayoutEffect(() => {
    if (!frame) return;
    const measure = () => setFrameWidth(frame.clientWidth);
    measure(); // before anybody sees it at another place
    const sizes = new ResizeObserver(measure);
    sizes.observe(frame);
    const onScroll = () => {
      const { zoom, layout } = latest.current;
      if (!layout || frame.clientHeight === 0) return;
      const firstAxis = layout.axes.find(({ x }) => x * zoom >= frame.scrollLeft);
      if (firstAxis) first.current = { id: firstAxis.id, offset: firstAxis.x * zoom - frame.scrollLeft };
      // A canvas that fits whole says nothing about the height to return to when it has grown again.
      const { scrollTop, scrollHeight, clientHeight } = frame;
      if (scrollHeight <= clientHeight) return;
      const part = scrollTop / (scrollHeight - clientHeight);
      level.current = { y: layout.viewTop + (scrollTop + part * clientHeight - HEAD) / zoom, part };
    };
    const onWheel = (event: WheelEvent) => {
      if (!event.ctrlKey) return;
      event.preventDefault(); // the page would grow instead
      const { zoom, zoomAt } = latest.current;
      const { left, top } = frame.getBoundingClientRect();
      zoomAt(zoom * Math.exp(-0.0015 * event.deltaY), event.clientX - left, event.clientY - top);
    };
    frame.addEventListener('scroll', onScroll, { passive: true });
    frame.addEventListener('wheel', onWheel, { passive: false });
    return () => {
      sizes.disconnect();
      frame.removeEventListener('scroll', onScroll);
      frame.removeEventListener('wheel', onWheel);
    };
  }, [frame]);

  const zoomAtMiddle = (next: number) => zoomAt(next, frameWidth / 2, (frame?.clientHeight ?? 0) / 2);
  return {
    frameRef: setFrame,
    zoom,
    isIdentityView: zoom === 1,
    zoomIn: () => zoomAtMiddle(zoom * STEP),
    zoomOut: () => zoomAtMiddle(zoom / STEP),
    resetView: () => zoomAtMiddle(1),
  };
}
