/*
 * Holds the descriptions of a record's fields together for each use case: the field config, the
 * selection that queries use, the engine's GraphQL schema and the labels in two languages.
 * Selections and schema types are flattened to dotted names and compared, sorted, with names
 * derived from the config. A field added to the config alone therefore fails here.
 */
import { type GraphQLInputType, type GraphQLOutputType, getNamedType, parse, type SelectionSetNode } from 'graphql';
import { expect, it } from 'vitest';
import { schemaOf } from '../../engine/src/server/schema.ts';
import de from './i18n/de.json' with { type: 'json' };
import en from './i18n/en.json' with { type: 'json' };
import { getUseCaseConfig, USE_CASE_IDS } from './use-cases.ts';
import { recordSelectionFor } from './vandrel-documents.ts';

/** As fields are named: "address.street" for what lies in a block. */
const withBlock = (block: string, names: string[]) => names.map((name) => `${block}.${name}`);

/**
 * A block gives only its leaves, prefixed on the way back up: `normalized { address { city } }`
 * becomes `normalized.address.city`.
 */
function selected({ selections }: SelectionSetNode): string[] {
  return selections.flatMap((field) => {
    if (field.kind !== 'Field') return [];
    return field.selectionSet ? withBlock(field.name.value, selected(field.selectionSet)) : field.name.value;
  });
}

/**
 * List and non-null wrappers are peeled off first. A scalar has no fields and yields an empty
 * list, which tells the caller to use the field's own name. The recursion ends only at such types,
 * so a type that contained itself would never finish.
 */
function membersOf(type: GraphQLInputType | GraphQLOutputType | undefined): string[] {
  const named = type && getNamedType(type);
  if (!named || !('getFields' in named)) return [];
  return Object.values(named.getFields()).flatMap(({ name, type }) => {
    const members = membersOf(type);
    return members.length > 0 ? withBlock(name, members) : name;
  });
}

it.each(USE_CASE_IDS)('each field of a %s is sent, read and named', (useCaseId) => {
  const { fields } = getUseCaseConfig(useCaseId);
  const given = ['id', ...fields.map(({ id }) => id)].sort();
  const cleaned = fields.filter(({ normalized }) => normalized).map(({ id }) => id);
  if (useCaseId === 'company') cleaned.push('legalForm'); // which the engine finds in the name
  const read = [...given, ...withBlock('normalized', cleaned)].sort();

  // The braces turn the bare selection into an anonymous query, which `parse` needs.
  const [document] = parse(`{ ${recordSelectionFor(useCaseId)} }`).definitions;
  expect(document?.kind === 'OperationDefinition' && selected(document.selectionSet).sort()).toEqual(read);
  const schema = schemaOf(useCaseId);
  // The cleaned copies are read but never sent, so the input type must lack the `normalized`
  // block.
  expect(membersOf(schema.getType('RecordInput') as GraphQLInputType).sort()).toEqual(given);
  expect(membersOf(schema.getType('Record') as GraphQLOutputType).sort()).toEqual(read);

  for (const { usecases } of [en, de]) {
    const labelled = Object.entries(usecases[useCaseId].fields).filter(([, { label }]) => label);
    // Label keys have underscores for dots, as in `address_street`. The language files may hold
    // further labels.
    expect(labelled.map(([key]) => key)).toEqual(
      expect.arrayContaining(fields.map(({ id }) => id.replaceAll('.', '_'))),
    );
  }
});
