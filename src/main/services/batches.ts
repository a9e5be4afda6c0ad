import { rm } from 'node:fs/promises';
import { persistence } from '../persistence/index.ts';
import { batchesDir } from '../vandrel/profile-dirs.ts';

/** Forgets all datasets of a profile that is being deleted; its engine has stopped by then. */
export async function wipeBatchesForProfile(profileId: string): Promise<void> {
  const folder = batchesDir(profileId);
  persistence.clearBatches(profileId);
  await rm(folder, { recursive: true, force: true, maxRetries: 3 });
}
