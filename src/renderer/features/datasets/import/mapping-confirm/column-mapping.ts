import { FULL_NAME_FIELD, FULL_NAME_PARTS, supportsFullName } from '../../../../../shared/full-name.ts';
import type { ColumnMapping } from '../../../../../shared/ipc-contracts/common.ts';
import type { SchemaConfig } from '../../../../../shared/use-cases.ts';

/** The field that a column feeds, empty when it is skipped. Columns may have names that every object inherits. */
export const fieldOf = (mapping: ColumnMapping, column: string): string =>
  Object.hasOwn(mapping, column) ? mapping[column]! : '';

export const mappedFields = (mapping: ColumnMapping): string[] => Object.values(mapping).filter(Boolean);

/** The fields that several columns feed, with those columns: of each row, a field takes only one value. */
export function sharedFields(mapping: ColumnMapping): [field: string, columns: string[]][] {
  const feeds = Object.entries(mapping).flatMap(([column, target]) =>
    (target === FULL_NAME_FIELD ? FULL_NAME_PARTS : [target]).map((field) => ({ column, field })),
  );
  const columnsOf = Map.groupBy(feeds, ({ field }) => field);
  return [...columnsOf]
    .filter(([field, columns]) => field !== '' && columns.length > 1)
    .map(([field, columns]) => [field, columns.map(({ column }) => column)]);
}

/** The fields that columns can feed, in the order in which they are offered. */
export function offeredFields(config: Pick<SchemaConfig, 'fields'>): string[] {
  const fields = config.fields.map(({ id }) => id);
  return supportsFullName(fields) ? [FULL_NAME_FIELD, ...fields] : fields;
}

/** Columns that the template doesn't name stay as they are; fields that the schema has lost are skipped. */
export function withTemplate(
  mapping: ColumnMapping,
  template: ColumnMapping,
  { columns, offered }: { columns: readonly string[]; offered: readonly string[] },
): ColumnMapping {
  const named = columns.filter((column) => Object.hasOwn(template, column));
  const fieldFor = (column: string) => (offered.includes(template[column]!) ? template[column]! : '');
  return { ...mapping, ...Object.fromEntries(named.map((column) => [column, fieldFor(column)])) };
}

/** Whether the file has columns of the template, each mapped as it says. */
export function isTemplateApplied(
  mapping: ColumnMapping,
  template: ColumnMapping,
  columns: readonly string[],
): boolean {
  const named = columns.filter((column) => Object.hasOwn(template, column));
  return named.length > 0 && named.every((column) => template[column] === fieldOf(mapping, column));
}
