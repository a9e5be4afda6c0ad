import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { jsonParts } from './json-parts.ts';
import { defaultDataDir } from './profile-dirs.ts';

/** The entity that a record belongs to, and when that was learnt. */
export interface RecordIndexEntry {
  entityId: string;
  ts: string;
}

export function recordIndexPath(profileId: string): string {
  return join(defaultDataDir(profileId), 'record-index.json');
}

/** By record id. The file holds `{"record": ["entity", "time"], …}`; members of another form are left out. */
export async function readRecordIndex(profileId: string): Promise<Map<string, RecordIndexEntry>> {
  const entries = new Map<string, RecordIndexEntry>();
  for await (const part of jsonParts(await readFile(recordIndexPath(profileId), 'utf8'))) {
    for (const [recordId, entry] of Object.entries(part)) {
      const [entityId, ts] = Array.isArray(entry) ? entry : [];
      if (typeof entityId === 'string' && typeof ts === 'string') entries.set(recordId, { entityId, ts });
    }
  }
  return entries;
}
