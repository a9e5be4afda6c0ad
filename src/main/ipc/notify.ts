import type { RuntimeState } from '../../shared/ipc-contracts/profiles.ts';
import { persistence } from '../persistence/index.ts';
import { broadcast } from './broadcast.ts';

/** After every change of the profile lists or of the active profile. */
export function notifyProfilesChanged(): void {
  broadcast('profiles.onChanged', {
    profiles: persistence.listProfiles(),
    unmanagedProfiles: persistence.listUnmanagedProfiles(),
    attachedInstanceIds: persistence.listAttachedInstances(),
    activeProfileId: persistence.getActiveProfileId(),
  });
}

/** After every change of the local engine's state. */
export function notifyRuntimeChanged(state: RuntimeState): void {
  broadcast('runtime.onChanged', state);
}
