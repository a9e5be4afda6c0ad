import { useMemo, useState } from 'react';
import type { ProfileAccess } from './access-changes.ts';
import { type AccessEdits, editAccess, NO_EDITS, openEdits, withEdits } from './access-edits.ts';

// What is edited is laid over what was read last. What is saved stops being an edit, and what others change meanwhile shows.

export function useEdited<T>(stored: T): [edited: T, edit: (value: T) => void] {
  const [edit, setEdit] = useState<{ value: T } | null>(null);
  if (edit?.value === stored) setEdit(null);
  return [edit ? edit.value : stored, (value) => setEdit({ value })];
}

export function useEditedAccess(
  stored: ReadonlyMap<string, ProfileAccess>,
): [edited: ReadonlyMap<string, ProfileAccess>, edit: (id: string, edit: Partial<ProfileAccess>) => void] {
  const [edits, setEdits] = useState<AccessEdits>(NO_EDITS);
  const open = openEdits(stored, edits);
  if (open !== edits) setEdits(open);
  const edited = useMemo(() => withEdits(stored, open), [stored, open]);
  return [edited, (id, edit) => setEdits((before) => editAccess(before, id, edit))];
}
