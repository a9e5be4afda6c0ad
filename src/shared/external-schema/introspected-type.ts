import type { FieldType } from '../use-cases.ts';

// The types that every instance of the engine answers under the same name, whatever fields its owner gave them.
export const SEARCH_PARAMS_TYPE = 'SearchParams';
export const SEARCH_INPUT_TYPE = 'SearchInput';
export const SEARCH_OUTPUT_TYPE = 'SearchOutput';
export const ENTITY_TYPE = 'Entity';
export const RECORD_TYPE = 'Record';
export const RECORD_INPUT_TYPE = 'RecordInput';
export const QUERY_TYPE = 'Query';
export const MUTATION_TYPE = 'Mutation';
export const REVIEW_CANDIDATE_TYPE = 'ReviewCandidate';

/** The member of a record that holds the engine's cleaned copies. */
export const NORMALIZED_FIELD = 'normalized';

/** What `__type` answers, of the members that we ask for. */
export interface IntrospectedType {
  readonly name?: string | null;
  readonly inputFields?: readonly IntrospectedMember[] | null;
  readonly fields?: readonly IntrospectedMember[] | null;
}

export interface IntrospectedMember {
  readonly name: string;
  readonly type: TypeReference;
  /** As GraphQL text. */
  readonly defaultValue?: string | null;
  readonly args?: readonly Pick<IntrospectedMember, 'type' | 'defaultValue'>[] | null;
}

export interface TypeReference {
  readonly kind: string;
  readonly name?: string | null;
  readonly enumValues?: readonly { readonly name: string }[] | null;
  readonly ofType?: TypeReference | null;
}

/** The object types that others refer to, by name; null for one that the instance doesn't describe. */
export type NestedTypes = ReadonlyMap<string, IntrospectedType | null>;

/** Some servers answer an empty list, not null, for the list that a kind of type doesn't have. */
export function fieldsOf(type: IntrospectedType | null | undefined): readonly IntrospectedMember[] {
  return type?.inputFields?.length ? type.inputFields : (type?.fields ?? []);
}

export function hasField(type: IntrospectedType | null | undefined, name: string): boolean {
  return fieldsOf(type).some((member) => member.name === name);
}

/** Without a value for it, the instance refuses the whole request. */
export function isRequired({ type, defaultValue }: Pick<IntrospectedMember, 'type' | 'defaultValue'>): boolean {
  return type.kind === 'NON_NULL' && defaultValue == null;
}

/** We have no arguments to give, and a query for such a field without them is refused. */
export function needsArguments({ args }: IntrospectedMember): boolean {
  return args?.some(isRequired) ?? false;
}

interface NamedType {
  readonly kind: string;
  readonly name: string;
  readonly isList: boolean;
  /** Of an enum. */
  readonly values?: readonly string[];
}

/** The type inside all non-null and list wrappers; `undefined` when it is wrapped deeper than we ask. */
export function namedType(reference: TypeReference): NamedType | undefined {
  let isList = false;
  for (let at: TypeReference | null | undefined = reference; at; at = at.ofType) {
    if (at.kind === 'LIST') isList = true;
    else if (at.kind !== 'NON_NULL') {
      const values = at.enumValues?.map(({ name }) => name);
      return { kind: at.kind, name: at.name ?? '', isList, ...(values && { values }) };
    }
  }
  return undefined;
}

export function isObjectKind(kind: string): boolean {
  return kind === 'INPUT_OBJECT' || kind === 'OBJECT';
}

/** Interfaces and unions are neither: a query has to select inside them, by types that we don't know. */
export function isValueKind(kind: string): boolean {
  return kind === 'SCALAR' || kind === 'ENUM';
}

/** Names from an instance become query text, so nothing but a name may pass. */
export function isGraphqlName(name: string): boolean {
  return /^[_A-Za-z]\w*$/.test(name);
}

/** The object types that the members of a type refer to: those to introspect next. */
export function nestedInputTypeNames(type: IntrospectedType | null | undefined): string[] {
  const names = fieldsOf(type)
    .map((member) => namedType(member.type))
    .filter((named) => named !== undefined && isObjectKind(named.kind) && isGraphqlName(named.name))
    .map((named) => named!.name);
  return [...new Set(names)];
}

const SCALAR_TYPES: ReadonlyMap<string, FieldType> = new Map([
  ['Time', 'datetime'],
  ['DateTime', 'datetime'],
  ['AWSDateTime', 'datetime'],
  ['Timestamp', 'datetime'],
  ['Date', 'date'],
  ['AWSDate', 'date'],
  ['Int', 'number'],
  ['Float', 'number'],
  ['Boolean', 'boolean'],
  ['AWSBoolean', 'boolean'],
]);

export function scalarFieldType(name: string): FieldType {
  return SCALAR_TYPES.get(name) ?? 'text';
}

export function fieldType(kind: string, name: string): FieldType {
  return kind === 'SCALAR' ? scalarFieldType(name) : 'text';
}
