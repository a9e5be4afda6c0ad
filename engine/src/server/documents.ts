import {
  type DocumentNode,
  type FragmentDefinitionNode,
  GraphQLError,
  type GraphQLSchema,
  Kind,
  parse,
  type SelectionSetNode,
  validate,
} from 'graphql';

const MAX_LENGTH = 100 * 1024;
const MAX_DEPTH = 15;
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
    if (depthOf(document) > MAX_DEPTH) return tooDeep;
    const errors = validate(schema, document);
    return errors.length > 0 ? { errors } : { document };
  } catch (error) {
    if (error instanceof GraphQLError) return { errors: [error] };
    // Thousands of open braces: the parser has no room left to follow them.
    if (error instanceof RangeError) return tooDeep;
    throw error;
  }
}

/** Levels of fields of the deepest operation; introspection, whose depth tools choose, is not counted. */
function depthOf(document: DocumentNode): number {
  const fragments = new Map<string, FragmentDefinitionNode>();
  for (const definition of document.definitions) {
    if (definition.kind === Kind.FRAGMENT_DEFINITION) fragments.set(definition.name.value, definition);
  }
  const depths = new Map<SelectionSetNode, number>();

  function depthIn(selectionSet: SelectionSetNode | undefined): number {
    if (!selectionSet) return 0;
    const known = depths.get(selectionSet);
    if (known !== undefined) return known;
    let depth = 0;
    depths.set(selectionSet, depth); // ends the way round fragments that contain themselves
    for (const selection of selectionSet.selections) {
      if (selection.kind === Kind.FIELD) {
        if (!selection.name.value.startsWith('__')) depth = Math.max(depth, 1 + depthIn(selection.selectionSet));
      } else {
        const inner = selection.kind === Kind.INLINE_FRAGMENT ? selection : fragments.get(selection.name.value);
        depth = Math.max(depth, depthIn(inner?.selectionSet));
      }
    }
    depths.set(selectionSet, depth);
    return depth;
  }

  return Math.max(
    ...document.definitions.map((definition) =>
      definition.kind === Kind.OPERATION_DEFINITION ? depthIn(definition.selectionSet) : 0,
    ),
  );
}
