import { type ComponentType, lazy } from 'react';
import type { EntityDiagramMode } from '../../../../shared/diagram-modes.ts';
import type { DiagramInput } from '../diagram-input.ts';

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
    Diagram: lazy(async () => ({ default: (await import('../Overview/Overview.tsx')).Overview })),
    loadingText: 'loadingGraph',
    height: 380,
  },
  detailed: {
    Diagram: lazy(async () => ({ default: (await import('../DetailedGraph/DetailedGraph.tsx')).DetailedGraph })),
    loadingText: 'loadingGraph',
    height: 370,
  },
  chord: {
    Diagram: lazy(async () => ({ default: (await import('../ChordDiagram/ChordDiagram.tsx')).ChordDiagram })),
    loadingText: 'loadingChord',
    height: 520,
  },
  matrix: {
    Diagram: lazy(async () => ({ default: (await import('../MatchMatrix/MatchMatrix.tsx')).MatchMatrix })),
    loadingText: 'loadingMatrix',
    height: 520,
  },
  ruleStats: {
    Diagram: lazy(async () => ({ default: (await import('../EdgeRuleStats/EdgeRuleStats.tsx')).EdgeRuleStats })),
    loadingText: 'loadingRuleStats',
    height: 520,
  },
  attributeFlow: {
    Diagram: lazy(async () => ({ default: (await import('../AttributeOverlap/AttributeFlow.tsx')).AttributeFlow })),
    loadingText: 'loadingFlow',
    height: 520,
  },
  completeness: {
    Diagram: lazy(async () => ({
      default: (await import('../CompletenessMatrix/CompletenessMatrix.tsx')).CompletenessMatrix,
    })),
    loadingText: 'loadingMatrix',
    height: 520,
  },
  fingerprint: {
    Diagram: lazy(async () => ({
      default: (await import('../FingerprintRadar/FingerprintRadar.tsx')).FingerprintRadar,
    })),
    loadingText: 'loadingRadar',
    height: 520,
  },
  timeline: {
    Diagram: lazy(async () => ({ default: (await import('../ValueTimeline/ValueTimeline.tsx')).ValueTimeline })),
    loadingText: 'loadingTimeline',
    height: 520,
  },
  map: {
    Diagram: lazy(async () => ({ default: (await import('../GeoMap/GeoMap.tsx')).GeoMap })),
    loadingText: 'loadingMap',
    height: 520,
  },
};
