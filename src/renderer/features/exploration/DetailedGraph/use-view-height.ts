import { type RefObject, useEffect, useState } from 'react';
import { useDiagramHeight } from '../../../components/diagram-card/diagram-height.ts';

/** The height of the view box that lets a drawing fill the height which the user gave it. */
export function useViewHeight(svgRef: RefObject<SVGSVGElement | null>, width: number, ownHeight: number) {
  const given = useDiagramHeight();
  const height = given?.height ?? null;
  const target = given?.target;
  const [drawnWidth, setDrawnWidth] = useState(0);
  useEffect(() => {
    const svg = svgRef.current;
    target?.(svg);
    if (!svg || height === null) return;
    const observer = new ResizeObserver(() => setDrawnWidth(svg.clientWidth));
    observer.observe(svg);
    return () => observer.disconnect();
  }, [svgRef, target, height]);
  // A hidden panel has no width.
  const viewHeight = height === null || drawnWidth === 0 ? ownHeight : Math.round((width * height) / drawnWidth) || 1;
  return { viewHeight, pixelHeight: height };
}
