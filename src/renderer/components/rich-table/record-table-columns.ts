import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ColumnKind } from '../../../shared/column-profile.ts';
import { buildRecordColumns, type RecordColumnLabels } from '../../../shared/record-columns.ts';
import type { Record } from '../../../shared/record-fields.ts';
import { fieldById, getFieldValue } from '../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { useUsecaseText } from '../../lib/usecase-text.ts';
import { DEFAULT_COLUMN_WIDTH, type RichTableColumn } from './column.ts';
import { fieldKind } from './field-kind.ts';

/** Of a column in a table of records, in px: ids are long. */
export function columnDefaultWidth(key: string): number {
  return key === '_id' || key === '_entity' ? 320 : DEFAULT_COLUMN_WIDTH;
}

interface RecordColumnsOptions<Row> {
  /** Whether each field that the engine cleans has a column for the clean value too. */
  includeNormalized?: boolean;
  /** Keep them from one render to the next. */
  added?: readonly RichTableColumn<Row>[];
}

const NONE: readonly never[] = [];

/** The columns of a table of records in the page's language. */
export function useRecordColumns<Row extends Record>(
  config: SchemaConfig,
  { includeNormalized = true, added = NONE }: RecordColumnsOptions<Row> = {},
): readonly RichTableColumn<Row>[] {
  const { t } = useTranslation();
  const { fieldLabel } = useUsecaseText(config.id);
  return useMemo(() => {
    const labels = {
      recordId: t('recordColumns.recordId'),
      source: t('recordColumns.source'),
      normalizedSuffix: t('recordColumns.normalizedSuffix'),
      field: fieldLabel,
    };
    return buildAugColumns(config, added, labels, { includeNormalized });
  }, [config, added, includeNormalized, fieldLabel, t]);
}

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
      // A time written in words would sort by the name of its month.
      ...(fieldById(config, id)?.type === 'datetime'
        ? { getValue: (record) => getFieldValue(record, id), display: 'datetime' }
        : { getValue, display: mono ? 'mono' : 'text' }),
    }),
  );
  return [...columns, ...added].map((column) => ({ width: columnDefaultWidth(column.id), ...column }));
}

function recordColumnKind(config: SchemaConfig, id: string): ColumnKind {
  if (id === '_id') return 'id';
  if (id === '_source' || id === 'source') return 'enum';
  const field = id.replace(/^normalized\./, '');
  return fieldKind(field, fieldById(config, field));
}
