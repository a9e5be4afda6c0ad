/*
 * Turns GraphQL requests into answers, as JSON text for a single request or as result objects for
 * a lasting connection. Both ways share one check of query, operation and variables. An operation
 * that has a plain form is then run directly and its answer written as JSON text; the others go to
 * the general executor of the graphql library. For a lasting connection `check` comes first, and
 * `execute` finds what was checked by the very object that `check` returned.
 */
import {
  type DocumentNode,
  type ExecutionArgs,
  type ExecutionResult,
  execute,
  GraphQLError,
  type GraphQLSchema,
  getArgumentValues,
  getOperationAST,
  locatedError,
  type OperationDefinitionNode,
  type VariableValues,
} from 'graphql';
import { EngineError } from '../engine.ts';
import { documentReader } from './documents.ts';
import type { Caller } from './engine-calls.ts';
import { logUnexpected } from './log.ts';
import type { Operation, Operations } from './operations.ts';
import { type PlainOperation, plainOperation } from './plain-operation.ts';
import { readVariables, type Variables } from './variables.ts';

export interface GraphQLService {
  /** The JSON answer to the JSON body of a request; every failure is an answer too. */
  answer(body: string, caller?: Caller): Promise<string>;
  /** A request of a lasting connection, checked. */
  check(request: unknown): ExecutionArgs | readonly GraphQLError[];
  /** Carries out what `check` gave for a query or a mutation; its context is the `Caller`. */
  execute(args: ExecutionArgs): Promise<ExecutionResult>;
}

/**
 * Keeps the variables twice: `variables` as they were sent, for the general executor, which
 * converts them itself, and `variableValues` already converted, for the plain way.
 */
interface CheckedRequest {
  document: DocumentNode;
  operation: OperationDefinitionNode;
  variables: Variables;
  variableValues: VariableValues;
}

export function graphQLService(schema: GraphQLSchema, operations: Operations): GraphQLService {
  const readDocument = documentReader(schema);
  // Null is kept as well and means that the operation has no plain form; undefined means that
  // nobody has tried yet. The weak keys let an entry go together with its document.
  const plainOperations = new WeakMap<OperationDefinitionNode, PlainOperation | null>();
  const checkedRequests = new WeakMap<ExecutionArgs, CheckedRequest>();

  // Stops at the first step that fails, and each step relies on the one before: the operation is
  // looked up in a document that was read, the variables are read for that operation. A request of
  // null counts as an empty object and is refused for its missing query.
  function check(request: unknown): CheckedRequest | { errors: readonly GraphQLError[] } {
    const { query, variables, operationName } = (request ?? {}) as Record<string, unknown>;
    if (typeof query !== 'string') return refusal('query: must be a text');
    // Null passes like a missing member. Lists need their own test because `typeof []` is 'object'
    // too.
    if (variables != null && (typeof variables !== 'object' || Array.isArray(variables))) {
      return refusal('variables: must be an object');
    }
    if (operationName != null && typeof operationName !== 'string') return refusal('operationName: must be a text');
    const read = readDocument(query);
    if ('errors' in read) return read;
    // Gives nothing for an unknown name, and without a name also when the document has several
    // operations.
    const operation = getOperationAST(read.document, operationName);
    if (!operation) {
      return refusal(
        operationName == null
          ? 'operationName: is missing, and the document does not have exactly one operation'
          : `operationName: the document has no operation ${JSON.stringify(operationName)}`,
      );
    }
    const given = (variables ?? {}) as Variables;
    const values = readVariables(schema, operation, given);
    if ('errors' in values) return values as { errors: readonly GraphQLError[] };
    return { document: read.document, operation, variables: given, variableValues: values.variableValues };
  }

  function plainFormOf({ document, operation }: CheckedRequest): PlainOperation | null {
    let plain = plainOperations.get(operation);
    if (plain === undefined) {
      plain = plainOperation(schema, document, operation);
      plainOperations.set(operation, plain);
    }
    return plain;
  }

  // Hands on the variables as sent: `execute` converts them, and values converted before would go
  // through that twice.
  function executionArgs({ document, operation, variables }: CheckedRequest): ExecutionArgs {
    return {
      schema,
      document,
      operationName: operation.name?.value ?? null,
      variableValues: variables,
      rootValue: operations,
    };
  }

  /** Gives the answer's data as JSON, or why there is none. */
  async function runPlain(
    { selected, field, responseName, write }: PlainOperation,
    values: VariableValues,
    caller?: Caller,
  ): Promise<string | GraphQLError> {
    // The arguments are read from the first node alone, so all nodes gathered under one response
    // name must carry the same ones.
    const [node] = selected.fieldNodes;
    try {
      // The function is called without its object, so an operation cannot rely on `this`.
      const run = operations[field.name as keyof Operations] as Operation;
      const answer = await run(getArgumentValues(field, node, values), caller, selected);
      // A GraphQL name consists of letters, digits and underscores, so it needs no escaping here.
      // For `found: entity` the text begins with `{"found":`.
      return `{"${responseName}":${write(answer)}}`;
    } catch (error) {
      // The messages of these two kinds reach the caller. Anything else is logged, and the caller
      // reads 'internal error' instead.
      const isForCaller = error instanceof EngineError || error instanceof GraphQLError;
      if (!isForCaller) logUnexpected(error);
      return locatedError(isForCaller ? error : new EngineError('internal error'), [node], [responseName]);
    }
  }

  return {
    async answer(body, caller) {
      try {
        const sent = parsed(body);
        // JSON has no undefined, so this value can stand for a failed parse. A body of `null` is
        // valid and goes on to `check`.
        if (sent === undefined) return JSON.stringify(refusal('the body is no valid JSON'));
        const request = check(sent);
        if ('errors' in request) return JSON.stringify(request);
        // `check` lets subscriptions pass, since lasting connections use it too; they are turned
        // away just here.
        if (request.operation.operation === 'subscription') {
          return JSON.stringify(refusal('query: subscriptions are served over WebSocket only'));
        }
        const plain = plainFormOf(request);
        if (plain) {
          const data = await runPlain(plain, request.variableValues, caller);
          // The data is JSON text already and is put in as it is, which saves parsing and writing
          // it again.
          return typeof data === 'string' ? `{"data":${data}}` : JSON.stringify({ errors: [data], data: null });
        }
        return JSON.stringify(await execute({ ...executionArgs(request), contextValue: caller }));
      } catch (error) {
        logUnexpected(error);
        return JSON.stringify(refusal('internal error'));
      }
    },
    check(request) {
      const checked = check(request);
      if ('errors' in checked) return checked.errors;
      const args = executionArgs(checked);
      checkedRequests.set(args, checked);
      return args;
    },
    async execute(args) {
      // Found by identity: a copy of the arguments is unknown here and goes to the general
      // executor. Changing `contextValue` on the same object is fine.
      const request = checkedRequests.get(args);
      const plain = request && plainFormOf(request);
      if (!plain) return execute(args);
      const data = await runPlain(plain, request.variableValues, args.contextValue as Caller | undefined);
      // This way has to give an object, so the text is parsed back.
      return typeof data === 'string' ? { data: JSON.parse(data) } : { errors: [data], data: null };
    },
  };
}

function parsed(body: string): unknown {
  try {
    return JSON.parse(body);
  } catch {
    return undefined;
  }
}

/**
 * Without a `data` member, which tells a request that was not run from one that failed while
 * running.
 */
function refusal(message: string): { errors: readonly GraphQLError[] } {
  return { errors: [new GraphQLError(message)] };
}
