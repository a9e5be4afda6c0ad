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
