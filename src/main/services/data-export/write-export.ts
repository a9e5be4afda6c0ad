import type { DataExportResult } from '../../../shared/data-export.ts';
import type { DataExportOptions } from '../../../shared/ipc-contracts/export.ts';
import { Turns } from '../../../shared/turns.ts';
import { DataExportError } from '../../data-export-error.ts';
import { csvLines, jsonLines } from './export-lines.ts';
import type { ExportSink } from './export-sinks.ts';
import type { ExportSource } from './export-source.ts';

export interface WriteOptions {
  signal?: AbortSignal;
  onProgress?: (progress: { recordsWritten: number; totalRecords: number | null }) => void;
  /** Adds the number of records of each entity to CSV files that name the entities. */
  includeEntitySize?: boolean;
}

/** Writes every record of the source into the sink. */
export async function writeExport(
  source: ExportSource,
  options: DataExportOptions,
  sink: ExportSink,
  { signal = new AbortController().signal, onProgress = () => {}, includeEntitySize = false }: WriteOptions,
): Promise<DataExportResult> {
  const lines =
    options.format === 'csv' ? csvLines(source, options, { entitySize: includeEntitySize }) : jsonLines(options);
  const limit = options.limit ?? Number.POSITIVE_INFINITY;
  let totalRecords = options.limit === null ? source.total : Math.min(limit, source.total ?? limit);
  let recordsWritten = 0;
  let truncated = false;
  try {
    await sink.begin(lines.header);
    const turns = new Turns();
    for await (const item of source.iterate(signal)) {
      if (turns.isOver) await turns.next();
      signal.throwIfAborted();
      truncated = recordsWritten === limit;
      if (truncated) break;
      await sink.writeLine(lines.lineOf(item));
      recordsWritten++;
      // An instance may have grown since it was counted.
      if (totalRecords !== null && recordsWritten > totalRecords) totalRecords = null;
      onProgress({ recordsWritten, totalRecords });
    }
    signal.throwIfAborted();
    // A source that was asked for no more than the limit has no record left that could tell.
    truncated ||= recordsWritten === limit && (source.total ?? 0) > limit;
    await sink.finish();
  } catch (error) {
    await sink.abort();
    // Whatever the source makes of it: who cancels an export has not seen it fail.
    throw signal.aborted ? new DataExportError('canceled') : error;
  }
  return { files: [...sink.files], recordsWritten, truncated, skippedRecords: source.counters.skipped };
}
