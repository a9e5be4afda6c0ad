import { useMemo, useState } from 'react';
import type { SaasOrganizationInstance, SaasOrganizationMember } from '../../../../shared/saas-organization.ts';
import { initialMemberAccess, memberChanges, type ProfileAccess } from '../access-changes.ts';
import { type AccessEdits, editAccess, NO_EDITS, openEdits, withEdits } from '../access-edits.ts';

/** What is edited of a member, laid over what was read last. */
export function useMemberEdits(member: SaasOrganizationMember, instances: readonly SaasOrganizationInstance[]) {
  const loaded = useMemo(() => initialMemberAccess(member, instances), [member, instances]);
  const [editedRole, setEditedRole] = useState<string | null>(null);
  const [edits, setEdits] = useState<AccessEdits>(NO_EDITS);
  if (editedRole === loaded.role) setEditedRole(null);
  const open = openEdits(loaded.access, edits);
  if (open !== edits) setEdits(open);

  const edited = useMemo(
    () => ({ role: editedRole ?? loaded.role, access: withEdits(loaded.access, open) }),
    [loaded, editedRole, open],
  );
  return {
    edited,
    changes: useMemo(() => memberChanges(loaded, edited), [loaded, edited]),
    setRole: setEditedRole,
    setAccess: (instanceId: string, edit: Partial<ProfileAccess>) => setEdits(editAccess(open, instanceId, edit)),
  };
}
