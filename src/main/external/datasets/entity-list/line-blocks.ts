import type { FileHandle } from 'node:fs/promises';

const READ_CHUNK = 65_536;
const LINE_FEED = 10;

/** Whole lines that stand in a file one after the other. */
export class LineBlock {
  readonly lines: string[];
  readonly #bytes: Buffer;
  readonly #byteOffset: number;

  constructor(bytes: Buffer, byteOffset: number) {
    const isEnded = bytes.at(-1) === LINE_FEED;
    this.lines = bytes.toString('utf8', 0, bytes.length - Number(isEnded)).split('\n');
    this.#bytes = bytes;
    this.#byteOffset = byteOffset;
  }

  get endOffset(): number {
    return this.#byteOffset + this.#bytes.length;
  }

  /** Where in the file the line after so many of these begins. */
  offsetAfter(lines: number): number {
    if (lines === this.lines.length) return this.endOffset;
    let start = 0;
    for (let line = 0; line < lines; line++) start = this.#bytes.indexOf(LINE_FEED, start) + 1;
    return this.#byteOffset + start;
  }
}

/** The lines from one on, in blocks so small that the process stays free between them. */
export async function* lineBlocks(file: FileHandle, byteOffset: number, fileSize: number): AsyncGenerator<LineBlock> {
  const chunk = Buffer.allocUnsafe(READ_CHUNK);
  let begun = Buffer.alloc(0);
  let position = byteOffset;
  while (position < fileSize) {
    const { bytesRead } = await file.read(chunk, 0, Math.min(READ_CHUNK, fileSize - position), position);
    if (bytesRead === 0) break;
    position += bytesRead;
    const bytes = Buffer.concat([begun, chunk.subarray(0, bytesRead)]);
    const endOfLines = bytes.lastIndexOf(LINE_FEED) + 1;
    begun = bytes.subarray(endOfLines);
    if (endOfLines > 0) yield new LineBlock(bytes.subarray(0, endOfLines), position - bytes.length);
  }
  if (begun.length > 0) yield new LineBlock(begun, position - begun.length);
}
