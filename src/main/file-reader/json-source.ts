import { isRecord } from '../../shared/ipc-contracts/common.ts';
import type { SourceRow, TableSource } from './table-source.ts';

interface Item {
  place: string;
  value?: unknown;
  error?: string;
}

/** One JSON document, or one on each line. The text decides: files of either kind are called .json and .jsonl. */
export function jsonSource(text: string): TableSource {
  const header: string[] = [];
  const positions = new Map<string, number>();
  const positionOf = (column: string): number => {
    const position = positions.get(column) ?? header.push(column) - 1;
    positions.set(column, position);
    return position;
  };
  const toRow = ({ place, value, error = 'not a JSON object' }: Item): SourceRow => {
    if (!isRecord(value)) return { place, error };
    const cells: string[] = [];
    for (const [column, cell] of flattenRecord(value)) cells[positionOf(column)] = cell;
    return cells;
  };
  return { header, rows: items(text.trim()).map(toRow) };
}

function* items(text: string): Generator<Item, undefined> {
  if (text === '') return;
  const parse = /\d{16}/.test(text) ? parseExactly : JSON.parse;
  let document: unknown;
  try {
    document = parse(text);
  } catch {
    for (const [index, line] of text.split(/\r?\n/).entries()) {
      if (line.trim() !== '') yield { place: `Line ${index + 1}`, ...parseLine(line, parse) };
    }
    return;
  }
  const values = Array.isArray(document) ? document : [document];
  for (const [index, value] of values.entries()) yield { place: `Item ${index + 1}`, value };
}

function parseLine(line: string, parse: (text: string) => unknown): Omit<Item, 'place'> {
  try {
    return { value: parse(line) };
  } catch (error) {
    return { error: (error as Error).message };
  }
}

/** Numbers of registers and accounts may have more digits than a number can hold: they stay as they are written. */
function parseExactly(text: string): unknown {
  return JSON.parse(text, (_key, value, { source }) =>
    source && Number.isInteger(value) && !Number.isSafeInteger(value) ? JSON.rawJSON(source) : value,
  );
}

/** The texts of a record by column; what lies in blocks of it has dotted names, such as "address.city". */
export function flattenRecord(record: object, prefix = '', cells = new Map<string, string>()): Map<string, string> {
  for (const [key, value] of Object.entries(record)) {
    const column = prefix + key;
    if (isRecord(value) && !JSON.isRawJSON(value)) flattenRecord(value, `${column}.`, cells);
    else cells.set(column, cellText(value));
  }
  return cells;
}

function cellText(value: unknown): string {
  if (value === null) return '';
  return typeof value === 'string' ? value : JSON.stringify(value);
}
