import { type FileHandle, open, stat } from 'node:fs/promises';
import type { EntityListMatches, EntityListPage, EntityListRow } from '../../../../shared/external-datasets.ts';
import type { OverlapRegion } from '../../../../shared/ipc-contracts/external.ts';
import { remember } from '../../../../shared/remember.ts';
import { lineBlocks } from './line-blocks.ts';
import { makeRegionMatcher } from './regions.ts';
import { type EntityListCheckpoint, eachSources, parseEntityLine, writtenId } from './rows.ts';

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

const FIRST_COLUMN = /^"?entity_id/;

/** Whether what was downloaded is a list: one without entities still names its columns. */
export async function isEntityList(path: string): Promise<boolean> {
  await using file = await open(path);
  const { buffer, bytesRead } = await file.read({ buffer: Buffer.alloc(10) });
  return FIRST_COLUMN.test(buffer.toString('utf8', 0, bytesRead));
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
  const rows: EntityListRow[] = [];
  let endOffset = byteOffset;
  let toSkip = skip;
  for await (const block of lineBlocks(file, byteOffset, fileSize)) {
    const { lines } = block;
    for (let line = toSkip; line < lines.length; line++) {
      const row = parseEntityLine(lines[line]!);
      if (row) rows.push(row);
      if (rows.length === take) return { rows, endOffset: block.offsetAfter(line + 1) };
    }
    toSkip = Math.max(toSkip - lines.length, 0);
    if (rows.length > 0) endOffset = block.endOffset;
  }
  return { rows, endOffset };
}

interface FoundRows {
  rows: EntityListRow[];
  hasMore: boolean;
}

interface Search {
  /** Is given the id with its quotes. */
  isWanted: (writtenId: string, behindId: string) => boolean;
  /** Counts only what is wanted, as do the following. */
  start: EntityListCheckpoint;
  offset: number;
  limit: number;
  /** After each block. */
  onCheckpoint: (checkpoint: EntityListCheckpoint) => void;
}

/** While a region is paged, the place is kept after so much of the file. */
const REGION_CHECKPOINT_BYTES = 2 ** 20;
const REMEMBERED_REGIONS = 50;

/** Serves the list of a cloud instance's entities from its file. Each call opens the file for itself. */
export class EntityListReader {
  readonly total: number;
  readonly #path: string;
  readonly #checkpoints: readonly EntityListCheckpoint[];
  #size: Promise<number> | undefined;
  /** Where the last page ended: the next one needs no search. */
  #cursor = { descIndex: -1, byteOffset: 0 };
  #filterCalls = 0;
  readonly #regions = new Map<string, EntityListCheckpoint[]>();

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

  /** The entities with a text in their id. It is asked while somebody types: a newer call ends the one before. */
  async filter(query: string, limit: number, region?: OverlapRegion): Promise<EntityListMatches> {
    const call = ++this.#filterCalls;
    const text = query.trim().toLowerCase().replaceAll('"', '""');
    if (text === '') return { rows: [], truncated: false };
    const isInRegion = region ? regionTest(region) : () => true;
    const { rows, hasMore } = await this.#find({
      isWanted: (id, behindId) => id.toLowerCase().includes(text) && isInRegion(behindId),
      start: { rowIndex: 0, byteOffset: 0 },
      offset: 0,
      limit,
      onCheckpoint: () => {
        if (call !== this.#filterCalls) throw new DOMException('Another text is looked for by now.', 'AbortError');
      },
    });
    return { rows, truncated: hasMore };
  }

  /** The entities of a region of the diagrams. */
  async pageByCombo(include: string[], scope: string[] | null, offset: number, limit: number): Promise<FoundRows> {
    const isInRegion = regionTest({ include, scope });
    const key = JSON.stringify([include, scope]);
    const passed = remember(this.#regions, key, this.#regions.get(key) ?? [], REMEMBERED_REGIONS);
    return this.#find({
      isWanted: (_id, behindId) => isInRegion(behindId),
      start: nearestCheckpoint(passed, offset),
      offset,
      limit,
      onCheckpoint: (checkpoint) => {
        const known = passed.at(-1)?.byteOffset ?? 0;
        if (checkpoint.byteOffset >= known + REGION_CHECKPOINT_BYTES) passed.push(checkpoint);
      },
    });
  }

  #startOf(row: number): { byteOffset: number; skip: number } {
    if (row === this.#cursor.descIndex) return { byteOffset: this.#cursor.byteOffset, skip: 0 };
    // Without an index the way begins at the line of column names.
    if (this.#checkpoints.length === 0) return { byteOffset: 0, skip: row + 1 };
    const { rowIndex, byteOffset } = nearestCheckpoint(this.#checkpoints, row);
    return { byteOffset, skip: row - rowIndex };
  }

  async #find({ isWanted, start, offset, limit, onCheckpoint }: Search): Promise<FoundRows> {
    const rows: EntityListRow[] = [];
    if (limit <= 0) return { rows, hasMore: false };
    let found = start.rowIndex;
    await using file = await open(this.#path);
    for await (const block of lineBlocks(file, start.byteOffset, await this.size())) {
      for (const line of block.lines) {
        const id = writtenId(line);
        if (id === undefined || !isWanted(id, line.slice(id.length)) || found++ < offset) continue;
        if (rows.length === limit) return { rows, hasMore: true };
        rows.push(parseEntityLine(line)!);
      }
      onCheckpoint({ rowIndex: found, byteOffset: block.endOffset });
    }
    return { rows, hasMore: false };
  }
}

function regionTest(region: OverlapRegion): (behindId: string) => boolean {
  const isInRegion = makeRegionMatcher(region);
  return eachSources((sources) => isInRegion({ sources }));
}
