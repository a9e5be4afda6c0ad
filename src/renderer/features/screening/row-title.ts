import type { ColumnMapping } from '../../../shared/ipc-contracts/common.ts';
import { summarize } from '../../../shared/record-fields.ts';
import { mapRowToRecord } from '../../../shared/row-record.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';

/** What a file row is called: as the record that it would be, else by its first value. */
export function rowTitle(
  input: Readonly<Record<string, string>>,
  mapping: ColumnMapping,
  config: SchemaConfig,
): string {
  const firstValue = Object.values(input).find((value) => value.trim() !== '');
  return summarize(mapRowToRecord(input, mapping), config) || firstValue?.trim() || '—';
}
