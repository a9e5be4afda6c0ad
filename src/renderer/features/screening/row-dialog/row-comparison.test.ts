/*
 * Checks the order in which a hit's matched records are offered and the name that each gets, down
 * to the bare id when the record has no name or is gone.
 */
import { expect, it } from 'vitest';
import type { BatchSearchHit } from '../../../../shared/batch-search.ts';
import { matchedRecordIds, recordLabel } from './row-comparison.ts';

it('offers first the records that most rules found', () => {
  // The keys are out of order on purpose of the check: b and d lead with two rules each, a and c
  // follow with one, and equals go by id.
  const hitsByRecord = { c: ['NAME'], b: ['NAME', 'EMAIL'], d: ['NAME', 'EMAIL'], a: ['NAME'] };
  const hit: BatchSearchHit = { rank: 1, entityId: 'e', label: '', recordCount: 4, sources: [], hitsByRecord };
  expect(matchedRecordIds(hit)).toEqual(['b', 'd', 'a', 'c']);
  expect(matchedRecordIds({ ...hit, hitsByRecord: undefined })).toEqual([]);
});

it.each([
  ['a person', { source: ' crm ', firstName: 'Ada ', lastName: 'Lund' }, 'crm · Ada Lund'],
  ['a company', { source: 'crm', companyName: 'Lund AB' }, 'crm · Lund AB'],
  ['a record without a source', { source: '', lastName: 'Lund' }, 'Lund'],
  ['a record with neither', { source: ' ', email: 'a@lund.se' }, 'r1'],
  ['a record that is gone', undefined, 'r1'],
])('names %s', (_case, record, label) => {
  expect(recordLabel(record, 'r1')).toBe(label);
});
