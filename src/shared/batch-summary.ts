import type { BatchHistoryEntry } from './ipc-contracts/batches.ts';

/** The records that a batch still contributes: fewer than it imported once some were removed from the engine. */
export function liveRecordCount(entry: { currentRecords?: number | undefined; totalRecords: number }): number {
  return entry.currentRecords ?? entry.totalRecords;
}

type ImportCounts = Pick<BatchHistoryEntry, 'importState' | 'totalRecords' | 'recordsAdded' | 'recordsFailed'>;

/**
 * Whether some records of a file never came, so that its dataset has to go before it is imported again. The program may also
 * have ended when all were there: until the engine has joined them, only the counts tell.
 */
export function isCutOff(entry: ImportCounts): boolean {
  return entry.importState === 'cut-off' && missedRecordCount(entry) > entry.recordsFailed;
}

/** Whether the dataset holds some of that file's records: importing it again would double them. */
export function isCutOffImportOf(
  entry: ImportCounts & Pick<BatchHistoryEntry, 'fileName' | 'fileSize'>,
  fileName: string,
  fileSize: number | null,
): boolean {
  return isCutOff(entry) && entry.fileName === fileName && entry.fileSize === fileSize;
}

/** The records that never came: refused ones, and those whose turn was still to come when the import was cut off. */
export function missedRecordCount(entry: {
  totalRecords: number;
  recordsAdded: number;
  recordsFailed: number;
}): number {
  return Math.max(entry.recordsFailed, entry.totalRecords - entry.recordsAdded);
}

export interface EntitySizeSummary {
  /** Entities that merged several records. */
  duplicateGroups: number;
  /** Entities of one record. */
  singletons: number;
}

export function summarizeEntitySizes(entities: Iterable<{ records: readonly unknown[] }>): EntitySizeSummary {
  return summarizeSizes(Array.from(entities, ({ records }) => records.length));
}

/** For callers that know only how many records each entity has. */
export function summarizeSizes(sizes: Iterable<number>): EntitySizeSummary {
  let duplicateGroups = 0;
  let singletons = 0;
  for (const size of sizes) {
    if (size > 1) duplicateGroups++;
    else if (size === 1) singletons++;
  }
  return { duplicateGroups, singletons };
}

/** The number of records of each entity, from the entity of each record. */
export function countEntitySizes(entityByRecord: ReadonlyMap<string, string>): Map<string, number> {
  const sizes = new Map<string, number>();
  for (const entityId of entityByRecord.values()) sizes.set(entityId, (sizes.get(entityId) ?? 0) + 1);
  return sizes;
}

/** One text for one search, in whatever order its fields were filled in. */
export function searchKey(params: object): string {
  return JSON.stringify(withSortedMembers(params));
}

function withSortedMembers(value: unknown): unknown {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return value;
  const members = Object.entries(value).sort(([a], [b]) => a.localeCompare(b));
  return Object.fromEntries(members.map(([name, member]) => [name, withSortedMembers(member)]));
}
