import { parentPort, workerData } from 'node:worker_threads';
import type { DataExportErrorCode, DataExportResult } from '../../../shared/data-export.ts';
import type { DataExportOptions } from '../../../shared/ipc-contracts/export.ts';
import { thinned } from '../../../shared/thinned.ts';
import { DataExportError } from '../../data-export-error.ts';
import { FilePartSink, StringSink } from './export-sinks.ts';
import { type ExportedRecords, sourceOf } from './exported-records.ts';
import { writeExport } from './write-export.ts';

// The entities of 100,000 records take so much memory that clearing it up alone would hold the main process up. This
// thread does one export, and ends.

export interface ExportJob {
  records: ExportedRecords;
  options: DataExportOptions;
  /** Left out, the export comes back as one text. */
  target?: { folder: string; baseName: string };
}

export interface ExportProgress {
  recordsWritten: number;
  totalRecords: number | null;
  /** The paths of the files that are finished. */
  files: readonly string[];
  currentFile: string | null;
}

/** Any number of the first kind, and one of the others. */
export type ExportMessage =
  | { progress: ExportProgress }
  | { result: DataExportResult; text?: string }
  | { failure: unknown; code: DataExportErrorCode; files: readonly string[] };

const PROGRESS_MS = 250;

const { records, options, target } = workerData as ExportJob;
const tell = (message: ExportMessage) => parentPort!.postMessage(message);
const cancel = new AbortController();
parentPort!.once('message', () => cancel.abort());

const sink = target ? new FilePartSink(target.folder, target.baseName, options.recordsPerFile) : new StringSink();
try {
  const result = await writeExport(sourceOf(records), options, sink, {
    signal: cancel.signal,
    onProgress: thinned(PROGRESS_MS, (progress) =>
      tell({ progress: { ...progress, files: sink.files, currentFile: sink.currentFile } }),
    ),
  });
  tell({ result, ...(sink instanceof StringSink && { text: sink.text() }) });
} catch (error) {
  const code = error instanceof DataExportError ? error.code : 'unknown';
  tell({ failure: error, code, files: sink.files });
}
