import { isCutOff, liveRecordCount } from '../../shared/batch-summary.ts';
import type { BatchHistoryEntry } from '../../shared/ipc-contracts/batches.ts';
import type { ProfileStats } from '../settings.ts';
import type { SettingsStore } from '../store.ts';
import { entryOf, upsertById, withEntry, withoutEntry } from './entries.ts';

const COUNTS = ['duplicateGroups', 'singletons', 'currentRecords'] as const;
export type BatchCounts = Required<Pick<BatchHistoryEntry, (typeof COUNTS)[number]>>;

const liveRecords = (batches: readonly BatchHistoryEntry[]) =>
  batches.reduce((sum, batch) => sum + liveRecordCount(batch), 0);

/** The dataset itself where nothing is different. */
function withCounts(batch: BatchHistoryEntry, counts: BatchCounts): BatchHistoryEntry {
  const isChanged = COUNTS.some((count) => batch[count] !== counts[count]);
  const { importState, ...entry } = { ...batch, ...counts };
  if (!importState) return isChanged ? entry : batch;
  // Nobody else counts what has arrived once the import is cut off.
  entry.recordsAdded = Math.max(batch.recordsAdded, counts.currentRecords);
  // All had arrived when the program ended: the engine has joined them since.
  if (importState === 'cut-off' && !isCutOff({ ...entry, importState })) return entry;
  return isChanged ? { ...entry, importState } : batch;
}

/** The imported datasets of each local profile, newest first, and the profiles' statistics. */
export const batchSettings = (store: () => SettingsStore) => {
  /** By id: what became of datasets on a full disk. The next change of their list that can be written has it, too. */
  const unwritten = new Map<string, BatchHistoryEntry>();
  const listOf = (profileId: string) =>
    entryOf(store().get('batches'), profileId)?.map((batch) => unwritten.get(batch.id) ?? batch);
  const saveList = (profileId: string, batches: BatchHistoryEntry[]) => {
    store().set('batches', withEntry(store().get('batches'), profileId, batches));
    for (const { id } of batches) unwritten.delete(id);
  };
  /** How its records are grouped is counted here alone: an import that is saved again doesn't know it. */
  const withKnownGroups = (entry: BatchHistoryEntry): BatchHistoryEntry => {
    const known = listOf(entry.profileId)?.find(({ id }) => id === entry.id) ?? entry;
    return { ...entry, duplicateGroups: known.duplicateGroups, singletons: known.singletons };
  };

  return {
    listBatches: (profileId: string) => listOf(profileId) ?? [],

    saveBatch(entry: BatchHistoryEntry): BatchHistoryEntry {
      const saved = withKnownGroups(entry);
      saveList(entry.profileId, upsertById(listOf(entry.profileId) ?? [], saved, 'start'));
      return saved;
    },

    /** For a listed dataset that can't be saved now: what is new of it holds all the same. */
    holdBatch(entry: BatchHistoryEntry): BatchHistoryEntry {
      const held = withKnownGroups(entry);
      unwritten.set(entry.id, held);
      return held;
    },

    /** By batch. Follows every projection, most of which change nothing. Holds also if it can't be written. */
    patchBatchCounts(profileId: string, counts: ReadonlyMap<string, BatchCounts>): void {
      const batches = listOf(profileId) ?? [];
      for (const batch of batches) {
        const patch = counts.get(batch.id);
        const patched = patch ? withCounts(batch, patch) : batch;
        if (patched !== batch) unwritten.set(batch.id, patched);
      }
      if (batches.some(({ id }) => unwritten.has(id))) saveList(profileId, listOf(profileId) ?? []);
    },

    /**
     * For when nobody is left who would bring the rest of the records of imports that had begun by then. Holds also if it
     * can't be written: the next start says the same.
     */
    cutOffImports(begunBy: number): void {
      const cutOff = Object.keys(store().get('batches'))
        .flatMap((profileId) => listOf(profileId) ?? [])
        .filter(({ importState, startedAt }) => importState === 'running' && startedAt <= begunBy);
      for (const batch of cutOff) unwritten.set(batch.id, { ...batch, importState: 'cut-off' });
      for (const profileId of new Set(cutOff.map((batch) => batch.profileId))) {
        saveList(profileId, listOf(profileId) ?? []);
      }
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
