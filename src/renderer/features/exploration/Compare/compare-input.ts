import type { GoldenRecord } from '../../../../shared/golden-record.ts';
import type { Entity, Record } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import type { Both } from '../../../components/dual-rich-table/DualRichTable.tsx';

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
