import { useEffect, useLayoutEffect, useRef, useState } from 'react';

const LOWEST = 0.2;
const STEP = 1.25;

const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

/** Scales a wide canvas within a frame that scrolls sideways, down to where it fits. The point zoomed at stays in its place. */
export function useCanvasZoom(canvasWidth: number) {
  const [frame, setFrame] = useState<HTMLElement | null>(null);
  const [frameWidth, setFrameWidth] = useState(0); // while the frame is hidden
  const [wanted, setWanted] = useState(1);
  const zoom = clamp(wanted, clamp(frameWidth / canvasWidth, LOWEST, 1), 1);

  /** What to scroll to when the canvas has its new width. */
  const scrollTo = useRef<{ left: number; top: number } | null>(null);
  useLayoutEffect(() => {
    if (!scrollTo.current || !frame) return;
    frame.scrollTo(scrollTo.current);
    scrollTo.current = null;
  });

  const zoomAt = (next: number, point: number) => {
    const clamped = clamp(next, clamp(frameWidth / canvasWidth, LOWEST, 1), 1);
    if (clamped === zoom) return;
    const { scrollLeft = 0, scrollTop = 0, clientHeight = 0 } = frame ?? {};
    const growth = clamped / zoom;
    const half = clientHeight / 2;
    scrollTo.current = { left: (scrollLeft + point) * growth - point, top: (scrollTop + half) * growth - half };
    setWanted(clamped);
  };

  const latest = useRef({ zoom, zoomAt });
  useLayoutEffect(() => {
    latest.current = { zoom, zoomAt };
  });
  useEffect(() => {
    if (!frame) return;
    const sizes = new ResizeObserver(() => setFrameWidth(frame.clientWidth));
    sizes.observe(frame);
    const onWheel = (event: WheelEvent) => {
      if (!event.ctrlKey) return;
      event.preventDefault(); // the page would grow instead
      const { zoom, zoomAt } = latest.current;
      zoomAt(zoom * Math.exp(-0.0015 * event.deltaY), event.clientX - frame.getBoundingClientRect().left);
    };
    frame.addEventListener('wheel', onWheel, { passive: false });
    return () => {
      sizes.disconnect();
      frame.removeEventListener('wheel', onWheel);
    };
  }, [frame]);

  const middle = frameWidth / 2;
  return {
    frameRef: setFrame,
    zoom,
    isIdentityView: zoom === 1,
    zoomIn: () => zoomAt(zoom * STEP, middle),
    zoomOut: () => zoomAt(zoom / STEP, middle),
    resetView: () => zoomAt(1, middle),
  };
}
