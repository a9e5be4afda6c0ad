/*
 * Streams the stored records of a local profile's datasets as export items, one dataset after
 * another. The map from record to entity is loaded before the first file is read, and the entity
 * sizes are counted from that same map. Records that were expected but not read are added to the
 * shared counters, which the consumer looks at after the iteration.
 */
import { liveRecordCount } from '../../../shared/batch-summary.ts';
import type { BatchHistoryEntry } from '../../../shared/ipc-contracts/batches.ts';
import { Turns } from '../../../shared/turns.ts';
import { getUseCaseConfig } from '../../../shared/use-cases.ts';
import { log } from '../../logger.ts';
import { storedRecords } from '../../vandrel/datasets/batch-files.ts';
import { loadProfileRecordToEntity } from '../../vandrel/datasets/batch-reads.ts';
import type { ExportItem, ExportSource } from './export-source.ts';
import type { ExportedDatasets } from './exported-datasets.ts';

/** Reads the datasets' files, so that no engine has to run. */
export function localSource({ profileId, useCaseId, entries, total }: ExportedDatasets): ExportSource {
  const counters = { skipped: 0 };
  return {
    config: getUseCaseConfig(useCaseId),
    total,
    hasDatasets: true,
    counters,
    iterate: () => recordsOf(profileId, entries, counters),
  };
}

async function* recordsOf(
  profileId: string,
  entries: readonly BatchHistoryEntry[],
  counters: { skipped: number },
): AsyncGenerator<ExportItem> {
  const { perBatch, merged } = await loadProfileRecordToEntity(profileId, entries);
  const entitySizes = new Map<string, number>();
  const turns = new Turns();
  for (const entityId of merged.values()) {
    if (turns.isOver) await turns.next();
    entitySizes.set(entityId, (entitySizes.get(entityId) ?? 0) + 1);
  }
  for (const entry of entries) {
    const { id, fileName } = entry;
    const live = perBatch.get(id);
    // Goes down with each record yielded: if 10 are live and the file breaks after 7, the 3 left
    // count as skipped.
    let missing = live?.size ?? liveRecordCount(entry);
    try {
      for await (const part of storedRecords(profileId, id)) {
        for (const record of part) {
          if (live && !live.has(record.id)) continue;
          const entityId = merged.get(record.id) ?? null;
          const entitySize = (entityId !== null && entitySizes.get(entityId)) || null;
          missing--;
          yield { record, dataset: fileName || id, entityId, entitySize };
        }
      }
    } catch (error) {
      // One damaged file must not keep all other datasets from being saved elsewhere.
      log.warn(`[data-export] the records of dataset ${id} can't be read`, error);
    }
    // A file with more records than the entry tells makes this negative, which must not lower the
    // count of other datasets. A consumer that stops early never gets here, so unread records
    // aren't skipped ones.
    counters.skipped += Math.max(0, missing);
  }
}
