import { type ComponentType, lazy } from 'react';
import type { EntityDiagramMode } from '../../../../shared/diagram-modes.ts';
import type { DiagramInput } from './diagram-input.ts';

export interface DiagramView {
  /** Loaded when it is first shown. */
  Diagram: ComponentType<DiagramInput>;
  /** Below `exploration.diagrams`, for the time until then. */
  loadingText: string;
  /** In px, then. */
  height: number;
}

/** Who draws which mode. The card offers those that are here. */
export const DIAGRAM_VIEWS: { readonly [Mode in EntityDiagramMode]?: DiagramView } = {
  overview: {
    Diagram: lazy(async () => ({ default: (await import('./Overview.tsx')).Overview })),
    loadingText: 'loadingGraph',
    height: 380,
  },
};
