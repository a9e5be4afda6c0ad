import { join } from 'node:path';
import { writeAtomic } from '../write-atomic.ts';
import { jsonParts, jsonPieces, mapMembers } from './json-parts.ts';
import { defaultDataDir } from './profile-dirs.ts';

/** The entity that a record belongs to, and when that was learnt. Records of one event share it. */
export interface RecordIndexEntry {
  readonly entityId: string;
  readonly ts: string;
  /** `ts` as a number, which every event compares. */
  readonly time: number;
}

/** Milliseconds since the epoch; 0, before all others, for a text that is no time. */
export function tsMillis(ts: string): number {
  return Date.parse(ts) || 0;
}

export function recordIndexPath(profileId: string): string {
  return join(defaultDataDir(profileId), 'record-index.json');
}

/** By record id. The file holds `{"record": ["entity", "time"], …}`; members of another form are left out. */
export async function readRecordIndex(profileId: string): Promise<Map<string, RecordIndexEntry>> {
  const entries = new Map<string, RecordIndexEntry>();
  for await (const part of jsonParts<object>(recordIndexPath(profileId))) {
    for (const [recordId, entry] of Object.entries(part)) {
      const [entityId, ts] = Array.isArray(entry) ? entry : [];
      if (typeof entityId === 'string' && typeof ts === 'string') {
        entries.set(recordId, { entityId, ts, time: tsMillis(ts) });
      }
    }
  }
  return entries;
}

export async function writeRecordIndex(
  profileId: string,
  entries: ReadonlyMap<string, RecordIndexEntry>,
): Promise<void> {
  const stored = entries.entries().map(([recordId, { entityId, ts }]) => [recordId, [entityId, ts]] as const);
  await writeAtomic(recordIndexPath(profileId), jsonPieces('{', mapMembers(stored), '}'));
}
