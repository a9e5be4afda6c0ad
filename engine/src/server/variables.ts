/*
 * Reads an operation's variables and, when they don't fit, words the error itself. The library
 * decides whether the values are valid; only after it refuses does faultIn walk value and type
 * side by side, extending the place as it descends, as in `input.records[1].id: is missing`. The
 * first fault found ends the walk.
 */
import {
  coerceInputValue,
  GraphQLError,
  type GraphQLInputType,
  type GraphQLSchema,
  getVariableValues,
  isInputObjectType,
  isInputType,
  isLeafType,
  isListType,
  isNonNullType,
  isRequiredInputField,
  type OperationDefinitionNode,
  typeFromAST,
  type VariableValues,
} from 'graphql';
import { quoted } from './refusal.ts';

export type Variables = Readonly<Record<string, unknown>>;

/** The operation's variables in the schema's types, or one error that names the faulty member. */
export function readVariables(
  schema: GraphQLSchema,
  { variableDefinitions = [] }: OperationDefinitionNode,
  variables: Variables,
): { variableValues: VariableValues } | { errors: readonly GraphQLError[] } {
  const read = getVariableValues(schema, variableDefinitions, variables, { maxErrors: 1 });
  if (!read.errors) return read;
  for (const { variable, type: typeNode, defaultValue } of variableDefinitions) {
    const type = typeFromAST(schema, typeNode);
    const value = variables[variable.name.value];
    // A variable left out takes its default and can't be at fault. An explicit null is still
    // checked, since a default does not replace it.
    if (!isInputType(type) || (value === undefined && defaultValue)) continue;
    const fault = faultIn(value, type, variable.name.value);
    if (fault) return { errors: [new GraphQLError(fault)] };
  }
  // The walk found nothing to name, so the library's own error stands; the refusal is never
  // dropped.
  return read;
}

/** The library's own messages quote whole records; this one says what is wrong with which member. */
function faultIn(value: unknown, type: GraphQLInputType, place: string): string | undefined {
  if (isNonNullType(type)) {
    return value == null ? `${place}: is missing` : faultIn(value, type.ofType, place);
  }
  if (value == null) return undefined;
  if (isListType(type)) {
    // GraphQL takes a single value as a list of one, so the place gets no index here.
    if (!Array.isArray(value)) return faultIn(value, type.ofType, place);
    return firstFault(value.map((item, index) => () => faultIn(item, type.ofType, `${place}[${index}]`)));
  }
  if (isInputObjectType(type)) {
    if (typeof value !== 'object' || Array.isArray(value)) return `${place}: ${quoted(value)} is no ${type.name}`;
    const fields = type.getFields();
    const members = value as Variables;
    const unknown = Object.keys(members).find((name) => !Object.hasOwn(fields, name));
    if (unknown !== undefined) return `${place}.${unknown}: ${type.name} has no such field`;
    return firstFault(
      Object.values(fields).map((field) => () => {
        // An absent field is passed over if it may be null or has a default; a required one goes
        // on as undefined and is reported missing.
        const isAbsent = members[field.name] === undefined && !isRequiredInputField(field);
        return isAbsent ? undefined : faultIn(members[field.name], field.type, `${place}.${field.name}`);
      }),
    );
  }
  if (isLeafType(type) && coerceInputValue(value, type) === undefined)
    return `${place}: ${quoted(value)} is no ${type.name}`;
  return undefined;
}

/**
 * Takes functions rather than results, so members after the first fault are not walked.
 */
function firstFault(checks: (() => string | undefined)[]): string | undefined {
  for (const check of checks) {
    const fault = check();
    if (fault) return fault;
  }
  return undefined;
}
