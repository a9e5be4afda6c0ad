import { type RefObject, useEffect } from 'react';
import { buildBackground } from './background.ts';

/** Draws on every frame of the display. Where the browser can't draw, the canvas stays blank. `draw` must be stable. */
export function useFrames(
  canvas: RefObject<HTMLCanvasElement | null>,
  draw: (ctx: CanvasRenderingContext2D, background: CanvasImageSource, nowMs: number) => void,
): void {
  useEffect(() => {
    const ctx = canvas.current?.getContext('2d');
    const background = ctx && buildBackground();
    if (!background) return;
    ctx.imageSmoothingEnabled = false;
    let frame = requestAnimationFrame(function next(nowMs) {
      frame = requestAnimationFrame(next);
      draw(ctx, background, nowMs);
    });
    return () => cancelAnimationFrame(frame);
  }, [canvas, draw]);
}
