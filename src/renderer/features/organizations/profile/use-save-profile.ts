import { useMutation } from '@tanstack/react-query';
import type { FeatureFlagChange, InstanceLocation } from '../../../../shared/ipc-contracts/cloud-account.ts';
import type { ProfileAccessUpdate } from '../access-changes.ts';
import {
  useRenameOrganizationProfile,
  useSetInstanceFeatureFlags,
  useSetInstanceLocation,
  useSetInstanceProtection,
  useUpdateProfileAccess,
} from '../mutations.ts';

/** What a save sends: null and empty lists stand for what stays as it is. */
export interface ProfileChanges {
  name: string | null;
  flags: FeatureFlagChange[];
  location: InstanceLocation | null;
  isProtected: boolean | null;
  access: ProfileAccessUpdate[];
}

export function hasProfileChanges({ name, flags, location, isProtected, access }: ProfileChanges): boolean {
  return name !== null || location !== null || isProtected !== null || flags.length + access.length > 0;
}

/**
 * One change after another, up to the first that is refused: those before it stay. A protected profile refuses to move and
 * takes no options, so its protection goes first and comes last.
 */
export function useSaveProfile(organizationId: string, instanceId: string) {
  const { mutateAsync: rename } = useRenameOrganizationProfile();
  const { mutateAsync: setFlags } = useSetInstanceFeatureFlags();
  const { mutateAsync: move } = useSetInstanceLocation();
  const { mutateAsync: protect } = useSetInstanceProtection();
  const { mutateAsync: updateAccess } = useUpdateProfileAccess();
  return useMutation({
    mutationFn: async ({ name, flags, location, isProtected, access }: ProfileChanges) => {
      if (isProtected === false) await protect({ instanceId, isProtected });
      if (name !== null) await rename({ instanceId, name });
      if (flags.length > 0) await setFlags({ instanceId, changes: flags });
      if (location !== null) await move({ instanceId, location });
      if (isProtected) await protect({ instanceId, isProtected });
      if (access.length > 0) await updateAccess({ organizationId, updates: access });
    },
  });
}
