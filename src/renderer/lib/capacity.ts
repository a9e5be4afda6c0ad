import { liveRecordCount } from '../../shared/batch-summary.ts';
import type { BatchHistoryEntry } from '../../shared/ipc-contracts/batches.ts';
import { vandrelBridge } from './bridge.ts';

/** The datasets of each profile, by its id. */
export type DatasetsByProfile = ReadonlyMap<string, readonly BatchHistoryEntry[]>;

/** A profile whose list can't be read counts as empty; the others still count. */
export async function readDatasets(profileIds: readonly string[]): Promise<DatasetsByProfile> {
  const { batches } = vandrelBridge();
  return new Map(
    await Promise.all(profileIds.map(async (id) => [id, await batches.list(id).catch(() => [])] as const)),
  );
}

/** What datasets take of the installation's capacity. */
export function liveRecords(datasets: readonly BatchHistoryEntry[]): number {
  return datasets.reduce((sum, dataset) => sum + liveRecordCount(dataset), 0);
}
