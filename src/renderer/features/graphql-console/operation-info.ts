import { type OperationTypeNode, parse } from 'graphql';

/** The kind and the name of a document's first operation. */
export interface OperationInfo {
  kind: `${OperationTypeNode}`;
  name: string;
}

/** Stands for the name of an operation that has none. */
export const ANONYMOUS = 'anonymous';

export function operationInfo(query: string): OperationInfo {
  try {
    const first = parse(query, { noLocation: true }).definitions.find((node) => node.kind === 'OperationDefinition');
    return { kind: first?.operation ?? 'query', name: first?.name?.value ?? ANONYMOUS };
  } catch {
    return guessedOperation(query);
  }
}

/** Comments and texts come first, so that the words within them are passed over. */
const OPERATION_START =
  /#.*|"""[\s\S]*?(?:"""|$)|"(?:[^"\\\n]|\\.)*"?|\b(?<kind>query|mutation|subscription)\b\s+(?<name>[A-Za-z_]\w*)?/g;

/** Of a query that is still being typed. */
function guessedOperation(query: string): OperationInfo {
  for (const { groups } of query.matchAll(OPERATION_START)) {
    if (groups?.kind) return { kind: groups.kind as OperationInfo['kind'], name: groups.name ?? ANONYMOUS };
  }
  return { kind: 'query', name: ANONYMOUS };
}
