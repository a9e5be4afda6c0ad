/*
 * Checks which objects of an answer count as entities, by where they stand in it.
 */
import { expect, it } from 'vitest';
import { collectEntityIds } from './entity-ids.ts';

it.each<[string, unknown, string[]]>([
  ['entities of a search', { search: { entities: [{ id: 'e1' }, { id: 'e2' }] } }, ['e1', 'e2']],
  ['one entity, as the engine nests it', { entity: { entity: { id: 'e3' } } }, ['e3']],
  ['lists of entities within a list', { entities: [[{ id: 'e1' }]], entity: [{ id: 'e2' }] }, ['e1', 'e2']],
  ['a record, or what is no object of a list', { record: { id: 'r1' }, entities: { id: 'r2' } }, []],
  ['texts and numbers', { entities: ['e1', { id: 4 }], entity: null }, []],
  ['an answer without data', undefined, []],
])('%s', (_case, data, ids) => {
  // A Set keeps the order of insertion, so the lists also fix the order in which the ids are
  // found.
  expect([...collectEntityIds(data)]).toEqual(ids);
});
