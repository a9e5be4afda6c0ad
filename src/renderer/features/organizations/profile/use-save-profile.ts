import { useMutation } from '@tanstack/react-query';
import type { ProfileAccessUpdate } from '../access-changes.ts';
import { useRenameOrganizationProfile, useSetInstanceProtection, useUpdateProfileAccess } from '../mutations.ts';

/** What a save sends: null and empty lists stand for what stays as it is. */
export interface ProfileChanges {
  name: string | null;
  isProtected: boolean | null;
  access: ProfileAccessUpdate[];
}

export function hasProfileChanges({ name, isProtected, access }: ProfileChanges): boolean {
  return name !== null || isProtected !== null || access.length > 0;
}

/** One change after another, up to the first that is refused: those before it stay. */
export function useSaveProfile(organizationId: string, instanceId: string) {
  const { mutateAsync: rename } = useRenameOrganizationProfile();
  const { mutateAsync: protect } = useSetInstanceProtection();
  const { mutateAsync: updateAccess } = useUpdateProfileAccess();
  return useMutation({
    mutationFn: async ({ name, isProtected, access }: ProfileChanges) => {
      if (name !== null) await rename({ instanceId, name });
      if (isProtected !== null) await protect({ instanceId, isProtected });
      if (access.length > 0) await updateAccess({ organizationId, updates: access });
    },
  });
}
