/*
 * Saves a run to a file through the main process, and wraps the JSON case in a hook that holds its
 * progress and its error. The rows are asked for before the save, so a run that can't be had fails
 * first.
 */
import { useState } from 'react';
import type { BatchSearchMetadata } from '../../../shared/batch-search.ts';
import type { BatchSearchSave } from '../../../shared/ipc-contracts/screening.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ipcErrorMessage } from '../../lib/ipc-error-message.ts';
import { track } from '../../lib/track.ts';
import { askOfRun } from './held-run.ts';

/** Has the main process write a whole run where the user wants it. */
export async function saveRunFile(run: BatchSearchMetadata, format: BatchSearchSave['format']): Promise<void> {
  const { runId } = run;
  const { batchSearch } = vandrelBridge();
  await askOfRun(run, () => batchSearch.rows({ runId, offset: 0, limit: 1 })); // it is there before the user is asked
  const path = await batchSearch.save(runId, format);
  // Without a path nothing counts as exported, and the caller sees no error either.
  if (path !== null) track('Batch Search Exported', { format });
}

/**
 * A failed save doesn't reject: its message lands in `error`, which the next attempt clears.
 * `isSaving` goes back to false either way.
 */
export function useJsonExport(run: BatchSearchMetadata) {
  const [isSaving, setIsSaving] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const save = async () => {
    setIsSaving(true);
    setError(null);
    try {
      await saveRunFile(run, 'json');
    } catch (failure) {
      setError(ipcErrorMessage(failure));
    } finally {
      setIsSaving(false);
    }
  };
  return { isSaving, error, save };
}

export type JsonExport = ReturnType<typeof useJsonExport>;
