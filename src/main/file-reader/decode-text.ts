import { type DataBytes, MAX_TEXT_BYTES } from './data-bytes.ts';
import { FileProblem } from './file-problem.ts';

const BLOCK_BYTES = 2 ** 25;
const LINE_FEED = 0x0a;

const utf8 = new TextDecoder('utf-8', { fatal: true });
const windows = new TextDecoder('windows-1252');

/** The text of a data file, in blocks that end with a line: a text can't be as long as a file. */
export function* textBlocks(bytes: DataBytes): Generator<string, undefined> {
  const { lineFeed, decode } = encodingOf(bytes.subarray(0, 2));
  for (let start = 0, size = BLOCK_BYTES; start < bytes.length; ) {
    if (size > MAX_TEXT_BYTES) throw new FileProblem('noText');
    const end = Math.min(start + size, bytes.length);
    const read = bytes.subarray(start, end);
    const length = end === bytes.length ? read.length : endOfLines(read, lineFeed);
    if (length > 0) yield decode(read.subarray(0, length));
    size = length > 0 ? BLOCK_BYTES : size * 2;
    start = end === bytes.length ? end : start + length;
  }
}

interface Encoding {
  lineFeed: readonly number[];
  decode: (bytes: Uint8Array) => string;
}

/** Spreadsheet programs save text as UTF-16, too. */
function encodingOf([first, second]: Uint8Array): Encoding {
  const utf16 = (name: string, lineFeed: readonly number[]) => {
    const decoder = new TextDecoder(name);
    return { lineFeed, decode: (bytes: Uint8Array) => decoder.decode(bytes) };
  };
  if (first === 0xff && second === 0xfe) return utf16('utf-16le', [LINE_FEED, 0]);
  if (first === 0xfe && second === 0xff) return utf16('utf-16be', [0, LINE_FEED]);
  return { lineFeed: [LINE_FEED], decode: decodeBytes };
}

/** The position behind the last line feed. */
function endOfLines(bytes: Uint8Array, lineFeed: readonly number[]): number {
  const width = lineFeed.length;
  let end = bytes.length - (bytes.length % width);
  while (end > 0 && (bytes[end - width] !== lineFeed[0] || bytes[end - 1] !== lineFeed.at(-1))) end -= width;
  return end;
}

/**
 * Programs also save text in the characters of Western Europe's Windows, and files put together from several sources
 * change their encoding on the way: so each line counts for itself.
 */
function decodeBytes(bytes: Uint8Array): string {
  if (bytes.includes(0)) throw new FileProblem('noText');
  try {
    return utf8.decode(bytes);
  } catch {
    return decodeLines(bytes);
  }
}

function decodeLines(bytes: Uint8Array): string {
  const lines: string[] = [];
  for (let start = 0; start < bytes.length; ) {
    const end = bytes.indexOf(LINE_FEED, start) + 1 || bytes.length;
    const line = bytes.subarray(start, end);
    try {
      lines.push(utf8.decode(line));
    } catch {
      lines.push(windows.decode(line));
    }
    start = end;
  }
  return lines.join('');
}
