import { on } from 'node:events';
import { resolve } from 'node:path';
import { Worker } from 'node:worker_threads';
import type { DataExportPlan, DataExportResult } from '../../../shared/data-export.ts';
import { messageOf } from '../../../shared/error-message.ts';
import type { DataExportRequest, DataExportSubject } from '../../../shared/ipc-contracts/export.ts';
import { isSaasInstanceId, isUnmanagedProfileId } from '../../../shared/profile-ids.ts';
import type { WrittenValue } from '../../../shared/wire/value-slices.ts';
import { DataExportError } from '../../data-export-error.ts';
import { fileReader } from '../../file-reader/file-reader.ts';
import { entityStream } from '../../vandrel/entity-stream.ts';
import type { exportText } from './export-text.ts';
import type { ExportJob, ExportMessage, ExportProgress } from './export-thread.ts';
import { type ExportedDatasets, exportedDatasets } from './exported-datasets.ts';
import { type QueryState, queryInstance, recordCountOf, whileConnected } from './queried-instance.ts';

const filesThread = fileReader.knowing<{ exportText: typeof exportText }>();

export interface ExportRunOptions {
  signal: AbortSignal;
  /** Hears how far the query is that an instance has to answer first. */
  onState: (state: QueryState) => void;
  /** Hears of the first record, and then a few times a second. */
  onProgress: (progress: ExportProgress) => void;
}

/** What an id of any kind stands for. */
export function subjectForProfileId(id: string): DataExportSubject {
  return isSaasInstanceId(id) ? { kind: 'instance', instanceId: id } : { kind: 'profile', profileId: id };
}

/** Local profiles have their records on disk. */
function datasetsOf(profileId: string): ExportedDatasets {
  if (isUnmanagedProfileId(profileId)) throw new DataExportError('unmanaged');
  return exportedDatasets(profileId);
}

export async function planDataExport(subject: DataExportSubject): Promise<DataExportPlan> {
  try {
    if (subject.kind === 'instance') {
      return { available: true, recordCount: await recordCountOf(subject.instanceId), datasetCount: null };
    }
    const { entries, total } = datasetsOf(subject.profileId);
    return { available: true, recordCount: total, datasetCount: entries.length };
  } catch (error) {
    if (!(error instanceof DataExportError)) throw error;
    if (error.code !== 'unmanaged' && error.code !== 'not-connected') throw error;
    return { available: false, reason: error.code };
  }
}

/** Which records an import or a deletion has brought or taken a moment ago may not be on disk yet. */
async function writtenDatasetsOf(profileId: string): Promise<ExportedDatasets> {
  const active = await entityStream.getActive(profileId);
  // An index that is still being filled knows less than the disk.
  if (active && entityStream.entityCount(profileId) !== null) await active.projections.project(active.index.batchIds());
  return datasetsOf(profileId);
}

// The build makes one file of the thread and puts it beside that of the main process.
const program = new URL(import.meta.url.endsWith('.ts') ? './export-thread.ts' : './data-export.js', import.meta.url);

/** The files that are being written, by the path that was asked for: two exports would mix their records in one. */
const targets = new Set<string>();

/** Writes every record of a profile or an instance into files of a folder. */
export async function runDataExport(
  { subject, options, targetDir, baseName }: Omit<DataExportRequest, 'runId'>,
  run: ExportRunOptions,
): Promise<DataExportResult> {
  const path = resolve(targetDir, baseName);
  if (targets.has(path)) throw new DataExportError('already-running');
  targets.add(path);
  try {
    return (await exportRecords(subject, { options, target: { folder: targetDir, baseName } }, run)).result;
  } finally {
    targets.delete(path);
  }
}

/** Gives every record of a profile or an instance as one text, which is refused above 50 MB. */
export async function readDataExport(
  { subject, options }: Pick<DataExportRequest, 'subject' | 'options'>,
  run: ExportRunOptions,
): Promise<DataExportResult & { text: string }> {
  const { result, text = '' } = await exportRecords(subject, { options }, run);
  return { ...result, text };
}

type Exported = Extract<ExportMessage, { result: unknown }>;

async function exportRecords(
  subject: DataExportSubject,
  job: Omit<ExportJob, 'records'>,
  { signal, onState, onProgress }: ExportRunOptions,
): Promise<Exported> {
  if (subject.kind === 'profile') {
    return runExportThread({ ...job, records: await writtenDatasetsOf(subject.profileId) }, { signal, onProgress });
  }
  const { instanceId } = subject;
  return whileConnected(instanceId, signal, async (whileWanted) => {
    const records = await queryInstance(instanceId, job.options, { signal: whileWanted, onState });
    return runExportThread({ ...job, records }, { signal: whileWanted, onProgress });
  });
}

async function runExportThread(
  job: ExportJob,
  { signal, onProgress }: Pick<ExportRunOptions, 'signal' | 'onProgress'>,
): Promise<Exported> {
  const thread = new Worker(program, { workerData: job });
  const cancel = () => thread.postMessage('cancel');
  if (signal.aborted) cancel();
  signal.addEventListener('abort', cancel);
  try {
    for await (const [message] of on(thread, 'message', { close: ['exit'] }) as AsyncIterable<[ExportMessage]>) {
      if ('result' in message) return message;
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
  return filesThread.forPage('exportText', await writtenDatasetsOf(profileId), options);
}
