import { on } from 'node:events';
import { Worker } from 'node:worker_threads';
import type { DataExportPlan, DataExportResult } from '../../../shared/data-export.ts';
import { messageOf } from '../../../shared/error-message.ts';
import { datasetsExportName } from '../../../shared/export-filenames.ts';
import type { DataExportRequest, DataExportSubject } from '../../../shared/ipc-contracts/export.ts';
import { isSaasInstanceId, isUnmanagedProfileId } from '../../../shared/profile-ids.ts';
import type { WrittenValue } from '../../../shared/wire/value-slices.ts';
import { fileReader } from '../../file-reader/file-reader.ts';
import { DataExportError } from './data-export-error.ts';
import type { exportText } from './export-text.ts';
import type { ExportJob, ExportMessage, ExportProgress } from './export-thread.ts';
import { exportedDatasets } from './exported-datasets.ts';

const filesThread = fileReader.knowing<{ exportText: typeof exportText }>();

export interface ExportRunOptions {
  signal: AbortSignal;
  /** Hears of the first record, and then a few times a second. */
  onProgress: (progress: ExportProgress) => void;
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

// The build makes one file of the thread and puts it beside that of the main process.
const program = new URL(import.meta.url.endsWith('.ts') ? './export-thread.ts' : './data-export.js', import.meta.url);

/** Writes every record of a profile into files of a folder. */
export async function runDataExport(
  { subject, options, targetDir, baseName = datasetsExportName(options.format) }: Omit<DataExportRequest, 'runId'>,
  { signal, onProgress }: ExportRunOptions,
): Promise<DataExportResult> {
  const job: ExportJob = { datasets: exportedDatasets(localProfileId(subject)), options, folder: targetDir, baseName };
  const thread = new Worker(program, { workerData: job });
  const cancel = () => thread.postMessage('cancel');
  if (signal.aborted) cancel();
  signal.addEventListener('abort', cancel);
  try {
    for await (const [message] of on(thread, 'message', { close: ['exit'] }) as AsyncIterable<[ExportMessage]>) {
      if ('result' in message) return message.result;
      if ('progress' in message) {
        onProgress(message.progress);
      } else {
        const { failure, code, files } = message;
        throw new DataExportError(code, messageOf(failure), { files, cause: failure });
      }
    }
    throw new DataExportError('unknown');
  } finally {
    signal.removeEventListener('abort', cancel);
    await thread.terminate();
  }
}

/** All datasets of a local profile as one CSV text, for the page. */
export async function exportAllDatasetsCsv(profileId: string): Promise<WrittenValue<string>> {
  const options = { format: 'csv', enrichEntityId: true, limit: null, recordsPerFile: null } as const;
  return filesThread.forPage('exportText', exportedDatasets(profileId), options);
}
