import { type FileHandle, open, stat } from 'node:fs/promises';
import type { EntityListMatches, EntityListPage, EntityListRow } from '../../../../shared/external-datasets.ts';
import type { OverlapRegion } from '../../../../shared/ipc-contracts/external.ts';
import { makeRegionMatcher } from './regions.ts';
import { type EntityListCheckpoint, parseEntityLine } from './rows.ts';

const READ_CHUNK = 65_536;
const LINE_FEED = 10;

type Direction = EntityListPage['dir'];

/** Rows as the file has them: the largest entities come first. */
interface DescWindow {
  descStart: number;
  descCount: number;
}

export function descWindow(offset: number, limit: number, dir: Direction, totalRows: number): DescWindow {
  if (limit <= 0) return { descStart: 0, descCount: 0 };
  const start = Math.min(Math.max(offset, 0), totalRows);
  const end = Math.min(start + limit, totalRows);
  return { descStart: dir === 'desc' ? start : totalRows - end, descCount: end - start };
}

/** The last one at or before a row. */
export function nearestCheckpoint(
  checkpoints: readonly EntityListCheckpoint[],
  rowIndex: number,
): EntityListCheckpoint {
  return checkpoints.findLast((checkpoint) => checkpoint.rowIndex <= rowIndex) ?? { rowIndex: 0, byteOffset: 0 };
}

/** Goes no further once `visit` says true. */
type VisitLine = (line: string, endOffset: number) => boolean;

/** A block at a time, so that the process stays free meanwhile. */
async function eachLine(file: FileHandle, byteOffset: number, fileSize: number, visit: VisitLine): Promise<void> {
  let begun = Buffer.alloc(0);
  let position = byteOffset;
  while (position < fileSize) {
    const block = Buffer.allocUnsafe(Math.min(READ_CHUNK, fileSize - position));
    const { bytesRead } = await file.read(block, 0, block.length, position);
    if (bytesRead === 0) break;
    const bytes = Buffer.concat([begun, block.subarray(0, bytesRead)]);
    const bytesOffset = position - begun.length;
    position += bytesRead;
    let start = 0;
    for (let end = bytes.indexOf(LINE_FEED); end !== -1; end = bytes.indexOf(LINE_FEED, start)) {
      const line = bytes.toString('utf8', start, end);
      start = end + 1;
      if (visit(line, bytesOffset + start)) return;
    }
    begun = bytes.subarray(start);
  }
  if (begun.length > 0) visit(begun.toString(), position);
}

interface ReadRows {
  rows: EntityListRow[];
  /** Where the next row begins. */
  endOffset: number;
}

export async function readForward(
  file: FileHandle,
  byteOffset: number,
  skip: number,
  take: number,
  fileSize: number,
): Promise<ReadRows> {
  const read: ReadRows = { rows: [], endOffset: byteOffset };
  let passed = 0;
  await eachLine(file, byteOffset, fileSize, (line, endOffset) => {
    if (passed++ < skip) return false;
    const row = parseEntityLine(line);
    if (row) {
      read.rows.push(row);
      read.endOffset = endOffset;
    }
    return read.rows.length === take;
  });
  return read;
}

/** Serves the list of a cloud instance's entities from its file. Each call opens the file for itself. */
export class EntityListReader {
  readonly total: number;
  readonly #path: string;
  readonly #checkpoints: readonly EntityListCheckpoint[];
  #size: Promise<number> | undefined;
  /** Where the last page ended: the next one needs no search. */
  #cursor = { descIndex: -1, byteOffset: 0 };

  constructor(path: string, totalRows: number, checkpoints: readonly EntityListCheckpoint[]) {
    this.#path = path;
    this.total = totalRows;
    this.#checkpoints = checkpoints;
  }

  size(): Promise<number> {
    this.#size ??= stat(this.#path).then(({ size }) => size);
    return this.#size;
  }

  async page(offset: number, limit: number, dir: Direction): Promise<EntityListRow[]> {
    const { descStart, descCount } = descWindow(offset, limit, dir, this.total);
    if (descCount === 0) return [];
    const { byteOffset, skip } = this.#startOf(descStart);
    await using file = await open(this.#path);
    const { rows, endOffset } = await readForward(file, byteOffset, skip, descCount, await this.size());
    this.#cursor = { descIndex: descStart + rows.length, byteOffset: endOffset };
    return dir === 'desc' ? rows : rows.reverse();
  }

  /** The entities with a text in their id. */
  async filter(query: string, limit: number, region?: OverlapRegion): Promise<EntityListMatches> {
    const wanted = query.trim().toLowerCase();
    if (wanted === '') return { rows: [], truncated: false };
    const isInRegion = region ? makeRegionMatcher(region) : () => true;
    const isMatch = (row: EntityListRow) => row.entityId.toLowerCase().includes(wanted) && isInRegion(row);
    const { rows, hasMore } = await this.#matches(isMatch, 0, limit);
    return { rows, truncated: hasMore };
  }

  /** The entities of a region of the diagrams. */
  pageByCombo(
    include: string[],
    scope: string[] | null,
    offset: number,
    limit: number,
  ): Promise<{ rows: EntityListRow[]; hasMore: boolean }> {
    return this.#matches(makeRegionMatcher({ include, scope }), offset, limit);
  }

  #startOf(row: number): { byteOffset: number; skip: number } {
    if (row === this.#cursor.descIndex) return { byteOffset: this.#cursor.byteOffset, skip: 0 };
    // Without an index the way begins at the line of column names.
    if (this.#checkpoints.length === 0) return { byteOffset: 0, skip: row + 1 };
    const { rowIndex, byteOffset } = nearestCheckpoint(this.#checkpoints, row);
    return { byteOffset, skip: row - rowIndex };
  }

  async #matches(isMatch: (row: EntityListRow) => boolean, offset: number, limit: number) {
    const rows: EntityListRow[] = [];
    let hasMore = false;
    if (limit <= 0) return { rows, hasMore };
    let passed = 0;
    await using file = await open(this.#path);
    await eachLine(file, 0, await this.size(), (line) => {
      const row = parseEntityLine(line);
      if (!row || !isMatch(row) || passed++ < offset) return false;
      hasMore = rows.length === limit;
      if (!hasMore) rows.push(row);
      return hasMore;
    });
    return { rows, hasMore };
  }
}
