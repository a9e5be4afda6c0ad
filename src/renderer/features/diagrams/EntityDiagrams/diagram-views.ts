import { type ComponentType, lazy } from 'react';
import type { EntityDiagramMode } from '../../../../shared/diagram-modes.ts';
import type texts from '../../../../shared/i18n/en.json';
import type { DiagramInput } from '../diagram-input.ts';

type Texts = (typeof texts)['exploration']['diagrams'];
/** What each diagram is called, and what it is good for. */
export type DiagramText = keyof Texts[EntityDiagramMode];

export interface DiagramView {
  /** Loaded when it is first shown. */
  Diagram: ComponentType<DiagramInput>;
  /** For the time until then. */
  loadingText: Extract<keyof Texts, `loading${string}`>;
  /** In px, then. */
  height: number;
  /** Lets users choose two records and tells how they are connected. */
  explainsMatches?: true;
  /** Can mark the links on which the entity hangs together. */
  marksWeakPoints?: true;
  /** Fills the height that the user gives it. */
  isResizable?: true;
}

/** Who draws which diagram. */
export const DIAGRAM_VIEWS: { readonly [Mode in EntityDiagramMode]: DiagramView } = {
  overview: {
    Diagram: lazy(async () => ({ default: (await import('../Overview/Overview.tsx')).Overview })),
    loadingText: 'loadingGraph',
    height: 380,
  },
  detailed: {
    Diagram: lazy(async () => ({ default: (await import('../DetailedGraph/DetailedGraph.tsx')).DetailedGraph })),
    loadingText: 'loadingGraph',
    height: 370,
    explainsMatches: true,
    marksWeakPoints: true,
    isResizable: true,
  },
  chord: {
    Diagram: lazy(async () => ({ default: (await import('../ChordDiagram/ChordDiagram.tsx')).ChordDiagram })),
    loadingText: 'loadingChord',
    height: 520,
    explainsMatches: true,
    marksWeakPoints: true,
  },
  matrix: {
    Diagram: lazy(async () => ({ default: (await import('../MatchMatrix/MatchMatrix.tsx')).MatchMatrix })),
    loadingText: 'loadingMatrix',
    height: 520,
    explainsMatches: true,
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
    explainsMatches: true,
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
    explainsMatches: true,
  },
  map: {
    Diagram: lazy(async () => ({ default: (await import('../GeoMap/GeoMap.tsx')).GeoMap })),
    loadingText: 'loadingMap',
    height: 520,
    explainsMatches: true,
  },
};
