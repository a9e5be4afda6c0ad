/*
 * Keeps the role and profile access being edited for one member apart from the loaded values, and
 * derives the changes from comparing the two.
 */
import { useMemo } from 'react';
import type { SaasOrganizationInstance, SaasOrganizationMember } from '../../../../shared/saas-organization.ts';
import { initialMemberAccess, memberChanges } from '../access-changes.ts';
import { useEdited, useEditedAccess } from '../use-edits.ts';

export function useMemberEdits(member: SaasOrganizationMember, instances: readonly SaasOrganizationInstance[]) {
  // Memoized because changes depends on its identity: a new object on each render would compare
  // everything again each time.
  const loaded = useMemo(() => initialMemberAccess(member, instances), [member, instances]);
  const [role, setRole] = useEdited(loaded.role);
  const [access, setAccess] = useEditedAccess(loaded.access);
  const edited = useMemo(() => ({ role, access }), [role, access]);
  return { edited, changes: useMemo(() => memberChanges(loaded, edited), [loaded, edited]), setRole, setAccess };
}
