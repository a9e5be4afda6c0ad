import { FIELD_ROLES, type FieldRole } from '../../../../shared/external-schema/field-roles.ts';
import type { ExternalFieldRoles } from '../../../../shared/ipc-contracts/self-run-profiles.ts';

// Beside them, a field's name is chosen: they hold a colon, which no name can.
export const AUTO = 'auto:detect';
export const NONE = 'none:unmapped';

/** What is chosen for each role in the form. */
export type RoleChoice = { [role in FieldRole]: string };

export function choiceFrom(override: ExternalFieldRoles): RoleChoice {
  const chosen = (field: string | null | undefined) => (field === null ? NONE : (field ?? AUTO));
  return { source: chosen(override.source), recordedAt: chosen(override.recordedAt) };
}

/** A role that is detected has no key at all. */
export function rolesFrom(choice: RoleChoice): ExternalFieldRoles {
  const chosen = FIELD_ROLES.filter((role) => choice[role] !== AUTO);
  return Object.fromEntries(chosen.map((role) => [role, choice[role] === NONE ? null : choice[role]]));
}
