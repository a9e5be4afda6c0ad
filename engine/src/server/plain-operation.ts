import {
  BREAK,
  type DocumentNode,
  type FieldNode,
  type FragmentDefinitionNode,
  type GraphQLField,
  type GraphQLObjectType,
  type GraphQLOutputType,
  type GraphQLSchema,
  getNullableType,
  isLeafType,
  isListType,
  isNonNullType,
  isObjectType,
  Kind,
  type OperationDefinitionNode,
  type SelectionSetNode,
  visit,
} from 'graphql';
import { type Fragments, fieldsIn, type Selected } from './selection.ts';

/**
 * One root field whose selection only picks members of its answer: nearly every request. Its answer is written
 * straight to JSON, in a fifth of the time that a general executor takes for a submission.
 */
export interface PlainOperation {
  selected: Selected & { fieldNodes: readonly [FieldNode, ...FieldNode[]] };
  field: GraphQLField<unknown, unknown>;
  responseName: string;
  write: Write;
}

type Write = (value: unknown) => string;

/** Null: the operation has directives, arguments inside, several root fields or asks for the schema. */
export function plainOperation(
  schema: GraphQLSchema,
  document: DocumentNode,
  operation: OperationDefinitionNode,
): PlainOperation | null {
  const root = schema.getRootType(operation.operation);
  if (!root || hasDirectives(document)) return null;
  const fragments: { [name: string]: FragmentDefinitionNode } = Object.create(null);
  for (const definition of document.definitions) {
    if (definition.kind === Kind.FRAGMENT_DEFINITION) fragments[definition.name.value] = definition;
  }
  const selected = byResponseName([operation.selectionSet], fragments);
  if (selected.size !== 1) return null;
  const [[responseName, fieldNodes]] = selected as unknown as [[string, [FieldNode, ...FieldNode[]]]];
  const field = root.getFields()[fieldNodes[0].name.value];
  const write = field && isNonNullType(field.type) && writerOf(field.type, fieldNodes, fragments);
  return write ? { selected: { fieldNodes, fragments }, field, responseName, write } : null;
}

function hasDirectives(document: DocumentNode): boolean {
  let isFound = false;
  visit(document, {
    Directive() {
      isFound = true;
      return BREAK;
    },
  });
  return isFound;
}

/** Nodes by the name in the answer, in the order in which they first stand. */
function byResponseName(
  selectionSets: readonly (SelectionSetNode | undefined)[],
  fragments: Fragments,
): Map<string, FieldNode[]> {
  return Map.groupBy(fieldsIn(selectionSets, fragments), ({ alias, name }) => (alias ?? name).value);
}

function writerOf(type: GraphQLOutputType, nodes: readonly FieldNode[], fragments: Fragments): Write | null {
  if (isNonNullType(type)) {
    const write = writerOf(type.ofType, nodes, fragments);
    return (
      write &&
      ((value) => {
        if (value == null) throw new TypeError(`${nodes[0]!.name.value} has no value`);
        return write(value);
      })
    );
  }
  if (isListType(type)) {
    // The engine's own lists of texts hold no null, and may be long.
    if (isLeafType(getNullableType(type.ofType))) return (value) => JSON.stringify(value ?? null);
    const write = writerOf(type.ofType, nodes, fragments);
    return write && ((value) => (value == null ? 'null' : `[${(value as unknown[]).map(write).join()}]`));
  }
  if (isObjectType(type)) return objectWriter(type, nodes, fragments);
  return (value) => (value == null ? 'null' : JSON.stringify(value));
}

function objectWriter(type: GraphQLObjectType, nodes: readonly FieldNode[], fragments: Fragments): Write | null {
  const selected = byResponseName(
    nodes.map(({ selectionSet }) => selectionSet),
    fragments,
  );
  const members: { label: string; name: string; write: Write }[] = [];
  for (const [responseName, memberNodes] of selected) {
    const name = memberNodes[0]!.name.value;
    const field = type.getFields()[name];
    const write = field ? writerOf(field.type, memberNodes, fragments) : () => JSON.stringify(type.name);
    if (!write || field?.args.length) return null;
    members.push({ label: `${members.length ? ',' : '{'}"${responseName}":`, name, write });
  }
  return (value) => {
    if (value == null) return 'null';
    let text = '';
    for (const { label, name, write } of members) text += label + write((value as Record<string, unknown>)[name]);
    return `${text}}`;
  };
}
