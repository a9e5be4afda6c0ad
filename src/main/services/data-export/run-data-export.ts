import type { DataExportPlan, DataExportResult } from '../../../shared/data-export.ts';
import type { DataExportRequest, DataExportSubject } from '../../../shared/ipc-contracts/export.ts';
import { isSaasInstanceId, isUnmanagedProfileId } from '../../../shared/profile-ids.ts';
import { Turns } from '../../../shared/turns.ts';
import { DataExportError } from './data-export-error.ts';
import { csvLines, jsonLines } from './export-lines.ts';
import { type ExportSink, StringSink } from './export-sinks.ts';
import type { ExportSource, QueryState } from './export-source.ts';
import { exportedDatasets, localSource } from './local-source.ts';

export interface ExportRunOptions {
  signal?: AbortSignal;
  onProgress?: (progress: { recordsWritten: number; totalRecords: number | null }) => void;
  onState?: (state: QueryState) => void;
  /** Adds the number of records of each entity to CSV files that name the entities. */
  includeEntitySize?: boolean;
}

/** What an id of any kind stands for. */
export function subjectForProfileId(id: string): DataExportSubject {
  return isSaasInstanceId(id) ? { kind: 'instance', instanceId: id } : { kind: 'profile', profileId: id };
}

/** Local profiles have their records on disk. No instance is ever connected yet, so there is none to ask for its own. */
function localProfileId(subject: DataExportSubject): string {
  const id = subject.kind === 'profile' ? subject.profileId : subject.instanceId;
  if (isUnmanagedProfileId(id)) throw new DataExportError('unmanaged');
  if (subject.kind === 'instance') throw new DataExportError('not-connected');
  return id;
}

async function sourceFor(subject: DataExportSubject): Promise<ExportSource> {
  return localSource(localProfileId(subject));
}

export async function planDataExport(subject: DataExportSubject): Promise<DataExportPlan> {
  try {
    const { entries, total } = exportedDatasets(localProfileId(subject));
    return { available: true, recordCount: total, datasetCount: entries.length };
  } catch (error) {
    if (!(error instanceof DataExportError)) throw error;
    if (error.code !== 'unmanaged' && error.code !== 'not-connected') throw error;
    return { available: false, reason: error.code };
  }
}

/** Writes every record of a profile or an instance into the sink. */
export async function runDataExport(
  { subject, options }: Pick<DataExportRequest, 'subject' | 'options'>,
  sink: ExportSink,
  {
    signal = new AbortController().signal,
    onProgress = () => {},
    onState = () => {},
    includeEntitySize = false,
  }: ExportRunOptions = {},
): Promise<DataExportResult> {
  const source = await sourceFor(subject);
  const lines =
    options.format === 'csv' ? csvLines(source, options, { entitySize: includeEntitySize }) : jsonLines(options);
  const limit = options.limit ?? Number.POSITIVE_INFINITY;
  const totalRecords = options.limit === null ? source.total : Math.min(limit, source.total ?? limit);
  let recordsWritten = 0;
  let truncated = false;
  try {
    await sink.begin(lines.header);
    const turns = new Turns();
    for await (const item of source.iterate(signal, onState)) {
      if (turns.isOver) await turns.next();
      signal.throwIfAborted();
      truncated = recordsWritten === limit;
      if (truncated) break;
      await sink.writeLine(lines.lineOf(item));
      onProgress({ recordsWritten: ++recordsWritten, totalRecords });
    }
    signal.throwIfAborted();
    await sink.finish();
  } catch (error) {
    await sink.abort();
    // Whatever the source makes of it: who cancels an export has not seen it fail.
    throw signal.aborted ? new DataExportError('canceled') : error;
  }
  return { files: [...sink.files], recordsWritten, truncated, skippedRecords: source.counters.skipped };
}

/** All datasets of a local profile as one CSV text. */
export async function exportAllDatasetsCsv(profileId: string): Promise<string> {
  const sink = new StringSink();
  const options = { format: 'csv', enrichEntityId: true, limit: null, recordsPerFile: null } as const;
  await runDataExport({ subject: { kind: 'profile', profileId }, options }, sink, { includeEntitySize: true });
  return sink.text();
}
