import {
  type DocumentNode,
  type FragmentDefinitionNode,
  GraphQLError,
  type GraphQLSchema,
  Kind,
  type OperationDefinitionNode,
  parse,
  type SelectionSetNode,
  validate,
} from 'graphql';

const MAX_LENGTH = 100 * 1024;
const MAX_DEPTH = 15;
/** A short document can ask for millions, with fragments that spread others under several names. */
const MAX_FIELDS = 20_000;
const KEPT = 200;

export type CheckedDocument = { document: DocumentNode } | { errors: readonly GraphQLError[] };

/** Parses and validates each document once: callers send the same few again and again. */
export function documentReader(schema: GraphQLSchema): (text: string) => CheckedDocument {
  const newest = new Map<string, CheckedDocument>();
  return (text) => {
    let checked = newest.get(text);
    if (!checked) {
      checked = check(schema, text);
      if (newest.size === KEPT) newest.delete(newest.keys().next().value!);
      newest.set(text, checked);
    }
    return checked;
  };
}

function check(schema: GraphQLSchema, text: string): CheckedDocument {
  if (text.length > MAX_LENGTH) return { errors: [new GraphQLError('query: is longer than 100 KB')] };
  const tooDeep = { errors: [new GraphQLError(`query: is more than ${MAX_DEPTH} levels deep`)] };
  try {
    const document = parse(text);
    const { depth, fields } = extentOf(document);
    if (depth > MAX_DEPTH) return tooDeep;
    if (fields > MAX_FIELDS) return { errors: [new GraphQLError('query: asks for more than 20,000 fields')] };
    const errors = validate(schema, document);
    return errors.length > 0 ? { errors } : { document };
  } catch (error) {
    if (error instanceof GraphQLError) return { errors: [error] };
    // Thousands of open braces: the parser has no room left to follow them.
    if (error instanceof RangeError) return tooDeep;
    throw error;
  }
}

interface Extent {
  /** Levels of fields; introspection, whose depth tools choose, is not counted. */
  depth: number;
  /** As many as an answer would hold if every list had one member. */
  fields: number;
}

function extentOf(document: DocumentNode): Extent {
  const fragments = new Map<string, FragmentDefinitionNode>();
  for (const definition of document.definitions) {
    if (definition.kind === Kind.FRAGMENT_DEFINITION) fragments.set(definition.name.value, definition);
  }
  const extents = new Map<SelectionSetNode, Extent>();

  function extentIn(selectionSet: SelectionSetNode | undefined): Extent {
    if (!selectionSet) return { depth: 0, fields: 0 };
    const known = extents.get(selectionSet);
    if (known) return known;
    const extent = { depth: 0, fields: 0 };
    extents.set(selectionSet, extent); // ends the way round fragments that contain themselves
    for (const selection of selectionSet.selections) {
      const isField = selection.kind === Kind.FIELD;
      const isCounted = isField && !selection.name.value.startsWith('__');
      const inner = selection.kind === Kind.FRAGMENT_SPREAD ? fragments.get(selection.name.value) : selection;
      const { depth, fields } = extentIn(inner?.selectionSet);
      if (isCounted || !isField) extent.depth = Math.max(extent.depth, depth + (isField ? 1 : 0));
      extent.fields += fields + (isField ? 1 : 0);
    }
    return extent;
  }

  const operations = document.definitions.filter(({ kind }) => kind === Kind.OPERATION_DEFINITION);
  const ofOperations = operations.map((operation) => extentIn((operation as OperationDefinitionNode).selectionSet));
  return {
    depth: Math.max(0, ...ofOperations.map(({ depth }) => depth)),
    fields: Math.max(0, ...ofOperations.map(({ fields }) => fields)),
  };
}
