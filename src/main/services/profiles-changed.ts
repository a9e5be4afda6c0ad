import type { ProfilesChangedPayload } from '../../shared/ipc-contracts/profiles.ts';
import { broadcast } from '../broadcast.ts';
import { persistence } from '../persistence/index.ts';

/** After every change of the profile lists or of the active profile. */
export function notifyProfilesChanged(more?: Pick<ProfilesChangedPayload, 'renamedInstance'>): void {
  broadcast('profiles.onChanged', {
    profiles: persistence.listProfiles(),
    unmanagedProfiles: persistence.listUnmanagedProfiles(),
    attachedInstanceIds: persistence.listAttachedInstances(),
    activeProfileId: persistence.getActiveProfileId(),
    ...more,
  });
}
