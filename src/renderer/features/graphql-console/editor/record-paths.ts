import type { Completion, CompletionContext, CompletionResult } from '@codemirror/autocomplete';
import { Text } from '@codemirror/state';
import { getSchema, offsetToPos } from 'cm6-graphql';
import {
  type GraphQLObjectType,
  type GraphQLSchema,
  type GraphQLType,
  getNamedType,
  getNullableType,
  isListType,
  isObjectType,
} from 'graphql';
import { getContextAtPosition } from 'graphql-language-service';
import { RECORD_TYPE } from '../../../../shared/external-schema/introspected-type.ts';

const RECORD_INSIGHTS_TYPE = 'RecordInsights';
const FILTER_CONDITION_TYPE = 'FilterCondition';
/** An engine compares and sorts by one value of a record: their paths lead through no list. */
const NO_WILDCARD_TYPES: readonly string[] = [FILTER_CONDITION_TYPE, 'SortCriteria'];
/** The arguments and input fields whose text is a path into the record. */
const FIELD_NAMES: readonly string[] = ['field', 'fields'];
const MAX_DEPTH = 4;

/** A value of the stored record, named from its top: `addresses.*.city`. */
export interface RecordPath {
  path: string;
  type: string;
  description: string | null;
  /** It leads through a list of objects, and has a "*" there. */
  viaList: boolean;
}

const knownPaths = new WeakMap<GraphQLSchema, RecordPath[]>();

export function recordFieldPaths(schema: GraphQLSchema): RecordPath[] {
  let paths = knownPaths.get(schema);
  if (!paths) {
    const record = schema.getType(RECORD_TYPE);
    paths = isObjectType(record) ? collectPaths(record, [], [record]) : [];
    knownPaths.set(schema, paths);
  }
  return paths;
}

/** `onTheWay` keeps a type that leads back to itself from being entered for ever. */
function collectPaths(
  type: GraphQLObjectType,
  prefix: readonly string[],
  onTheWay: readonly GraphQLObjectType[],
): RecordPath[] {
  return Object.values(type.getFields()).flatMap((field) => {
    const names = [...prefix, field.name];
    const isList = isListType(getNullableType(field.type));
    const base = getNamedType(field.type);
    const own: RecordPath = {
      path: names.join('.'),
      type: String(field.type).replaceAll('!', ''),
      description: field.description ?? null,
      viaList: prefix.includes('*'),
    };
    if (!isObjectType(base)) return [own];
    const canEnter = onTheWay.length < MAX_DEPTH && !onTheWay.includes(base);
    const inner = canEnter ? collectPaths(base, isList ? [...names, '*'] : names, [...onTheWay, base]) : [];
    return isList ? [own, ...inner] : inner;
  });
}

/** A text within a query that names a value of the record. */
export interface FieldString {
  /** After the opening quote. */
  from: number;
  /** Before the closing quote, or after what looks like the rest of a path. */
  to: number;
  closed: boolean;
  /** Whether paths may lead through lists. */
  wildcards: boolean;
}

/** The path that the cursor stands in. */
export function fieldStringContext(text: string, offset: number, schema: GraphQLSchema): FieldString | null {
  const doc = Text.of(text.split('\n'));
  const line = doc.lineAt(offset);
  const column = offset - line.from;
  // Mostly the cursor is in no text, and then the query needn't be read from its beginning.
  if (!line.text.slice(0, column).includes('"')) return null;
  // The 1 asks for the token that ends at the cursor, which at the end of a line is the only one.
  const context = getContextAtPosition(text, offsetToPos(doc, offset), schema, undefined, undefined, 1);
  if (context?.token.style !== 'string') return null;

  const { string, state } = context.token;
  if (string.startsWith('"""')) return null;
  const quote = line.text.lastIndexOf(string, column - 1);
  if (quote < 0 || quote + string.length < column) return null;
  const from = line.from + quote + 1;
  const closed = string.length > 1 && string.endsWith('"');
  const to = closed
    ? line.from + quote + string.length - 1
    : offset + /^[\w.*]*/.exec(line.text.slice(column))![0].length;
  if (offset < from || offset > to) return null;

  const { inputType, parentType, inputObjectType } = context.typeInfo;
  if (!FIELD_NAMES.includes(valueOwner(state) ?? '') || namedTypeOf(inputType) !== 'String') return null;
  const within = inputObjectType?.name;
  if (namedTypeOf(parentType) !== RECORD_INSIGHTS_TYPE && within !== FILTER_CONDITION_TYPE) return null;
  return { from, to, closed, wildcards: !NO_WILDCARD_TYPES.includes(within ?? '') };
}

type ParseState = NonNullable<ReturnType<typeof getContextAtPosition>>['state'];

/** The argument or input field that a value is given to. */
function valueOwner(state: ParseState): string | null | undefined {
  let at: ParseState | null | undefined = state;
  while (at && at.kind !== 'Argument' && at.kind !== 'ObjectField') at = at.prevState;
  return at?.name;
}

function namedTypeOf(type: GraphQLType | null | undefined): string | undefined {
  return type ? getNamedType(type).name : undefined;
}

/** Offers the paths of the record where a query asks for one. */
export function recordFieldCompletions({ state, pos }: CompletionContext): CompletionResult | null {
  const schema = getSchema(state);
  const string = schema && fieldStringContext(state.doc.toString(), pos, schema);
  if (!string) return null;
  const paths = recordFieldPaths(schema).filter(({ viaList }) => string.wildcards || !viaList);
  if (paths.length === 0) return null;
  return {
    from: string.from,
    to: string.to,
    options: paths.map(
      ({ path, type, description }): Completion => ({
        label: path,
        detail: type,
        ...(description && { info: description }),
        type: 'property',
        apply: string.closed ? path : `${path}"`,
      }),
    ),
    validFor: /^[\w.*]*$/,
  };
}
