import { useQuery } from '@tanstack/react-query';
import { liveRecordCount } from '../../shared/batch-summary.ts';
import type { BatchHistoryEntry } from '../../shared/ipc-contracts/batches.ts';
import { useRefreshAfterEvents } from '../connection/refresh-after-events.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { EACH_VISIT } from '../lib/query-options.ts';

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

/** The live records of all local profiles; what can't be read counts as none. */
export async function fetchCapacityUsed(): Promise<number> {
  const profiles = await vandrelBridge().profiles.list();
  const datasets = await readDatasets(profiles.map(({ id }) => id));
  return [...datasets.values()].reduce((sum, list) => sum + liveRecords(list), 0);
}

const CAPACITY_KEY = 'capacity-used';

/** Null until it is known. It follows the datasets: who is told that there is no room deletes one, and comes back. */
export function useCapacityUsed(): number | null {
  useRefreshAfterEvents(CAPACITY_KEY);
  const { data } = useQuery({
    queryKey: [CAPACITY_KEY],
    queryFn: () => fetchCapacityUsed().catch(() => 0),
    ...EACH_VISIT,
    gcTime: 0, // an old figure could let too many records in
  });
  return data ?? null;
}
