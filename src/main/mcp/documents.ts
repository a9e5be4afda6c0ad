import { z } from 'zod';
import { toCsvLine } from '../../shared/csv.ts';
import { getFieldValue, type Record } from '../../shared/record-fields.ts';
import type { SchemaConfig } from '../../shared/use-cases.ts';
import { inPieces } from '../in-pieces.ts';
import { jsonPieces } from '../vandrel/json-parts.ts';
import { savePathArgument } from './save-path.ts';

/** The arguments of every tool that gives a document. */
export const documentArguments = {
  format: z.enum(['csv', 'json']).default('json').describe('CSV is a sixth as long.'),
  savePath: savePathArgument,
};
type DocumentFormat = z.output<typeof documentArguments.format>;

/**
 * Records as a document that can be imported again. The columns come in the schema's own order: two exports of the same
 * data agree, whatever the user has arranged in the window.
 */
export function serializeRecords(
  records: readonly Pick<Record, 'id'>[],
  config: Pick<SchemaConfig, 'fields'>,
  format: DocumentFormat,
): Iterable<string> {
  if (format === 'json') return jsonList(records);
  const columns = ['id', ...config.fields.map(({ id }) => id).filter((id) => id !== 'id')];
  return csvPieces(columns, records, getFieldValue);
}

/** Flat rows as a document; JSON keeps what isn't among the columns, too. */
export function serializeRows(
  rows: readonly { readonly [column: string]: unknown }[],
  columns: readonly string[],
  format: DocumentFormat,
): Iterable<string> {
  if (format === 'json') return jsonList(rows);
  return csvPieces(columns, rows, (row, column) => cellText(row[column]));
}

function cellText(value: unknown): string {
  if (value === null || value === undefined) return '';
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}

function csvPieces<Row>(
  columns: readonly string[],
  rows: readonly Row[],
  cell: (row: Row, column: string) => string,
): Iterable<string> {
  function* lines(): Generator<string> {
    yield toCsvLine(columns);
    for (const row of rows) yield `\n${toCsvLine(columns.map((column) => cell(row, column)))}`;
  }
  return inPieces(lines());
}

/** As `JSON.stringify` indents it by two blanks. */
function jsonList(items: readonly unknown[]): Iterable<string> {
  if (items.length === 0) return ['[]'];
  const members = items.values().map((item) => `\n  ${JSON.stringify(item, null, 2).replaceAll('\n', '\n  ')}`);
  return jsonPieces('[', members, '\n]');
}
