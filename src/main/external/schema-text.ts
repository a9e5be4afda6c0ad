/*
 * Reads from GraphQL schema text which fields of a record can have a role, without asking an
 * instance. The parsed text is brought into the shape of an introspection answer, so the same
 * candidateRecordFields can judge it.
 */
import { type DocumentNode, type InputValueDefinitionNode, Kind, parse, type TypeNode } from 'graphql';
import { messageOf } from '../../shared/error-message.ts';
import { candidateRecordFields, type RecordCandidateField } from '../../shared/external-schema/field-roles.ts';
import {
  type IntrospectedType,
  RECORD_TYPE,
  type TypeReference,
} from '../../shared/external-schema/introspected-type.ts';
import { log } from '../logger.ts';

/** The kinds of the types that a schema defines itself, by their names; all others are scalars. */
type Kinds = ReadonlyMap<string, string>;

/**
 * A scalar definition has no entry here: it falls back to SCALAR in referenceTo, as built-in
 * scalars do.
 */
const KINDS: { readonly [definition: string]: string } = {
  [Kind.OBJECT_TYPE_DEFINITION]: 'OBJECT',
  [Kind.INPUT_OBJECT_TYPE_DEFINITION]: 'INPUT_OBJECT',
  [Kind.INTERFACE_TYPE_DEFINITION]: 'INTERFACE',
  [Kind.UNION_TYPE_DEFINITION]: 'UNION',
  [Kind.ENUM_TYPE_DEFINITION]: 'ENUM',
};

/**
 * Unwraps from the outside in: [String!]! becomes NON_NULL of LIST of NON_NULL of SCALAR String.
 */
function referenceTo(type: TypeNode, kinds: Kinds): TypeReference {
  if (type.kind === Kind.NAMED_TYPE) return { kind: kinds.get(type.name.value) ?? 'SCALAR', name: type.name.value };
  return { kind: type.kind === Kind.LIST_TYPE ? 'LIST' : 'NON_NULL', ofType: referenceTo(type.type, kinds) };
}

/** As an instance would describe its records itself. */
function recordTypeOf({ definitions }: DocumentNode): IntrospectedType | null {
  // Collected from the whole document first, because a field may refer to a type that is defined
  // further down.
  const kinds = new Map(
    definitions.flatMap((one) =>
      'name' in one && one.name && KINDS[one.kind] ? [[one.name.value, KINDS[one.kind]!]] : [],
    ),
  );
  const record = definitions.find((one) => one.kind === Kind.OBJECT_TYPE_DEFINITION && one.name.value === RECORD_TYPE);
  if (record?.kind !== Kind.OBJECT_TYPE_DEFINITION) return null;
  // The defaultValue key is there only if the argument has a default; the default's own text is
  // not carried over.
  const argument = ({ type, defaultValue }: InputValueDefinitionNode) => ({
    type: referenceTo(type, kinds),
    ...(defaultValue && { defaultValue: '' }),
  });
  return {
    fields: (record.fields ?? []).map(({ name, type, arguments: args = [] }) => ({
      name: name.value,
      type: referenceTo(type, kinds),
      args: args.map(argument),
    })),
  };
}

/** The fields of an instance's records that can have a role, by its schema as GraphQL text. */
export function parseRecordCandidateFields(schemaText: string): RecordCandidateField[] {
  // The parser throws on a text without definitions, so a blank one is answered here and causes no
  // warning.
  if (schemaText.trim() === '') return [];
  try {
    return candidateRecordFields(recordTypeOf(parse(schemaText, { noLocation: true })));
  } catch (error) {
    log.warn(`[external] could not parse a schema config: ${messageOf(error)}`);
    return [];
  }
}
