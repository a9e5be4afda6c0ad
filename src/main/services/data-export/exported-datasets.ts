import { liveRecordCount } from '../../../shared/batch-summary.ts';
import type { BatchHistoryEntry } from '../../../shared/ipc-contracts/batches.ts';
import type { UseCaseId } from '../../../shared/use-cases.ts';
import { DataExportError } from '../../data-export-error.ts';
import { persistence } from '../../persistence/index.ts';

export interface ExportedDatasets {
  profileId: string;
  useCaseId: UseCaseId;
  entries: readonly BatchHistoryEntry[];
  /** How many records they hold. */
  total: number;
}

/** The datasets that a profile shows: those from before a change of its use case are left out. */
export function exportedDatasets(profileId: string): ExportedDatasets {
  const profile = persistence.getProfile(profileId);
  if (!profile) throw new DataExportError('unknown', `Profile ${profileId} not found.`);
  const { useCaseId } = profile;
  const entries = persistence.listBatches(profileId).filter((entry) => entry.useCaseId === useCaseId);
  const total = entries.reduce((sum, entry) => sum + liveRecordCount(entry), 0);
  return { profileId, useCaseId, entries, total };
}
