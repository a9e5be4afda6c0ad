import { type RefObject, useEffect, useState } from 'react';

/** How wide a drawing is on screen, in px; 0 until that is known. */
export function useDrawnWidth(svgRef: RefObject<SVGSVGElement | null>): number {
  const [width, setWidth] = useState(0);
  useEffect(() => {
    const svg = svgRef.current;
    if (!svg) return;
    // A hidden panel has no width: what was known stays.
    const observer = new ResizeObserver(() => svg.clientWidth > 0 && setWidth(svg.clientWidth));
    observer.observe(svg);
    return () => observer.disconnect();
  }, [svgRef]);
  return width;
}
