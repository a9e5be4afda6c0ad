import { expect, it } from 'vitest';
import { getUseCaseConfig } from '../../shared/use-cases.ts';
import { compareRecords, comparisonSummary } from './compare-records.ts';

const person = getUseCaseConfig('person');
const record = (members: object) => ({ id: 'r', source: 'crm', ...members });

it('compares what was normalised, letter by letter, and shows the time of recording as context', () => {
  const a = record({
    firstName: 'Anna ',
    lastName: 'Berg',
    dateOfBirth: '2020-01-02',
    email: ' ',
    phone: '0171/1',
    normalized: { phone: '+49171' },
    recordedAt: '2024-01-01T10:00:00Z',
  });
  const b = record({
    firstName: 'anna',
    dateOfBirth: '2020-01-02T00:00:00Z',
    email: 'a@x',
    phone: '(0171) 1',
    normalized: { phone: '+49171' },
  });
  const rows = compareRecords(a, b, person);
  expect(rows.map(({ id, status }) => [id, status])).toEqual([
    ['firstName', 'match'],
    ['lastName', 'missing'],
    ['dateOfBirth', 'conflict'],
    ['email', 'missing'],
    ['phone', 'match'],
    ['recordedAt', 'info'],
  ]);
  expect(rows[1]).toMatchObject({ a: 'Berg', b: '' });
  expect(comparisonSummary(rows)).toEqual({ matching: 2, conflicting: 1 });
});
