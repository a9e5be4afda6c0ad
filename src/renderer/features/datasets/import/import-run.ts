import type { FileProfile } from '../../../../shared/file-profile.ts';
import type { ColumnMapping, UnreadTimes } from '../../../../shared/ipc-contracts/common.ts';
import type { ExternalSubmitResult } from '../../../../shared/ipc-contracts/external.ts';
import type { BatchImportProgress } from '../../../datasets/run-batch-import.ts';
import { ipcErrorMessage } from '../../../lib/ipc-error-message.ts';
import { KeyedStore } from '../../../lib/keyed-store.ts';
import { tellTabsAtWork } from '../../workspace/tabs-at-work.ts';

export type ImportTabState =
  | { step: 'upload' }
  /** With the mapping as soon as the user has changed it. */
  | { step: 'mapping'; file: FileProfile; mapping?: ColumnMapping }
  | { step: 'running'; run: ImportRun };

export interface ImportRun {
  id: string;
  progress: BatchImportProgress;
  /** What became of it, or the first record that was refused. */
  error: string | null;
  hasFailed: boolean;
  /** The external instance that the records go to, whatever is connected meanwhile. */
  destination: string | null;
  /** The instance has taken records. It resolves them by itself. */
  isSubmitted: boolean;
  unreadTimes?: UnreadTimes | undefined;
}

/**
 * By tab id. The views go away with every visit to another page, and when the engine stops: the run goes on, and its
 * failure has to be there when they come back.
 */
export const importTabs = new KeyedStore<ImportTabState>({ step: 'upload' });
tellTabsAtWork((tabId) => importTabs.get(tabId).step !== 'upload');

const NOT_BEGUN: BatchImportProgress = {
  phase: 'parsing',
  totalRecords: 0,
  recordsAdded: 0,
  recordsFailed: 0,
  recordsSkipped: 0,
  finalizingEtaMinutes: null,
};

/** One run of a tab. It shows nothing any more once the tab has gone on to something else. */
export function startRun(tabId: string, destination: string | null) {
  const id = crypto.randomUUID();
  const begun: ImportRun = { id, progress: NOT_BEGUN, error: null, hasFailed: false, destination, isSubmitted: false };
  importTabs.set(tabId, { step: 'running', run: begun });
  const shownRun = () => {
    const state = importTabs.get(tabId);
    return state.step === 'running' && state.run.id === id ? state.run : null;
  };
  const show = (change: Partial<ImportRun>) => {
    const run = shownRun();
    if (run) importTabs.set(tabId, { step: 'running', run: { ...run, ...change } });
  };
  return {
    show,
    /** All is joined, while another profile is active. */
    showEnd: () => {
      const run = shownRun();
      if (!run) return;
      const progress = { ...run.progress, phase: 'submitting' as const, finalizingEtaMinutes: null };
      show({ progress, error: null, hasFailed: false });
    },
    /** Nothing is left of it. */
    forget: () => {
      if (shownRun()) importTabs.set(tabId, { step: 'upload' });
    },
    showFailure: (error: unknown, otherwise = '') =>
      show({ error: ipcErrorMessage(error) || otherwise, hasFailed: true }),
    showSubmitted: ({ total, added, failed, firstError, unreadTimes, isCutOff = false }: ExternalSubmitResult) =>
      show({
        progress: {
          ...NOT_BEGUN,
          phase: 'submitting',
          totalRecords: total,
          recordsAdded: added,
          recordsFailed: failed,
        },
        error: firstError ?? null,
        hasFailed: isCutOff || added === 0,
        isSubmitted: added > 0,
        unreadTimes,
      }),
    isShown: () => shownRun() !== null,
  };
}
