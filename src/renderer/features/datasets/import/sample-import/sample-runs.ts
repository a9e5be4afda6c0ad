/*
 * Imports a use case's sample files into a profile, one after the other, and publishes the state
 * of each file in a store that views can follow. ensureSampleRun guards against a second run,
 * lists the files, marks those that a complete dataset holds already and imports the rest. For
 * each of these, remains of a broken-off import are deleted first, then the file goes through the
 * common batch import with a proposed mapping. forgetOutdatedRun drops a finished run so that a
 * new one can begin.
 */
import i18next from 'i18next';
import { isCutOff } from '../../../../../shared/batch-summary.ts';
import type { BatchHistoryEntry } from '../../../../../shared/ipc-contracts/batches.ts';
import type { SampleFile } from '../../../../../shared/ipc-contracts/files.ts';
import { proposedMapping } from '../../../../../shared/proposed-mapping.ts';
import type { UseCaseConfig, UseCaseId } from '../../../../../shared/use-cases.ts';
import type { BulkEngine } from '../../../../connection/bulk-engine.ts';
import { deleteBatchRecords, loadBatchRecordIDs } from '../../../../datasets/delete-batch-records.ts';
import { type BatchImportProgress, runBatchImport } from '../../../../datasets/run-batch-import.ts';
import { vandrelBridge } from '../../../../lib/bridge.ts';
import { ipcErrorMessage } from '../../../../lib/ipc-error-message.ts';
import { KeyedStore } from '../../../../lib/keyed-store.ts';

export interface SampleFileState {
  fileName: string;
  absPath: string;
  status: 'queued' | 'running' | 'done' | 'already-imported' | 'failed';
  /**
   * Null unless the file is running.
   */
  phase: BatchImportProgress['phase'] | null;
  totalRecords: number;
  recordsAdded: number;
  recordsFailed: number;
  /** The dataset that holds it. */
  batchId?: string;
  /**
   * For a failed file what ended the import; for one that is done, the first error the import
   * reported, if any.
   */
  error?: string | undefined;
}

export interface SampleRunState {
  files: readonly SampleFileState[];
  /**
   * Set when the files can't be listed or there are none. The list is empty then, so the next
   * ensureSampleRun tries again.
   */
  loadError: string | null;
  inProgress: boolean;
}

/** By profile id. A run goes on when its tab is closed, and is found again by the next one. */
export const sampleRuns = new KeyedStore<SampleRunState>({ files: [], loadError: null, inProgress: false });

export interface SampleImport {
  profileId: string;
  useCaseId: UseCaseId;
  config: UseCaseConfig;
  /**
   * Runs a job with the bulk engine and passes on its result; deletions and imports here both go
   * through it.
   */
  bulkWork: <Result>(job: (engine: BulkEngine) => Promise<Result>) => Promise<Result>;
}

const HAS_ENDED: ReadonlySet<SampleFileState['status']> = new Set(['done', 'already-imported', 'failed']);

/**
 * The check for length is needed because every() is true for an empty list, and a run that never
 * began would count as done.
 */
export const isSampleRunDone = ({ inProgress, files }: SampleRunState) =>
  !inProgress && files.length > 0 && files.every(({ status }) => HAS_ENDED.has(status));

/**
 * The store can't replace this set: its list stays empty until the files are listed, and a second
 * call in that time would begin a second run.
 */
const underWay = new Set<string>();

/** Imports the use case's sample files into the profile, unless that runs or has been done since the page opened. */
export async function ensureSampleRun(sample: SampleImport): Promise<void> {
  const { profileId } = sample;
  if (underWay.has(profileId) || sampleRuns.get(profileId).files.length > 0) return;
  underWay.add(profileId);
  try {
    await importSamples(sample);
  } finally {
    // Done after a failure as well, or the profile could never be imported into again while the
    // page lives.
    underWay.delete(profileId);
    // Reads the state afresh to keep the files and the error that the run has left there.
    sampleRuns.set(profileId, { ...sampleRuns.get(profileId), inProgress: false });
  }
}

/** Lets another run begin where the last one has failed in part, or its datasets have been deleted; tells whether so. */
export async function forgetOutdatedRun(profileId: string): Promise<boolean> {
  const run = sampleRuns.get(profileId);
  if (!isSampleRunDone(run)) return false;
  const datasets = new Set((await vandrelBridge().batches.list(profileId)).map(({ id }) => id));
  // A failed file has no batchId, so one is enough to make the run outdated, as is one dataset
  // that is gone.
  if (run.files.every(({ batchId }) => batchId !== undefined && datasets.has(batchId))) return false;
  sampleRuns.forget(profileId);
  return true;
}

async function importSamples(sample: SampleImport): Promise<void> {
  const { profileId, useCaseId } = sample;
  const { sampleData, batches } = vandrelBridge();
  // Ends the run before any file is shown; the empty list leaves the way open for another try.
  const fail = (loadError: string) => sampleRuns.set(profileId, { files: [], loadError, inProgress: false });
  let listed: SampleFile[];
  try {
    listed = await sampleData.listFiles(useCaseId);
  } catch (error) {
    return fail(ipcErrorMessage(error) || i18next.t('batch.sampleRunner.manifestError'));
  }
  if (listed.length === 0) return fail(i18next.t('batch.sampleRunner.noFiles'));

  // An unreadable history doesn't stop the run, but then no file is recognized as imported already
  // and all of them are queued.
  const datasets = await batches.list(profileId).catch((error): BatchHistoryEntry[] => {
    console.error('[sample-import] failed to read batch history, will not dedupe', error);
    return [];
  });
  const files = listed.map((file) => firstState(file, datasets));
  // Published before the first import, so that the whole list is visible with the waiting files as
  // queued.
  sampleRuns.set(profileId, { files, loadError: null, inProgress: true });
  // Strictly in turn. importSample turns its errors into a 'failed' state, so one bad file doesn't
  // keep the next from its import.
  for (const file of files) if (file.status === 'queued') await importSample(sample, file);
}

function firstState({ name, absPath }: SampleFile, datasets: readonly BatchHistoryEntry[]): SampleFileState {
  const file = { fileName: name, absPath, phase: null };
  // Matches by file name alone. A cut-off dataset doesn't count, which leaves the file queued to
  // be imported whole.
  const dataset = datasets.find((one) => one.fileName === name && !isCutOff(one));
  if (!dataset) return { ...file, status: 'queued', totalRecords: 0, recordsAdded: 0, recordsFailed: 0 };
  const { id: batchId, totalRecords, recordsAdded, recordsFailed } = dataset;
  return { ...file, status: 'already-imported', totalRecords, recordsAdded, recordsFailed, batchId };
}

async function importSample(sample: SampleImport, { fileName, absPath }: SampleFileState): Promise<void> {
  const { profileId, useCaseId, config, bulkWork } = sample;
  // Takes the run from the store each time and replaces one file, found by its path. Working on
  // the passed-in state instead would undo earlier changes.
  const show = (change: Partial<SampleFileState>) => {
    const run = sampleRuns.get(profileId);
    const files = run.files.map((file) => (file.absPath === absPath ? { ...file, ...change } : file));
    sampleRuns.set(profileId, { ...run, files });
  };
  show({ status: 'running', phase: 'parsing' });
  try {
    // Inside the try: if the remains can't be removed, the file is marked as failed and not
    // imported on top of them.
    await removeCutOff(sample, fileName);
    const header = await vandrelBridge().fs.readFileHeader(absPath);
    const { totalRecords, recordsAdded, recordsFailed, batchId, firstError } = await bulkWork((engine) =>
      runBatchImport({
        engine,
        profileId,
        useCaseId,
        sourceFilePath: absPath,
        columnMapping: proposedMapping(header, config, 'import'),
        fileName,
        // Passes on phase and counts only; the status stays 'running' until the import has
        // returned.
        onProgress: ({ phase, totalRecords, recordsAdded, recordsFailed }) =>
          show({ phase, totalRecords, recordsAdded, recordsFailed }),
      }),
    );
    show({ status: 'done', phase: null, totalRecords, recordsAdded, recordsFailed, batchId, error: firstError });
  } catch (error) {
    const message = ipcErrorMessage(error) || i18next.t('batch.sampleRunner.unknownError');
    // Counts reported before the failure stay in the state, since only the named fields change.
    show({ status: 'failed', phase: null, error: message });
  }
}

/** What arrived of the file before would be there twice. */
async function removeCutOff({ profileId, bulkWork }: SampleImport, fileName: string): Promise<void> {
  // Lists the datasets anew and goes through all of them, as a file may have been broken off more
  // than once.
  for (const dataset of await vandrelBridge().batches.list(profileId)) {
    if (dataset.fileName !== fileName || !isCutOff(dataset)) continue;
    await bulkWork(async (engine) => {
      // The ids have to be loaded before the deletion, which takes them as its input.
      const records = await loadBatchRecordIDs(engine, profileId, dataset);
      await deleteBatchRecords({ engine, profileId, batchId: dataset.id, ...records });
    });
  }
}
