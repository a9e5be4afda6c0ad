/*
 * Keeps the edited name, protection and member access of a profile and derives from them what a
 * save has to send. Name and protection are compared with the loaded values on each render, so
 * setting one back by hand makes its change disappear.
 */
import { useMemo } from 'react';
import type { SaasOrganizationInstance, SaasOrganizationMember } from '../../../../shared/saas-organization.ts';
import { initialProfileMembers, profileMemberChanges } from '../access-changes.ts';
import { useEdited, useEditedAccess } from '../use-edits.ts';
import type { ProfileChanges } from './use-save-profile.ts';

export function useProfileEdits(instance: SaasOrganizationInstance, members: readonly SaasOrganizationMember[]) {
  const loadedAccess = useMemo(() => initialProfileMembers(members, instance.id), [members, instance.id]);
  const [name, setName] = useEdited(instance.name);
  const [isProtected, setIsProtected] = useEdited(instance.protected);
  const [access, setAccess] = useEditedAccess(loadedAccess);
  const accessChanges = useMemo(
    () => profileMemberChanges(members, instance.id, loadedAccess, access),
    [members, instance.id, loadedAccess, access],
  );
  const newName = name.trim();
  // With 'Lab' loaded, ' Lab ' and an emptied field both give null, while 'Lab 2' is sent.
  const changes: Omit<ProfileChanges, 'flags' | 'location'> = {
    name: newName === '' || newName === instance.name ? null : newName,
    isProtected: isProtected === instance.protected ? null : isProtected,
    access: accessChanges,
  };
  return { name, setName, isProtected, setIsProtected, access, setAccess, changes };
}
