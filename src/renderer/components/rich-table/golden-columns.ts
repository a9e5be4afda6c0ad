import { useMemo } from 'react';
import { goldenColumnKey } from '../../../shared/entity-table-columns.ts';
import type { GoldenRecord } from '../../../shared/golden-record.ts';
import { capitalizeFieldValue, preferredValue } from '../../../shared/record-fields.ts';
import { type FieldDef, getGoldenRecordFields, type SchemaConfig } from '../../../shared/use-cases.ts';
import type { RichTableColumn } from './column.ts';
import { fieldKind } from './field-kind.ts';

export interface GoldenColumnsOptions<Row> {
  /** Without one there are no columns. */
  schema: SchemaConfig | null;
  fieldLabel: (field: FieldDef) => string;
  /** Keep it from one render to the next, like the label function: a new one makes new columns. */
  goldenOf: (row: Row) => GoldenRecord | undefined;
  sortable: boolean;
}

/** For each field of the golden record a column that the user may add to a table of entities. */
export function useGoldenColumns<Row>(options: GoldenColumnsOptions<Row>): readonly RichTableColumn<Row>[] {
  const { schema, fieldLabel, goldenOf, sortable } = options;
  return useMemo(
    () => goldenColumns({ schema, fieldLabel, goldenOf, sortable }),
    [schema, fieldLabel, goldenOf, sortable],
  );
}

export function goldenColumns<Row>(options: GoldenColumnsOptions<Row>): RichTableColumn<Row>[] {
  const { schema, fieldLabel, goldenOf, sortable } = options;
  return (schema ? getGoldenRecordFields(schema) : []).map((field) => ({
    id: goldenColumnKey(field.id),
    label: fieldLabel(field),
    kind: fieldKind(field.id, field),
    display: field.type === 'datetime' ? 'datetime' : 'text',
    sortable,
    getValue(row) {
      const golden = goldenOf(row);
      return golden ? capitalizeFieldValue(field.id, preferredValue(golden, field)) : '';
    },
  }));
}
