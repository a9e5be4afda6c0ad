import type { ColumnKind } from '../../../shared/column-profile.ts';
import { buildRecordColumns, type RecordColumnLabels } from '../../../shared/record-columns.ts';
import type { Record } from '../../../shared/record-fields.ts';
import { fieldById, getFieldValue } from '../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import type { RichTableColumn } from './column.ts';
import { fieldKind } from './field-kind.ts';

const ID_WIDTH = 320;

/** The columns of a table of records, with those that its caller adds. */
export function buildAugColumns<Row extends Record>(
  config: SchemaConfig,
  added: readonly RichTableColumn<Row>[],
  labels?: RecordColumnLabels,
  options?: { includeNormalized?: boolean },
): RichTableColumn<Row>[] {
  const columns = buildRecordColumns(config, labels, options).map(
    ({ id, label, getValue, mono }): RichTableColumn<Row> => ({
      id,
      label,
      kind: recordColumnKind(config, id),
      width: id === '_id' ? ID_WIDTH : undefined,
      // A time written in words would sort by the name of its month.
      ...(fieldById(config, id)?.type === 'datetime'
        ? { getValue: (record) => getFieldValue(record, id), display: 'datetime' }
        : { getValue, display: mono ? 'mono' : 'text' }),
    }),
  );
  return [...columns, ...added];
}

function recordColumnKind(config: SchemaConfig, id: string): ColumnKind {
  if (id === '_id') return 'id';
  if (id === '_source' || id === 'source') return 'enum';
  const field = id.replace(/^normalized\./, '');
  return fieldKind(field, fieldById(config, field));
}
