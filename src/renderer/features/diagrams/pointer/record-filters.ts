import { type Entity, fieldById, getNormalizedValue, normalizedColumnId } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { shownValue } from '../../../components/rich-table/shown-value.ts';
import { sendRecordFilter } from './record-events.ts';

// What a click on a mark does to the records table beside the diagrams. The same click again takes it back.

export function toggleRecordsFilter(entityId: string, ...recordIds: string[]): void {
  sendRecordFilter(entityId, { field: 'recordID', values: recordIds, op: '=', toggle: true });
}

export function toggleLinkedFilter(entityId: string, recordId: string): void {
  sendRecordFilter(entityId, { field: 'linked', values: [recordId], op: '=', toggle: true });
}

/** Filters to the records with one value of the field by which a diagram groups them. */
export function toggleGroupFilter(
  { id: scope, records }: Pick<Entity, 'id' | 'records'>,
  config: SchemaConfig,
  fieldId: string,
  values: readonly string[],
): void {
  const field = fieldById(config, fieldId);
  // What the engine makes nothing of, such as "n/a" for a phone number, stands only where it was delivered.
  const isCleaned = records.some((record) => values.includes(getNormalizedValue(record, fieldId)));
  sendRecordFilter(scope, {
    field: isCleaned ? normalizedColumnId(config, fieldId) : fieldId,
    values: field?.type === 'datetime' ? values.map((value) => shownValue(value, { display: 'datetime' })) : values,
    op: '=',
    toggle: true,
  });
}
