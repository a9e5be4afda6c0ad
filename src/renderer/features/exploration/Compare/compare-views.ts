import { type ComponentType, lazy } from 'react';
import type { CompareMode } from '../../../../shared/diagram-modes.ts';
import type { CompareInput } from './compare-input.ts';
import { GoldenPair } from './GoldenPair.tsx';

export interface CompareView {
  View: ComponentType<CompareInput>;
  /** In px, for the time until a view that is loaded when it is first shown is there. */
  height?: number;
}

/** Who draws which view. */
export const COMPARE_VIEWS: { readonly [Mode in CompareMode]: CompareView } = {
  golden: { View: GoldenPair },
  attributes: {
    View: lazy(async () => ({
      default: (await import('./ComparedAttributes.tsx')).ComparedAttributes,
    })),
    height: 520,
  },
  consistency: {
    View: lazy(async () => ({ default: (await import('./ConsistencyCheck/ConsistencyCheck.tsx')).ConsistencyCheck })),
    height: 320,
  },
};
