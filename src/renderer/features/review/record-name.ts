import { getDisplayFieldValue, getFieldValue } from '../../../shared/record-fields.ts';
import { getSummaryFields, type SchemaConfig } from '../../../shared/use-cases.ts';

/** What a reviewer calls a record. Namesakes may differ in nothing but the values that `tellingValue` gives. */
export function recordName(record: object, config: SchemaConfig): string {
  return getSummaryFields(config)
    .map((fieldId) => tellingValue(record, config, fieldId))
    .filter((text) => text !== '')
    .join(' ');
}

/** Companies are called as they were delivered: the engine's cleaned name has lost the legal form. */
export function tellingValue(record: object, config: SchemaConfig, fieldId: string): string {
  return (fieldId === 'companyName' && getFieldValue(record, fieldId)) || getDisplayFieldValue(record, config, fieldId);
}
