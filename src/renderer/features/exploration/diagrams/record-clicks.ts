import { fieldById, formatFieldValue, normalizedColumnId } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { sendRecordFilter } from '../record-events.ts';

// What a click on a mark does to the records table beside the diagrams. The same click again takes it back.

export function toggleRecordsFilter(entityId: string, ...recordIds: string[]): void {
  sendRecordFilter(entityId, { field: 'recordID', values: recordIds, op: '=', toggle: true });
}

export function toggleLinkedFilter(entityId: string, recordId: string): void {
  sendRecordFilter(entityId, { field: 'linked', values: [recordId], op: '=', toggle: true });
}

/** Filters to the records with one value of the field by which a diagram groups them. */
export function toggleGroupFilter(
  scope: string,
  config: SchemaConfig,
  fieldId: string,
  values: readonly string[],
): void {
  const field = fieldById(config, fieldId);
  // The table knows a time only as it shows it.
  const shown = field?.type === 'datetime' ? values.map((value) => formatFieldValue(field, value)) : values;
  sendRecordFilter(scope, { field: normalizedColumnId(config, fieldId), values: shown, op: '=', toggle: true });
}
