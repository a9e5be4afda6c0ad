/*
 * Keeps the view of one drawing and changes it from three sides: wheel, drag and the returned
 * button functions. Each change is a function of the view before it, so several events between two
 * renders add up. The listeners are attached once the SVG is mounted, and are removed together
 * with a drag still under way.
 */
import { type RefObject, useEffect, useState } from 'react';
import { swallowClick } from '../../../lib/swallow-click.ts';
import { pointerPlace } from '../drawing/pointer-place.ts';
import { IDENTITY_VIEW, type View, zoomTowardPoint } from './view.ts';

const ZOOM_STEP = 1.2;
/** A press that moves less is a click. */
const PAN_THRESHOLD_PX = 4;

export interface PanZoom {
  view: View;
  isPanning: boolean;
  isIdentityView: boolean;
  zoomIn: () => void;
  zoomOut: () => void;
  resetView: () => void;
}

/** Moves a drawing by dragging and scales it by the wheel. Another `resetKey` brings it back to rest. */
export function usePanZoom(
  svgRef: RefObject<SVGSVGElement | null>,
  /** The view box. */
  { width, height, resetKey }: { width: number; height: number; resetKey: string },
): PanZoom {
  // The view is kept with the key it belongs to, so that a new key is noticed in the very render
  // that brings it.
  const [{ view, shownFor }, setState] = useState({ view: IDENTITY_VIEW, shownFor: resetKey });
  const [isPanning, setIsPanning] = useState(false);
  // Setting state while rendering makes React render again at once, before a new drawing is
  // painted with the old view.
  if (shownFor !== resetKey) setState({ view: IDENTITY_VIEW, shownFor: resetKey });
  const change = (next: (view: View) => View) => setState((state) => ({ ...state, view: next(state.view) }));

  useEffect(() => {
    const svg = svgRef.current;
    if (!svg) return;
    const setView = (next: (view: View) => View) => setState((state) => ({ ...state, view: next(state.view) }));

    const onWheel = (event: WheelEvent) => {
      event.preventDefault();
      const { x, y } = pointerPlace(event, svg);
      // The exponential makes opposite turns cancel out: a deltaY of 100 scales by about 0.86, one
      // of -100 by about 1.16, and their product is 1.
      setView((before) => zoomTowardPoint(before, x, y, Math.exp(-0.0015 * event.deltaY)));
    };

    let stopDrag = () => {};
    const onPress = (press: PointerEvent) => {
      if (press.button !== 0) return;
      // A second press ends the drag before it, whose listeners would otherwise stay on the
      // document.
      stopDrag();
      let at = pointerPlace(press, svg);
      let hasPanned = false;
      const onMove = (event: PointerEvent) => {
        // The button was released outside the window.
        if (event.buttons === 0) return stopDrag();
        // Once reached, the threshold stays passed, even when the pointer comes back. A move by 3
        // and 3 pixels counts, being 4.24 long. `at` still holds the press until then, so the
        // first step catches up on the whole way.
        hasPanned ||= Math.hypot(event.clientX - press.clientX, event.clientY - press.clientY) >= PAN_THRESHOLD_PX;
        if (!hasPanned) return;
        const to = pointerPlace(event, svg);
        const [dx, dy] = [to.x - at.x, to.y - at.y];
        at = to;
        setIsPanning(true);
        setView((before) => ({ ...before, tx: before.tx + dx, ty: before.ty + dy }));
      };
      const onRelease = () => {
        if (hasPanned) swallowClick({ isReleased: true });
        stopDrag();
      };
      stopDrag = () => {
        document.removeEventListener('pointermove', onMove);
        document.removeEventListener('pointerup', onRelease);
        document.removeEventListener('pointercancel', onRelease);
        setIsPanning(false);
      };
      // On the document, so that the drag goes on when the pointer leaves the drawing.
      document.addEventListener('pointermove', onMove);
      document.addEventListener('pointerup', onRelease);
      document.addEventListener('pointercancel', onRelease);
    };

    // Not passive, or preventDefault could not keep the page from scrolling.
    svg.addEventListener('wheel', onWheel, { passive: false });
    svg.addEventListener('pointerdown', onPress);
    return () => {
      svg.removeEventListener('wheel', onWheel);
      svg.removeEventListener('pointerdown', onPress);
      stopDrag();
    };
  }, [svgRef]);

  return {
    view,
    isPanning,
    isIdentityView: view.tx === 0 && view.ty === 0 && view.scale === 1,
    zoomIn: () => change((before) => zoomTowardPoint(before, width / 2, height / 2, ZOOM_STEP)),
    zoomOut: () => change((before) => zoomTowardPoint(before, width / 2, height / 2, 1 / ZOOM_STEP)),
    resetView: () => change(() => IDENTITY_VIEW),
  };
}
