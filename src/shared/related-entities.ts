import { parseDateTime } from './date-time.ts';
import { computeGoldenRecord } from './golden-record.ts';
import { getFieldValue, type Record, setNestedPath } from './record-fields.ts';
import type { FieldDef, SchemaConfig } from './use-cases.ts';

/** The search rule set of the engine's configuration that finds near matches, where the default one finds equals. */
export const RELATED_SEARCH_RULES = 'related';
export const RELATED_SEARCH = { page: 1, pageSize: 25, searchRules: RELATED_SEARCH_RULES };

/** Where a record comes from says nothing about whom it describes. */
export const PROVENANCE_FIELD_IDS: readonly string[] = ['source', 'sourceID'];

/** Per field, the values of a group of records in the form in which they are equal. */
export type AttributeValueSets = { readonly [fieldId: string]: ReadonlySet<string> };

const isProvenance = (field: FieldDef) => PROVENANCE_FIELD_IDS.includes(field.id);
const isSearchable = (field: FieldDef) => field.searchable !== false;

/** The fields in which two entities may have something in common. */
export function comparableAttributeFields(config: SchemaConfig): FieldDef[] {
  return config.fields.filter((field) => isSearchable(field) && !isProvenance(field));
}

/** The fields in which a hit may have something in common with a search, which may ask for a source too. */
export function searchStripFields(config: SchemaConfig): FieldDef[] {
  const provenance = config.fields.filter((field) => isSearchable(field) && isProvenance(field));
  return [...comparableAttributeFields(config), ...provenance];
}

/** Dates are equal in whatever form: "24.06.1971" is searched for, and found as "1971-06-24". */
function normalizeAttrValue(value: string): string {
  const text = value.trim().toLowerCase();
  const time = /^\d+([-./])\d+\1\d+$/.test(text) ? parseDateTime(text) : undefined;
  return time === undefined ? text : new Date(time).toISOString().slice(0, 10);
}

export function collectFieldValueSets(records: readonly object[], fields: readonly FieldDef[]): AttributeValueSets {
  return Object.fromEntries(fields.map(({ id }) => [id, valueSet(records, id)]));
}

function valueSet(records: readonly object[], fieldId: string): Set<string> {
  const values = new Set(records.map((record) => normalizeAttrValue(getFieldValue(record, fieldId))));
  values.delete('');
  return values;
}

/** The fields in which some related record has a value of the current group. */
export function sharedAttributeIds(
  currentSets: AttributeValueSets,
  relatedRecords: readonly object[],
  fields: readonly FieldDef[],
): string[] {
  return fields
    .map((field) => field.id)
    .filter((id) => {
      const current = Object.hasOwn(currentSets, id) ? currentSets[id] : undefined;
      return current?.size && [...valueSet(relatedRecords, id)].some((value) => current.has(value));
    });
}

/** What an entity has in each field in which others may be equal to it. */
export interface ComparisonBasis {
  fields: readonly FieldDef[];
  values: AttributeValueSets;
}

export function comparisonBasis(records: readonly Record[], config: SchemaConfig): ComparisonBasis {
  const fields = comparableAttributeFields(config);
  const values = collectFieldValueSets(records, fields);
  return { fields: fields.filter(({ id }) => values[id]!.size > 0), values };
}

/** The search for entities related to this one: its own identity. Nothing when it has none to search by. */
export function buildRelatedSearchParams(
  entity: { readonly records: readonly Record[] },
  config: SchemaConfig,
): { [member: string]: unknown } | undefined {
  // The golden record never pairs one record's first name with another one's address.
  const golden = computeGoldenRecord(entity.records, config);
  const params = {};
  for (const field of comparableAttributeFields(config)) {
    const value = field.type === 'boolean' ? '' : getFieldValue(golden, field.id).trim();
    if (value !== '') setNestedPath(params, field.id, value);
  }
  return Object.keys(params).length > 0 ? params : undefined;
}
