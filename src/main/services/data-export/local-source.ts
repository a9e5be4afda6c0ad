import type { BatchHistoryEntry } from '../../../shared/ipc-contracts/batches.ts';
import { Turns } from '../../../shared/turns.ts';
import { getUseCaseConfig } from '../../../shared/use-cases.ts';
import { storedRecords } from '../../vandrel/batch-files.ts';
import { loadProfileRecordToEntity } from '../../vandrel/batch-reads.ts';
import type { ExportItem, ExportSource } from './export-source.ts';
import type { ExportedDatasets } from './exported-datasets.ts';

/** Reads the datasets' files, so that no engine has to run. */
export function localSource({ profileId, useCaseId, entries, total }: ExportedDatasets): ExportSource {
  return {
    config: getUseCaseConfig(useCaseId),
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
