import { liveRecordCount } from '../../../shared/batch-summary.ts';
import type { BatchHistoryEntry } from '../../../shared/ipc-contracts/batches.ts';
import type { Profile } from '../../../shared/ipc-contracts/profiles.ts';
import { Turns } from '../../../shared/turns.ts';
import { getUseCaseConfig } from '../../../shared/use-cases.ts';
import { persistence } from '../../persistence/index.ts';
import { storedRecords } from '../../vandrel/batch-files.ts';
import { loadProfileRecordToEntity } from '../../vandrel/batch-reads.ts';
import { DataExportError } from './data-export-error.ts';
import type { ExportItem, ExportSource } from './export-source.ts';

/** The datasets that a profile shows: those from before a change of its use case are left out. */
export function exportedDatasets(profileId: string): { profile: Profile; entries: BatchHistoryEntry[]; total: number } {
  const profile = persistence.listProfiles().find(({ id }) => id === profileId);
  if (!profile) throw new DataExportError('unknown', `Profile ${profileId} not found.`);
  const entries = persistence.listBatches(profileId).filter(({ useCaseId }) => useCaseId === profile.useCaseId);
  const total = entries.reduce((sum, entry) => sum + liveRecordCount(entry), 0);
  return { profile, entries, total };
}

/** Reads the datasets' files, so that no engine has to run. */
export function localSource(profileId: string): ExportSource {
  const { profile, entries, total } = exportedDatasets(profileId);
  return {
    config: getUseCaseConfig(profile.useCaseId),
    total,
    hasDatasets: true,
    counters: { skipped: 0 },
    iterate: () => recordsOf(profileId, entries),
  };
}

async function* recordsOf(profileId: string, entries: readonly BatchHistoryEntry[]): AsyncGenerator<ExportItem> {
  const { perBatch, merged } = await loadProfileRecordToEntity(profileId, entries);
  const entitySizes = new Map<string, number>();
  const turns = new Turns();
  for (const entityId of merged.values()) {
    if (turns.isOver) await turns.next();
    entitySizes.set(entityId, (entitySizes.get(entityId) ?? 0) + 1);
  }
  for (const { id, fileName } of entries) {
    const live = perBatch.get(id);
    for await (const part of storedRecords(profileId, id)) {
      for (const record of part) {
        if (live && !live.has(record.id)) continue;
        const entityId = merged.get(record.id) ?? null;
        const entitySize = (entityId !== null && entitySizes.get(entityId)) || null;
        yield { record, dataset: fileName || id, entityId, entitySize };
      }
    }
  }
}
