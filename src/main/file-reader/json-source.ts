import { isObject } from '../../shared/is-object.ts';
import { type DataBytes, MAX_TEXT_BYTES } from './data-bytes.ts';
import { textBlocks } from './decode-text.ts';
import { FileProblem } from './file-problem.ts';
import { jsonFault } from './json-fault.ts';
import type { SourceRow, TableSource } from './table-source.ts';

/** So much of a file shows whether each of its lines is a document. */
const SAMPLE_BYTES = 2 ** 25;
const SAMPLE_LINES = 1_000;

interface Item {
  place: number;
  value?: unknown;
  error?: string;
}

/** One JSON document, or one on each line. The text decides: files of either kind are called .json and .jsonl. */
export function jsonSource(bytes: DataBytes): TableSource {
  const header: string[] = [];
  const positions = new Map<string, number>();
  const positionOf = (column: string): number => {
    const position = positions.get(column) ?? header.push(column) - 1;
    positions.set(column, position);
    return position;
  };
  const toRow = ({ place, value, error = 'not a JSON object' }: Item): SourceRow => {
    if (!isObject(value)) return { place, error };
    const cells: string[] = [];
    for (const [column, cell] of flattenRecord(value)) cells[positionOf(column)] = cell;
    return { place, cells };
  };
  return { header, rows: items(bytes).map(toRow) };
}

function* items(bytes: DataBytes): Generator<Item, undefined> {
  if (bytes.length > MAX_TEXT_BYTES) {
    const [start = ''] = textBlocks(bytes.subarray(0, SAMPLE_BYTES));
    if (!holdsRecords(start)) throw new FileProblem('largeDocument');
    return yield* lineItems(textBlocks(bytes));
  }
  const text = [...textBlocks(bytes)].join('');
  if (text.trim() === '') return;
  let document: unknown;
  try {
    document = parserFor(text)(text);
  } catch (error) {
    if (!holdsRecords(text)) throw jsonFault(text, error as Error);
    return yield* lineItems([text]);
  }
  const values = Array.isArray(document) ? document : [document];
  for (const [index, value] of values.entries()) yield { place: index + 1, value };
}

/** Whether a text that is no document has records on lines of their own. A broken list may have some, too. */
function holdsRecords(text: string): boolean {
  if (/^\s*\[/.test(text)) return false;
  return lineItems([text])
    .take(SAMPLE_LINES)
    .some(({ value }) => isObject(value));
}

function* lineItems(blocks: Iterable<string>): Generator<Item, undefined> {
  let place = 0;
  for (const block of blocks) {
    const parse = parserFor(block);
    for (let start = 0; start < block.length; ) {
      const end = block.indexOf('\n', start) + 1 || block.length;
      const line = block.slice(start, end).trim();
      place++;
      if (line !== '') yield { place, ...parseLine(line, parse) };
      start = end;
    }
  }
}

type Parser = (text: string) => unknown;

function parseLine(line: string, parse: Parser): Omit<Item, 'place'> {
  try {
    return { value: parse(line) };
  } catch (error) {
    // The line's own number is another one.
    return { error: (error as Error).message.replace(/ \(line 1 column \d+\)$/, '') };
  }
}

const parserFor = (text: string): Parser => (/\d{16}/.test(text) ? parseExactly : JSON.parse);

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
    if (isObject(value) && !JSON.isRawJSON(value)) flattenRecord(value, `${column}.`, cells);
    else cells.set(column, cellText(value));
  }
  return cells;
}

function cellText(value: unknown): string {
  if (value === null) return '';
  return typeof value === 'string' ? value : JSON.stringify(value);
}
