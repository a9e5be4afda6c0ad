import type { MouseEvent } from 'react';

/** Where the pointer is, in units of the drawing: thousands of marks are found by it, under one area that hears it. */
export function pointerPlace({ currentTarget, clientX, clientY }: MouseEvent<SVGGraphicsElement>): {
  x: number;
  y: number;
} {
  const toScreen = currentTarget.getScreenCTM();
  return new DOMPoint(clientX, clientY).matrixTransform(toScreen?.inverse());
}
