import { CsvRowSplitter, splitCsvLine } from '../../../shared/csv-rows.ts';
import { isObject } from '../../../shared/is-object.ts';
import type { Record as StoredRecord } from '../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { AthenaError, openAthenaResult } from '../../external/analytics-result.ts';
import { log } from '../../logger.ts';
import { parsedJson } from '../../parsed-json.ts';
import type { ExportItem, ExportSource } from './export-source.ts';
import type { QueriedInstance } from './queried-instance.ts';

/** Reads the records while they are downloaded. */
export function instanceSource(instance: QueriedInstance): ExportSource {
  const { config, total } = instance;
  const counters = { skipped: 0 };
  return {
    config,
    total,
    hasDatasets: false,
    counters,
    iterate: (signal) => recordsOf(instance, signal, counters),
  };
}

async function* recordsOf(
  { instanceId, config, hasEntityIds, downloadURL }: QueriedInstance,
  signal: AbortSignal,
  counters: { skipped: number },
): AsyncGenerator<ExportItem> {
  const renamed = renaming(config);
  for await (const rows of dataRows(await openAthenaResult(downloadURL, signal))) {
    for (const row of rows) {
      const [entityId = '', data] = hasEntityIds ? splitCsvLine(row) : ['', ...splitCsvLine(row)];
      if (!data) continue;
      const record = parsedJson(data);
      if (isObject(record)) {
        yield { record: renamed(record) as StoredRecord, dataset: null, entityId: entityId || null, entitySize: null };
      } else {
        counters.skipped++;
      }
    }
  }
  if (counters.skipped > 0) log.warn(`[external] ${counters.skipped} record(s) of ${instanceId} were unreadable`);
}

/**
 * Without the line of column names. It fails where there is none: a proxy on the way may have answered with a page of its
 * own, or with nothing, and an export without records would take the place of an earlier one.
 */
async function* dataRows(bytes: ReadableStream<Uint8Array>): AsyncGenerator<string[]> {
  const splitter = new CsvRowSplitter();
  const decoder = new TextDecoder();
  let isHeaderRead = false;
  function behindHeader(rows: string[]): string[] {
    const [header] = rows;
    if (isHeaderRead || header === undefined) return rows;
    if (splitCsvLine(header).at(-1) !== 'data') throw new AthenaError('sql-failed');
    isHeaderRead = true;
    return rows.slice(1);
  }
  for await (const chunk of bytes) {
    yield behindHeader(splitter.push(decoder.decode(chunk, { stream: true })));
  }
  const last = splitter.flush();
  if (last !== undefined) yield behindHeader([last]);
  if (!isHeaderRead) throw new AthenaError('sql-failed');
}

/** The instance has its own names for some fields. All columns, and whoever imports the files, go by ours. */
function renaming({ fields }: SchemaConfig): (record: { [field: string]: unknown }) => object {
  const renamed = fields.flatMap(({ id, queryField }) => (queryField === undefined ? [] : [[queryField, id] as const]));
  if (renamed.length === 0) return (record) => record;
  // A field that has our name and means something else takes the name that is free now.
  const names = new Map([...renamed.map(([name, id]) => [id, name] as const), ...renamed]);
  return (record) =>
    Object.fromEntries(Object.entries(record).map(([name, value]) => [names.get(name) ?? name, value]));
}
