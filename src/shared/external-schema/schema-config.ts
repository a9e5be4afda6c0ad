import type { FieldDef, FieldType, SchemaConfig } from '../use-cases.ts';
import { humanizeFieldName, humanizeGroupName } from './field-labels.ts';
import { applyFieldRoles, FIELD_ROLES, type ResolvedRoles } from './field-roles.ts';
import {
  fieldsOf,
  fieldType,
  type IntrospectedMember,
  type IntrospectedType,
  isObjectKind,
  isRequired,
  isValueKind,
  type NestedTypes,
  NORMALIZED_FIELD,
  namedType,
  needsArguments,
  RECORD_TYPE,
} from './introspected-type.ts';

export const CUSTOM_SCHEMA_ID = 'custom';
export const ENTITY_GROUP = 'Entity';

/** They tell records apart, not parties: they label no entity and a record's are no search parameters. */
const IDENTIFIER_FIELD_IDS: readonly string[] = ['id', 'source', 'sourceID'];

const MAX_LEVELS = 4;

export interface SchemaOptions {
  readonly label?: string;
  /** Told of every member that is left out. */
  readonly onSkip?: (fieldId: string, reason: string) => void;
  /** Lists of objects become fields, too. */
  readonly allowLists?: boolean;
  /** Lists of plain values become fields, too. */
  readonly scalarLists?: boolean;
}

/** The fields of an instance's type, with those of its nested types under dotted ids. */
export function buildSchemaConfig(
  root: IntrospectedType | null,
  nested: NestedTypes = new Map(),
  options: SchemaOptions = {},
): SchemaConfig {
  return configOf(deriveFields(root, nested, options), options);
}

function configOf(fields: readonly FieldDef[], { label }: SchemaOptions): SchemaConfig {
  return { id: CUSTOM_SCHEMA_ID, label: label || 'Custom Schema', fields, summaryFields: labellingFields(fields) };
}

/** The first ones at the top. Names in a block of their own go before them, or people would be called by their gender. */
function labellingFields(fields: readonly FieldDef[]): string[] {
  const ofRecords: readonly string[] = [...IDENTIFIER_FIELD_IDS, ...FIELD_ROLES];
  const ids = fields.filter(({ id, list }) => !list && !ofRecords.includes(id)).map(({ id }) => id);
  const top = ids.filter((id) => !id.includes('.')).slice(0, 3);
  const names = top.some((id) => /name/i.test(id)) ? [] : ids.filter((id) => /^[^.]*names?\./i.test(id));
  return names.length > 0 ? names.slice(0, 3) : top;
}

interface Place {
  readonly path: readonly string[];
  readonly group: string;
  /** The types on the way here: one that refers to itself would never end. */
  readonly types: readonly string[];
}

function deriveFields(
  type: IntrospectedType | null | undefined,
  nested: NestedTypes,
  options: SchemaOptions & { readonly only?: (member: IntrospectedMember) => boolean },
  place: Place = { path: [], group: ENTITY_GROUP, types: [type?.name ?? ''] },
): FieldDef[] {
  const { only = () => true, onSkip, allowLists, scalarLists } = options;
  return fieldsOf(type)
    .filter(only)
    .flatMap((member): FieldDef[] => {
      const path = [...place.path, member.name];
      const id = path.join('.');
      const skip = (reason: string) => {
        onSkip?.(id, reason);
        return [];
      };
      const named = namedType(member.type);
      if (!named || !(isObjectKind(named.kind) || isValueKind(named.kind))) return skip('unresolvable type');
      if (needsArguments(member)) return skip('it needs arguments');
      const { kind, name, isList, values } = named;
      if (isList && !(isObjectKind(kind) ? allowLists : scalarLists)) return skip('list fields have no search input');
      if (isValueKind(kind)) {
        const label = humanizeFieldName(path.length === 1 ? member.name : path.slice(1).join(' '));
        const optional = { ...(isList && { list: true }), ...(values && { values }) };
        return [{ id, label, type: fieldType(kind, name), group: place.group, ...optional }];
      }
      const inner = nested.get(name);
      if (fieldsOf(inner).length === 0) return skip(`nested type ${name} was not introspected`);
      if (place.types.includes(name)) return skip(`type ${name} is recursive`);
      if (path.length >= MAX_LEVELS) return skip(`nested deeper than ${MAX_LEVELS} levels`);
      const group = path.length === 1 ? humanizeGroupName(name) : place.group;
      return deriveFields(inner, nested, options, { path, group, types: [...place.types, name] });
    });
}

/** How an instance's records are read: as those of a use case, with the user's choice of source and time. */
export function buildRecordConfig(
  record: IntrospectedType | null,
  nested: NestedTypes,
  searchFieldIds: readonly string[],
  roles: ResolvedRoles,
  options: SchemaOptions = {},
): SchemaConfig {
  const root = {
    name: record?.name ?? RECORD_TYPE,
    fields: fieldsOf(record).filter(({ name }) => name !== NORMALIZED_FIELD),
  };
  const normalized = normalizedFieldIds(record, nested);
  const fields = deriveFields(root, nested, { ...options, allowLists: true }).map((field) => ({
    ...field,
    ...(normalized.has(field.id) && { normalized: true }),
    ...((!searchFieldIds.includes(field.id) || IDENTIFIER_FIELD_IDS.includes(field.id)) && { searchable: false }),
  }));
  return configOf(applyFieldRoles(fields, roles), options);
}

/** What a file can bring: the members that a written record may have, under the ids by which records are read. */
export function buildInputConfig(
  recordInput: IntrospectedType,
  nested: NestedTypes,
  roles: ResolvedRoles,
  options: SchemaOptions = {},
): SchemaConfig {
  const fields = deriveFields(recordInput, nested, { ...options, allowLists: true, scalarLists: true });
  return configOf(applyFieldRoles(fields, roles), options);
}

/** A block or list that a written record needs even if it is empty. */
export interface RequiredContainer {
  /** Inside an optional block it is needed only where that is given. */
  readonly path: string;
  readonly list?: boolean;
}

/** Outer ones first. */
export function requiredContainers(
  type: IntrospectedType | null | undefined,
  nested: NestedTypes,
  path: readonly string[] = [],
): RequiredContainer[] {
  return fieldsOf(type).flatMap((member) => {
    const named = namedType(member.type);
    const isBlock = named !== undefined && isObjectKind(named.kind);
    if (!named || !(isBlock || named.isList)) return [];
    const at = [...path, member.name];
    const inner = isBlock && !named.isList && at.length < MAX_LEVELS ? nested.get(named.name) : null;
    return [
      ...(isRequired(member) ? [{ path: at.join('.'), ...(named.isList && { list: true }) }] : []),
      ...requiredContainers(inner, nested, at),
    ];
  });
}

/** The fields of which the engine keeps a cleaned copy. */
export function normalizedFieldIds(record: IntrospectedType | null, nested: NestedTypes): Set<string> {
  const member = fieldsOf(record).find((field) => field.name === NORMALIZED_FIELD && !needsArguments(field));
  const copies = nested.get((member && namedType(member.type)?.name) ?? '');
  return new Set(deriveFields(copies, nested, { allowLists: true }).map(({ id }) => id));
}

export interface RequiredSearchParams {
  readonly scalars: readonly { readonly path: string; readonly type: FieldType; readonly list?: boolean }[];
  /** The top-level objects that have to be there, even if empty. */
  readonly objects: readonly string[];
}

/** The search parameters that the instance insists on: a search without them is refused as a whole. */
export function requiredSearchParams(searchParams: IntrospectedType | null, nested: NestedTypes): RequiredSearchParams {
  const fields = deriveFields(searchParams, nested, { only: isRequired, scalarLists: true });
  const objects = fieldsOf(searchParams).filter((member) => {
    const named = namedType(member.type);
    return isRequired(member) && named !== undefined && isObjectKind(named.kind) && !named.isList;
  });
  return {
    scalars: fields.map(({ id, type, list }) => ({ path: id, type, ...(list && { list }) })),
    objects: objects.map(({ name }) => name),
  };
}
