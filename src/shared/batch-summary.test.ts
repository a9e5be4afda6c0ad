/*
 * Checks the batch counts, the cut-off test and the search key with small fixed inputs and no
 * engine. Tables of cases vary one thing at a time, so the name of a failing case tells which rule
 * broke.
 */
import { expect, it } from 'vitest';
import {
  countEntitySizes,
  isCutOffImportOf,
  liveRecordCount,
  missedRecordCount,
  searchKey,
  summarizeEntitySizes,
} from './batch-summary.ts';

it('counts the records that are left, also when none is', () => {
  expect(liveRecordCount({ totalRecords: 500 })).toBe(500);
  // Zero is a real count here: `??` falls back to the total only when the current count is absent,
  // which `||` would get wrong.
  expect(liveRecordCount({ totalRecords: 500, currentRecords: 0 })).toBe(0);
});

it('counts what an import that was cut off did not get to as missed', () => {
  // 500 - 200 = 300 outweighs the 3 refused, which are already among those 300.
  expect(missedRecordCount({ totalRecords: 500, recordsAdded: 200, recordsFailed: 3 })).toBe(300);
  expect(missedRecordCount({ totalRecords: 500, recordsAdded: 497, recordsFailed: 3 })).toBe(3);
});

it.each([
  ['rows are missing', { recordsAdded: 499 }, true],
  ['all others were refused', { recordsAdded: 499, recordsFailed: 1 }, false],
  ['all had come when the program ended', {}, false],
  ['it is of another file', { recordsAdded: 499, fileSize: 8 }, false],
])('has a cut-off import deleted before the file is imported again, or not: %s', (_case, counts, isToGo) => {
  const file = { fileName: 'people.csv', fileSize: 7 };
  // Each case overrides this complete import. With 499 added, one record is missed: more than 0
  // refused gives true, but not more than 1 refused.
  const entry = { importState: 'cut-off', ...file, totalRecords: 500, recordsAdded: 500, recordsFailed: 0 } as const;
  expect(isCutOffImportOf({ ...entry, ...counts }, file.fileName, file.fileSize)).toBe(isToGo);
});

it('tells merged entities from single records', () => {
  // Only the length matters. The entity without records counts in neither group.
  const entities = [3, 1, 1, 0].map((length) => ({ records: Array.from({ length }) }));
  expect(summarizeEntitySizes(entities)).toEqual({ duplicateGroups: 1, singletons: 2 });
});

it('counts the records of each entity', () => {
  // `constructor` is also a member that plain objects inherit, so a tally kept in an object
  // literal would start from a function instead of nothing.
  const entityByRecord = new Map([
    ['r1', 'constructor'],
    ['r2', 'e2'],
    ['r3', 'constructor'],
  ]);
  expect([...countEntitySizes(entityByRecord)]).toEqual([
    ['constructor', 2],
    ['e2', 1],
  ]);
});

// Lists are compared as they stand, including the objects inside them: only members reached
// through objects are sorted.
it.each([
  ['order of fields', { lastName: 'Berg', city: 'Ulm' }, { city: 'Ulm', lastName: 'Berg' }, true],
  ['order inside a block', { address: { city: 'Ulm', zip: '1' } }, { address: { zip: '1', city: 'Ulm' } }, true],
  ['other value', { lastName: 'Berg' }, { lastName: 'Burg' }, false],
  ['order of a list', { tags: ['a', 'b'] }, { tags: ['b', 'a'] }, false],
  ['order inside a listed object', { ids: [{ a: 1, b: 2 }] }, { ids: [{ b: 2, a: 1 }] }, false],
])('tells searches apart: %s', (_case, one, other, same) => {
  expect(searchKey(one) === searchKey(other)).toBe(same);
});
