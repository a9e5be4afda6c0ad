/*
 * Runs sharedFields over a short path of records that agree in some fields, differ in others and
 * lack some.
 */
import { expect, it } from 'vitest';
import { getUseCaseConfig } from '../../../../shared/use-cases.ts';
import { sharedFields } from './shared-values.ts';

it('marks what neighbours agree in, up to case and blanks, but not what both lack', () => {
  // The first and the last record have the same email, but they aren't neighbours, so it stays
  // unmarked.
  const records = [
    { id: 'a', source: 'crm', firstName: 'Anna', email: 'a@example.org' },
    { id: 'b', source: 'web', firstName: ' ANNA', lastName: 'Berg' },
    { id: 'c', source: 'shop', firstName: 'A.', lastName: 'berg', email: 'a@example.org' },
  ];
  // The last hop leads to an id without a record and must be passed over.
  const hops = [
    { from: 'a', to: 'b' },
    { from: 'b', to: 'c' },
    { from: 'c', to: 'gone' },
  ];
  const shared = sharedFields(hops, new Map(records.map((record) => [record.id, record])), getUseCaseConfig('person'));
  expect(Object.fromEntries([...shared].map(([id, fields]) => [id, [...fields]]))).toEqual({
    a: ['firstName'],
    b: ['firstName', 'lastName'],
    c: ['lastName'],
  });
});
