/*
 * Turns the items of an export into lines of JSON or CSV, behind one shape that spares the writer
 * from knowing the format. For CSV the columns are settled once, and the header and each line are
 * mapped from that same list, which keeps them in step.
 */
import { toCsvLine } from '../../../shared/csv.ts';
import type { DataExportOptions } from '../../../shared/ipc-contracts/export.ts';
import { buildRecordColumns, exportHeaderFor } from '../../../shared/record-columns.ts';
import type { ExportItem, ExportSource } from './export-source.ts';

export interface ExportLines {
  /** Null for a format without one. */
  header: string | null;
  /** Without its line end. */
  lineOf(item: ExportItem): string;
}

export function jsonLines({ enrichEntityId }: Pick<DataExportOptions, 'enrichEntityId'>): ExportLines {
  return {
    header: null,
    lineOf({ record, entityId }) {
      const { normalized: _, ...content } = record;
      // Without a known entity the record keeps an `_entityId` of its own, if it has one.
      if (!enrichEntityId || entityId === null) return JSON.stringify(content);
      // At the end, also where the record has such a field.
      const { _entityId, ...others } = content;
      return JSON.stringify({ ...others, _entityId: entityId });
    },
  };
}

/** `entitySize` counts the records of each entity, too. */
export function csvLines(
  { config, hasDatasets }: Pick<ExportSource, 'config' | 'hasDatasets'>,
  { enrichEntityId }: Pick<DataExportOptions, 'enrichEntityId'>,
  { entitySize = false } = {},
): ExportLines {
  const columns: { header: string; cell: (item: ExportItem) => string }[] = [];
  if (hasDatasets) columns.push({ header: 'dataset', cell: ({ dataset }) => dataset ?? '' });
  if (enrichEntityId) columns.push({ header: 'entity', cell: ({ entityId }) => entityId ?? '' });
  if (enrichEntityId && entitySize) {
    // An unknown size becomes an empty cell; without the fallback `String` would write "null".
    columns.push({ header: 'entitySize', cell: (item) => String(item.entitySize ?? '') });
  }
  for (const { id, getValue } of buildRecordColumns(config)) {
    columns.push({ header: exportHeaderFor(id, config), cell: ({ record }) => getValue(record) });
  }
  return {
    header: toCsvLine(columns.map(({ header }) => header)),
    // Cells follow the order in which columns were pushed: dataset, entity, size, then the fields.
    lineOf: (item) => toCsvLine(columns.map(({ cell }) => cell(item))),
  };
}
