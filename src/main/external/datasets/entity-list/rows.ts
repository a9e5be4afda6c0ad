import { splitCsvLine, stripCr } from '../../../../shared/csv-rows.ts';
import type { CountBySource, EntityListRow } from '../../../../shared/external-datasets.ts';
import { isObject } from '../../../../shared/is-object.ts';
import { parsedJson } from '../../../parsed-json.ts';

/** Where a row begins in the file. The line of column names is no row. */
export interface EntityListCheckpoint {
  rowIndex: number;
  byteOffset: number;
}

/** Nothing for the line of column names and for one without an id. */
export function parseEntityLine(line: string): EntityListRow | undefined {
  const [entityId, size = '', cell] = splitCsvLine(stripCr(line));
  if (!entityId || entityId === 'entity_id') return undefined;
  const sources = parseSourcesCell(cell);
  return { entityId, size: leadingInteger(size), ...(sources && { sources }) };
}

const NO_IDS = ['', '\r', '""', 'entity_id', '"entity_id"'];

/** The id with its quotes, at a tenth of the cost of the whole row; nothing where there is no row. */
export function writtenId(line: string): string | undefined {
  let end = line.indexOf(',');
  if (line.startsWith('"')) {
    end = line.indexOf('"', 1) + 1;
    while (end > 0 && line[end] === '"') end = line.indexOf('"', end + 1) + 1;
  }
  const id = end > 0 ? line.slice(0, end) : line;
  return NO_IDS.includes(id) ? undefined : id;
}

const MOST_REMEMBERED = 10_000;

/**
 * Reads the sources of many lines. Most entities are small, so that what is behind their ids repeats: `read` is asked
 * once for the same.
 */
export function eachSources<T>(read: (sources: CountBySource | undefined) => T): (behindId: string) => T {
  const answers = new Map<string, T>();
  return (behindId) => {
    if (answers.has(behindId)) return answers.get(behindId)!;
    const answer = read(parseSourcesCell(splitCsvLine(stripCr(behindId))[2]));
    // A copy: a part of a text holds all of it in memory.
    if (answers.size < MOST_REMEMBERED) answers.set(Buffer.from(behindId).toString(), answer);
    return answer;
  };
}

export function parseSourcesCell(cell: string | undefined): CountBySource | undefined {
  const counts = cell ? parsedJson(cell) : undefined;
  const entries = isObject(counts) ? Object.entries(counts) : [];
  if (entries.length === 0) return undefined;
  return Object.fromEntries(
    entries.map(([source, count]) => [source, typeof count === 'number' ? count : leadingInteger(String(count))]),
  );
}

function leadingInteger(text: string): number {
  return Number.parseInt(text, 10) || 0;
}

/** In the order of their names. What has no source stands under an empty name, which is none. */
export function entitySourceSet({ sources = {} }: Pick<EntityListRow, 'sources'>): string[] {
  return Object.keys(sources)
    .filter((source) => source !== '')
    .sort();
}
