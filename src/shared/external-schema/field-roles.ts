import type { ExternalFieldRoles } from '../ipc-contracts/self-run-profiles.ts';
import type { FieldDef, FieldType, SchemaConfig } from '../use-cases.ts';
import {
  fieldsOf,
  fieldType,
  type IntrospectedType,
  isValueKind,
  NORMALIZED_FIELD,
  namedType,
  needsArguments,
} from './introspected-type.ts';

/** What every record has, under whichever name: where it came from and when. A role is also the field's id with us. */
export const FIELD_ROLES = ['source', 'recordedAt'] as const;
export type FieldRole = (typeof FIELD_ROLES)[number];
export const SOURCE_FIELD_ID = 'source';

/** The instance's own names of the fields that have a role. */
export type ResolvedRoles = { readonly [role in FieldRole]?: string };

export interface RecordCandidateField {
  readonly name: string;
  readonly type: FieldType;
}

/** The fields of an instance's records that can have a role. */
export function candidateRecordFields(record: IntrospectedType | null): RecordCandidateField[] {
  return fieldsOf(record).flatMap((member) => {
    const { name } = member;
    const named = namedType(member.type);
    if (name === NORMALIZED_FIELD || !named || named.isList || !isValueKind(named.kind)) return [];
    return needsArguments(member) ? [] : [{ name, type: fieldType(named.kind, named.name) }];
  });
}

/** Detects the roles by name: "Recorded-At" and "recorded_at" are both `recordedAt`. */
export function autoDetectRoles(names: readonly string[]): ResolvedRoles {
  const plain = (name: string) => name.toLowerCase().replace(/[^a-z0-9]/g, '');
  return rolesFrom((role) => names.find((name) => plain(name) === plain(role)));
}

/** The roles in force: the user's choice, or the detected field where there is none or its field is gone. */
export function resolveFieldRoles(names: readonly string[], override?: ExternalFieldRoles | null): ResolvedRoles {
  const detected = autoDetectRoles(names);
  return rolesFrom((role) => {
    const chosen = override?.[role];
    if (chosen === null) return undefined; // the instance has no such field
    return chosen !== undefined && names.includes(chosen) ? chosen : detected[role];
  });
}

function rolesFrom(nameOf: (role: FieldRole) => string | undefined): ResolvedRoles {
  return Object.fromEntries(FIELD_ROLES.map((role) => [role, nameOf(role)]).filter(([, name]) => name !== undefined));
}

/** For whoever chooses the roles. */
export interface FieldRolesInfo {
  /** In the instance's order. */
  readonly candidates: readonly RecordCandidateField[];
  /** The user's choice; empty when there is none. */
  readonly override: ExternalFieldRoles;
  readonly auto: RoleFields;
  /** What is in force. */
  readonly resolved: RoleFields;
  /** Where they were read: at the instance, or in the copy of its schema. */
  readonly origin: 'introspection' | 'schema-file' | 'none';
}

type RoleFields = { readonly [role in FieldRole]: string | null };

export function fieldRolesInfoFrom(
  candidates: readonly RecordCandidateField[],
  override: ExternalFieldRoles | null,
  origin: FieldRolesInfo['origin'] = 'introspection',
): FieldRolesInfo {
  const names = candidates.map(({ name }) => name);
  const fieldsOfAll = ({ source, recordedAt }: ResolvedRoles): RoleFields => ({
    source: source ?? null,
    recordedAt: recordedAt ?? null,
  });
  return {
    candidates,
    override: override ?? {},
    auto: fieldsOfAll(autoDetectRoles(names)),
    resolved: fieldsOfAll(resolveFieldRoles(names, override)),
    origin: candidates.length > 0 ? origin : 'none',
  };
}

/** Gives the fields with a role the ids by which all records are read. */
export function applyFieldRoles(fields: readonly FieldDef[], roles: ResolvedRoles): readonly FieldDef[] {
  return FIELD_ROLES.reduce((current, role) => {
    const name = roles[role];
    // A block of that name takes the id, too: one answer can't hold both.
    const isTaken = current.some(({ id }) => id === role || id.startsWith(`${role}.`));
    if (name === undefined || (name !== role && isTaken)) return current;
    return current.map((field) =>
      field.id !== name
        ? field
        : {
            ...field,
            id: role,
            ...(name !== role && { queryField: name }),
            searchable: false,
            ...(role === 'recordedAt' && { type: 'datetime' as const }),
          },
    );
  }, fields);
}

export function sourceField(config: SchemaConfig): FieldDef | undefined {
  return config.fields.find(({ id }) => id === SOURCE_FIELD_ID);
}

/** The name under which the instance itself stores a record's source. */
export function sourceQueryField(config: SchemaConfig): string | null {
  const field = sourceField(config);
  return field ? (field.queryField ?? field.id) : null;
}
