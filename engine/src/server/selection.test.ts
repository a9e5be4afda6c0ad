/*
 * Checks which parts of an entity a query makes the engine read, through aliases, repeated fields
 * and both kinds of fragment.
 */
import { type FieldNode, type FragmentDefinitionNode, Kind, type OperationDefinitionNode, parse } from 'graphql';
import { expect, it } from 'vitest';
import { partsOfEntities } from './selection.ts';

it.each([
  ['{ entity { entity { id __typename duplicates } } }', []],
  ['{ entity { entity { records { id __typename } } } }', ['recordIDs']],
  ['{ entity { entity { recordInsights { count } } } }', ['records']],
  ['{ e: entity { a: entity { ...E } a: entity { ... { edges } } } } fragment E on Entity { hits }', ['edges', 'hits']],
  [
    '{ entity { entity { r: records { ...R } } } } fragment R on Record { id address @skip(if: $no) { city } }',
    ['recordIDs', 'records'],
  ],
])('has only those parts of an entity read that are asked for: %s', (query, parts) => {
  // The queries are parsed but not validated, so `entity` may lack its required input and `$no`
  // its declaration.
  const { definitions } = parse(query);
  const [operation, ...others] = definitions as [OperationDefinitionNode, ...FragmentDefinitionNode[]];
  const fragments = Object.fromEntries(others.map((fragment) => [fragment.name.value, fragment]));
  const fieldNodes = operation.selectionSet.selections.filter(({ kind }) => kind === Kind.FIELD) as FieldNode[];
  // The order of the parts follows the query, hence the sorting; the expected lists are
  // alphabetical.
  expect(partsOfEntities({ fieldNodes, fragments }, 'entity').toSorted()).toEqual(parts);
});
