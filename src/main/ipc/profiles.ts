/*
 * Lists, saves, applies and removes profiles; reads go to persistence, changes to the profiles
 * service.
 */
import { persistence } from '../persistence/index.ts';
import { applyProfileDraft, removeProfile, upsertProfile } from '../services/profiles.ts';
import type { Registry } from './registry.ts';

export function registerProfileHandlers({ handle }: Registry): void {
  handle('profiles.list', persistence.listProfiles);
  handle('profiles.activeId', persistence.getActiveProfileId);
  handle('profiles.upsert', upsertProfile);
  // Asks the service not to wait for the activation.
  handle('profiles.apply', (draft) => applyProfileDraft(draft, { awaitActivation: false }));
  handle('profiles.remove', async ({ id }) => {
    // A failed removal rejects the call, so ok is never false.
    await removeProfile(id);
    return { ok: true };
  });
}
