import { type ComponentType, lazy } from 'react';
import type { CompareMode } from '../../../../shared/diagram-modes.ts';
import type { GoldenRecord } from '../../../../shared/golden-record.ts';
import type { Entity, Record } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import type { Both } from '../../../components/dual-rich-table/DualRichTable.tsx';
import { GoldenPair } from './GoldenPair.tsx';

export interface ComparedSide {
  name: string;
  entity: Entity;
  /** Of all records, whatever the filter. */
  golden: GoldenRecord;
  /** Those to draw: the filter of the records table may have taken some out. */
  shownRecords: readonly Record[];
}

/** What the card hands to every view of a comparison; each takes what it draws. */
export interface CompareInput {
  /** A and B. */
  sides: Both<ComparedSide>;
  config: SchemaConfig;
  /** Names the comparison where its diagrams set filters. */
  compareKey: string;
}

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
      default: (await import('../AttributeOverlap/ComparedAttributes.tsx')).ComparedAttributes,
    })),
    height: 520,
  },
  consistency: {
    View: lazy(async () => ({ default: (await import('./ConsistencyCheck/ConsistencyCheck.tsx')).ConsistencyCheck })),
    height: 320,
  },
};
