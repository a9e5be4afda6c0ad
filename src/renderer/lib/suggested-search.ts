import type { GoldenRecord } from '../../shared/golden-record.ts';
import { getFieldValue, setNestedPath } from '../../shared/record-fields.ts';
import { getGoldenRecordFields, getSummaryFields, type SchemaConfig } from '../../shared/use-cases.ts';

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

const MAX_LABEL_FIELDS = 3;

/** What a search is called: the values that would name an entity, else the first that are filled in. */
export function searchLabel(params: object, config: SchemaConfig): string {
  const valuesOf = (fieldIds: readonly string[]) => fieldIds.map((id) => getFieldValue(params, id)).filter(Boolean);
  const naming = valuesOf(getSummaryFields(config));
  const values = naming.length > 0 ? naming : valuesOf(config.fields.map(({ id }) => id)).slice(0, MAX_LABEL_FIELDS);
  return values.join(', ');
}
