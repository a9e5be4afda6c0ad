import type { GoldenRecord } from '../../shared/golden-record.ts';
import { summarize } from '../../shared/record-fields.ts';
import type { SchemaConfig } from '../../shared/use-cases.ts';

/** The longest label that is stored with an entity. */
const MAX_LENGTH = 160;

/** What lists and tabs call an entity; empty when its golden record says nothing. */
export function entityLabel(golden: GoldenRecord, config: SchemaConfig): string {
  return summarize(golden, config).slice(0, MAX_LENGTH);
}
