import type { Point } from './point.ts';

/** Where the pointer is, in units of a drawing that may be moved and scaled, and how large one pixel of the screen is there. */
export function pointerPlace(
  { clientX, clientY }: { clientX: number; clientY: number },
  drawing: SVGGraphicsElement,
): Point & { pixel: number } {
  const toDrawing = drawing.getScreenCTM()?.inverse();
  const { x, y } = new DOMPoint(clientX, clientY).matrixTransform(toDrawing);
  return { x, y, pixel: toDrawing?.a ?? 1 };
}
