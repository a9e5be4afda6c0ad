import { NO_ACCESS, type ProfileAccess } from './access-changes.ts';

type Access = ReadonlyMap<string, ProfileAccess>;

/** What was changed of somebody's access, by the same ids as the access itself. */
export type AccessEdits = ReadonlyMap<string, Partial<ProfileAccess>>;

export const NO_EDITS: AccessEdits = new Map();

export function withEdits(loaded: Access, edits: AccessEdits): Access {
  if (edits.size === 0) return loaded;
  const edited = new Map(loaded);
  for (const [id, edit] of edits) {
    const access = loaded.get(id);
    if (access) edited.set(id, { ...access, ...edit });
  }
  return edited;
}

/**
 * Without those that are how it is anyway: what was saved or undone would otherwise turn back what somebody else changes
 * later. Gives the same edits while there are none of these.
 */
export function openEdits(loaded: Access, edits: AccessEdits): AccessEdits {
  const open = new Map<string, Partial<ProfileAccess>>();
  let isSame = true;
  for (const [id, { assigned, override }] of edits) {
    const stored = loaded.get(id) ?? NO_ACCESS;
    const isAssignedOpen = assigned !== undefined && assigned !== stored.assigned;
    const isOverrideOpen = override !== undefined && override !== stored.override;
    if (isAssignedOpen || isOverrideOpen) {
      open.set(id, { ...(isAssignedOpen && { assigned }), ...(isOverrideOpen && { override }) });
    }
    if (isAssignedOpen !== (assigned !== undefined) || isOverrideOpen !== (override !== undefined)) isSame = false;
  }
  return isSame ? edits : open;
}

export function editAccess(edits: AccessEdits, id: string, edit: Partial<ProfileAccess>): AccessEdits {
  return new Map(edits).set(id, { ...edits.get(id), ...edit });
}
