/*
 * Answers a profile's statistics and adds newly imported records to its count.
 */
import { persistence } from '../persistence/index.ts';
import { profileStatsOf } from '../services/profile-stats.ts';
import type { Registry } from './registry.ts';

export function registerProfileStatsHandlers({ handle }: Registry): void {
  handle('profileStats.get', profileStatsOf);
  handle('profileStats.patch', ({ profileId, recordsAdded }) => {
    // An import may end after its profile has been removed.
    if (persistence.getProfile(profileId)) persistence.addProfileRecords(profileId, recordsAdded);
    // Asked for after the addition, so the answer can include the new records.
    return profileStatsOf(profileId);
  });
}
