/*
 * Turns a table into a CSV download and supplies the state of the button that starts it. An export
 * takes one of three routes: `save` does everything itself, `document` hands over finished text,
 * and otherwise the lines are built here from columns and rows. The last two end in the same
 * download, which also reports a row count. A failure on any route becomes the error text, which
 * the next start clears.
 */
import { useState } from 'react';
import { toCsvLine } from '../../../shared/csv.ts';
import { CsvRowSplitter } from '../../../shared/csv-rows.ts';
import { Turns } from '../../../shared/turns.ts';
import { downloadBlob } from '../../lib/download.ts';
import { ipcErrorMessage } from '../../lib/ipc-error-message.ts';
import { track } from '../../lib/track.ts';
import type { RichTableColumn } from './column.ts';
import type { CsvExport } from './props.ts';
import type { TableFooterBarProps } from './TableFooterBar.tsx';
import type { TableType } from './table-types.ts';

export interface CsvColumn<Row> {
  header: string;
  getValue: (row: Row) => string;
}

interface TableToExport<Row> {
  tableType: TableType;
  csvExport: CsvExport<Row> | undefined;
  /** As given. */
  rows: readonly Row[];
  /** After filtering, in the order shown. */
  shown: readonly Row[];
  cols: readonly RichTableColumn<Row>[];
  isAdded: (column: string) => boolean;
}

/** What the footer's export button needs; nothing without `csvExport`. */
export function useCsvExport<Row>(table: TableToExport<Row>): TableFooterBarProps['export'] {
  const [isExporting, setIsExporting] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const { csvExport, tableType, rows, shown, cols } = table;
  // Must stay below the state hooks, since React needs the same hooks in the same order on each
  // render.
  if (!csvExport) return undefined;

  const exportTable = async () => {
    setIsExporting(true);
    setError(null);
    try {
      if (csvExport.save) await csvExport.save();
      else if (csvExport.document) {
        const text = await csvExport.document();
        download(tableType, csvExport.fileName(), [text], countDataRows(text));
      } else {
        const written = csvExport.rows ? await csvExport.rows() : shown;
        const parts = await csvParts(fileColumns(table, csvExport), written);
        download(tableType, csvExport.fileName(), parts, written.length);
      }
    } catch (failure) {
      setError(ipcErrorMessage(failure));
    } finally {
      setIsExporting(false);
    }
  };
  // With ten rows given and all of them filtered out, a `document` or `save` export stays enabled,
  // while one that writes the shown rows is disabled.
  const isEmpty =
    csvExport.document || csvExport.save
      ? rows.length === 0
      : shown.length === 0 || (!csvExport.columns && cols.length === 0);
  return { onExport: () => void exportTable(), disabled: isExporting || isEmpty, busy: isExporting, error };
}

function fileColumns<Row>({ cols, isAdded }: TableToExport<Row>, { columns, header }: CsvExport<Row>) {
  if (!columns) return cols.map((column) => ({ header: header?.(column) ?? column.label, getValue: column.getValue }));
  // Fixed columns come first, followed by those of `cols` that count as added, under their plain
  // label: `header` isn't asked here.
  const added = cols.filter(({ id }) => isAdded(id)).map(({ label, getValue }) => ({ header: label, getValue }));
  return [...columns, ...added];
}

/** So many characters at a time are handed to the browser: all of them at the end would take a second. */
const PART_LENGTH = 500_000;

/** A CSV document in pieces, made in turns: 100,000 rows take seconds. */
export async function csvParts<Row>(columns: readonly CsvColumn<Row>[], rows: readonly Row[]): Promise<Blob[]> {
  const parts: Blob[] = [];
  let part = toCsvLine(columns.map(({ header }) => header));
  const turns = new Turns();
  for (const row of rows) {
    if (turns.isOver) await turns.next();
    // The line break goes before each row, so the header needs none and the file ends without one.
    part += `\n${toCsvLine(columns.map(({ getValue }) => getValue(row)))}`;
    // Checked only after a whole row, so a part may exceed the limit but never splits a row.
    if (part.length < PART_LENGTH) continue;
    parts.push(new Blob([part]));
    part = '';
  }
  return [...parts, new Blob([part])];
}

export function download(table: TableType, fileName: string, parts: readonly BlobPart[], rows: number): void {
  track('Table Exported', { table, rows });
  downloadBlob(new Blob([...parts], { type: 'text/csv;charset=utf-8' }), fileName);
}

export function countDataRows(document: string): number {
  const splitter = new CsvRowSplitter();
  // A last row without a line break after it comes out of `flush`.
  const rows = splitter.push(document).length + Number(splitter.flush() !== undefined);
  // Takes off the header, and keeps zero rows from giving -1.
  return Math.max(rows - 1, 0);
}
