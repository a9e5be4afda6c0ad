import type { GoldenRecord } from '../../shared/golden-record.ts';
import { getFieldValue, setNestedPath } from '../../shared/record-fields.ts';
import { getGoldenRecordFields, type SchemaConfig } from '../../shared/use-cases.ts';

/** The search that would find an entity again by what its golden record says. */
export function suggestSearchParams(
  golden: GoldenRecord,
  recordConfig: SchemaConfig,
  searchConfig: SchemaConfig | null,
): Record<string, unknown> | undefined {
  const searchable = new Set(searchConfig?.fields.filter((field) => field.searchable !== false).map(({ id }) => id));
  const params: Record<string, unknown> = {};
  for (const { id } of getGoldenRecordFields(recordConfig)) {
    const value = searchable.has(id) ? getFieldValue(golden, id) : '';
    if (value) setNestedPath(params, id, value);
  }
  return Object.keys(params).length > 0 ? params : undefined;
}
