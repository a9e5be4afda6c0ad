import { type RefObject, useEffect } from 'react';
import { useDiagramHeight } from '../../../components/diagram-card/diagram-height.ts';
import { useDrawnWidth } from '../drawing/use-drawn-width.ts';

/** The height of the view box that lets a drawing fill the height which the user gave it. */
export function useViewHeight(svgRef: RefObject<SVGSVGElement | null>, width: number, ownHeight: number) {
  const given = useDiagramHeight();
  const height = given?.height ?? null;
  const target = given?.target;
  const drawnWidth = useDrawnWidth(svgRef);
  useEffect(() => target?.(svgRef.current), [svgRef, target]);
  const viewHeight = height === null || drawnWidth === 0 ? ownHeight : Math.round((width * height) / drawnWidth) || 1;
  return { viewHeight, pixelHeight: height };
}
