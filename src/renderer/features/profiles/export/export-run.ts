/*
 * Runs a data export and keeps its state outside any component, in a store keyed by the profile or
 * instance id, so a page that mounts later still finds it. A run goes from 'running', fed by
 * progress events, to 'done' or 'failed' once the call to start settles. A failure of start ends
 * up in the store and resolves to false instead of rejecting.
 */
import type { DataExportProgress, DataExportResult } from '../../../../shared/data-export.ts';
import type { DataExportRequest, DataExportSubject } from '../../../../shared/ipc-contracts/export.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { ipcErrorMessage } from '../../../lib/ipc-error-message.ts';
import { KeyedStore } from '../../../lib/keyed-store.ts';
import { track } from '../../../lib/track.ts';

type Progress = Pick<DataExportProgress, 'phase' | 'recordsWritten' | 'totalRecords' | 'queryState'>;

export type ExportRun =
  | { at: 'idle' }
  | { at: 'running'; runId: string; progress: Progress }
  | { at: 'done'; result: DataExportResult }
  | { at: 'failed'; message: string; isCanceled: boolean };

/** By subject. An export goes on when its page is left, and can still be cancelled by who comes back. */
export const exportRuns = new KeyedStore<ExportRun>({ at: 'idle' });

export const subjectKey = (subject: DataExportSubject) =>
  subject.kind === 'profile' ? subject.profileId : subject.instanceId;

/** Resolves whether everything was written. */
export async function runExport(
  subject: DataExportSubject,
  { totalRecords, ...files }: Omit<DataExportRequest, 'runId' | 'subject'> & { totalRecords: number | null },
): Promise<boolean> {
  const { dataExport } = vandrelBridge();
  const { options } = files;
  const key = subjectKey(subject);
  const runId = crypto.randomUUID();
  let isCanceled = false;
  const show = (progress: Progress) => exportRuns.set(key, { at: 'running', runId, progress });
  show({ phase: 'preparing', recordsWritten: 0, totalRecords });
  // Listens before start is called, so that progress sent early in the run isn't missed.
  const stopFollowing = dataExport.onProgress((progress) => {
    // The listener can hear other runs too, so the id keeps their progress out of this subject's
    // entry.
    if (progress.runId !== runId) return;
    // A cancellation isn't shown as running. It is remembered until start rejects, and then marks
    // the failed state as canceled.
    isCanceled = progress.phase === 'canceled';
    if (progress.phase === 'preparing' || progress.phase === 'writing') show(progress);
  });
  track('Data Export Run', {
    format: options.format,
    enriched: options.enrichEntityId ? 'yes' : 'no',
    split: options.recordsPerFile === null ? 'single' : 'parts',
  });
  try {
    const result = await dataExport.start({ runId, subject, ...files });
    exportRuns.set(key, { at: 'done', result });
    return true;
  } catch (error) {
    exportRuns.set(key, { at: 'failed', message: ipcErrorMessage(error), isCanceled });
    return false;
  } finally {
    stopFollowing();
  }
}
