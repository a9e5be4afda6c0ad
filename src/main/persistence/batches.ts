import { liveRecordCount } from '../../shared/batch-summary.ts';
import type { BatchHistoryEntry } from '../../shared/ipc-contracts/batches.ts';
import type { ProfileStats } from '../settings.ts';
import type { SettingsStore } from '../store.ts';
import { entryOf, upsertById, withEntry, withoutEntry } from './entries.ts';

export type BatchCounts = Required<Pick<BatchHistoryEntry, 'duplicateGroups' | 'singletons' | 'currentRecords'>>;

const liveRecords = (batches: readonly BatchHistoryEntry[]) =>
  batches.reduce((sum, batch) => sum + liveRecordCount(batch), 0);

/** The imported datasets of each local profile, newest first, and the profiles' statistics. */
export const batchSettings = (store: () => SettingsStore) => {
  const listOf = (profileId: string) => entryOf(store().get('batches'), profileId);
  const saveList = (profileId: string, batches: BatchHistoryEntry[]) =>
    store().set('batches', withEntry(store().get('batches'), profileId, batches));

  return {
    listBatches: (profileId: string) => listOf(profileId) ?? [],

    saveBatch(entry: BatchHistoryEntry): BatchHistoryEntry {
      saveList(entry.profileId, upsertById(listOf(entry.profileId) ?? [], entry, 'start'));
      return entry;
    },

    /** Follows every projection of a batch, most of which change nothing. */
    patchBatchCounts(profileId: string, batchId: string, counts: BatchCounts): void {
      const batches = listOf(profileId);
      const batch = batches?.find(({ id }) => id === batchId);
      if (!batches || !batch) return;
      const { duplicateGroups, singletons, currentRecords } = counts;
      if (
        batch.duplicateGroups === duplicateGroups &&
        batch.singletons === singletons &&
        batch.currentRecords === currentRecords
      )
        return;
      saveList(profileId, upsertById(batches, { ...batch, duplicateGroups, singletons, currentRecords }));
    },

    removeBatch(profileId: string, batchId: string): void {
      const batches = listOf(profileId);
      if (batches)
        saveList(
          profileId,
          batches.filter(({ id }) => id !== batchId),
        );
    },

    clearBatches(profileId: string): void {
      if (listOf(profileId)) store().set('batches', withoutEntry(store().get('batches'), profileId));
    },

    /** What the other profiles hold counts against the installation's capacity. */
    sumRecordsExcept: (profileId: string) =>
      Object.entries(store().get('batches')).reduce(
        (sum, [id, batches]) => (id === profileId ? sum : sum + liveRecords(batches)),
        0,
      ),
    sumRecordsForProfile: (profileId: string) => liveRecords(listOf(profileId) ?? []),

    getProfileStats: (profileId: string): ProfileStats =>
      entryOf(store().get('profileStats'), profileId) ?? { records: 0, entityIds: [] },
    listProfileStats: () => store().get('profileStats'),
    addProfileRecords(profileId: string, added: number): void {
      const all = store().get('profileStats');
      const stats = entryOf(all, profileId) ?? { records: 0, entityIds: [] };
      store().set('profileStats', withEntry(all, profileId, { ...stats, records: stats.records + added }));
    },
    emptyEntityIdLists(profileIds: readonly string[]): void {
      const all = store().get('profileStats');
      store().set(
        'profileStats',
        Object.fromEntries(
          Object.entries(all).map(([id, stats]) => [
            id,
            profileIds.includes(id) ? { records: stats.records, entityIds: [] } : stats,
          ]),
        ),
      );
    },
  };
};
