/*
 * Covers the conversions between plain record objects and what the local engine takes or answers:
 * type names are stripped, flat address keys gathered, missing ids and sources filled in and times
 * turned into UTC text. Ids that are made up differ on each call, so they are checked by pattern
 * and the rest by value.
 */
import { describe, expect, it, vi } from 'vitest';
import {
  ensureRecordId,
  normalizeTimestamp,
  splitAddress,
  stripTypename,
  summarizeHits,
  toRecordInput,
  toSearchParams,
} from './vandrel-adapters.ts';

const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/;

it('removes type names at every depth', () => {
  const answer = {
    __typename: 'Record',
    tags: [{ __typename: 'Tag', name: 'x' }],
    address: { __typename: 'A', lat: 1 },
  };
  expect(stripTypename(answer)).toEqual({ tags: [{ name: 'x' }], address: { lat: 1 } });
  expect(stripTypename(null)).toBeNull();
});

// A value inside the block beats the flat one, but `??=` takes null there for a gap and fills it.
// Text under `address` ends up in neither part.
it.each([
  [
    'a flat address',
    { email: 'x', city: 'Bonn', lat: '50' },
    { top: { email: 'x' }, address: { city: 'Bonn', lat: '50' } },
  ],
  ['a city twice', { city: 'Bonn', address: { city: 'Ulm' } }, { top: {}, address: { city: 'Ulm' } }],
  ['a gap in the block', { city: 'Bonn', address: { city: null } }, { top: {}, address: { city: 'Bonn' } }],
  ['an address as text', { address: 'Am Markt 1' }, { top: {}, address: {} }],
])('gathers the address of a record with %s', (_case, record, expected) => {
  expect(splitAddress(record)).toEqual(expected);
});

describe('a record for the local engine', () => {
  it('keeps what it has', () => {
    const record = { id: 'crm-1', source: 'crm', lastName: 'Berg', city: 'Bonn', recordedAt: '2024-05-01' };
    expect(toRecordInput(record, 'person', 'file.csv')).toEqual({
      id: 'crm-1',
      source: 'crm',
      lastName: 'Berg',
      address: { city: 'Bonn' },
      recordedAt: '2024-05-01T00:00:00.000Z',
    });
  });

  // An empty id or source counts as missing, and so does an empty fallback, which is why the
  // company ends at the default source. `soon` can't be read as a time, so the record goes without
  // `recordedAt`. Only the person gets an empty address block.
  it.each([
    ['person', 'file.csv', { source: 'file.csv', address: {} }],
    ['company', '', { source: 'amblet' }],
  ] as const)('of a %s gets what it lacks', (useCaseId, fallbackSource, expected) => {
    const input = toRecordInput({ id: '', source: '', recordedAt: 'soon' }, useCaseId, fallbackSource);
    expect(input).toEqual({ id: expect.stringMatching(UUID), ...expected });
  });

  it('has an id without colons, under which it can be sent again', () => {
    const { id } = toRecordInput({ id: 'crm:50%:1' }, 'company');
    // Only the colons change. If "%" were escaped too, the second pass below would turn `%3A` into
    // something else and the id would name another record.
    expect(id).toBe('crm%3A50%%3A1');
    expect(toRecordInput({ id }, 'company').id).toBe(id);
  });
});

it('gives an id only to records without one', () => {
  expect(ensureRecordId({ id: 'a:1' })).toEqual({ id: 'a:1' });
  // A number is no given id, so 7 is replaced. The colon in the case above survives because
  // escaping happens in `toRecordInput`, not here.
  expect(ensureRecordId({ id: 7, name: 'x' })).toEqual({ id: expect.stringMatching(UUID), name: 'x' });
});

it('completes the parameters of a search', () => {
  expect(toSearchParams({ lastName: 'Berg' }, 'person')).toEqual({ lastName: 'Berg', source: 'amblet', address: {} });
  expect(toSearchParams({ source: 'crm' }, 'company')).toEqual({ source: 'crm' });
});

// The last second of 9999 at -05:00 is already 1 January 10000 in UTC, whose longer text is
// refused. Dates with dots are read day first, those with slashes not at all, and a bare number is
// no time.
it.each([
  ['2024-05-01', '2024-05-01T00:00:00.000Z'],
  [' 2024-05-01T10:00:00+02:00 ', '2024-05-01T08:00:00.000Z'],
  [new Date(0), '1970-01-01T00:00:00.000Z'],
  [new Date(Number.NaN), undefined],
  ['9999-12-31T23:59:59-05:00', undefined],
  ['2024-02-31', undefined],
  ['01.02.2024', '2024-02-01T00:00:00.000Z'],
  ['01/02/2024', undefined],
  ['  ', undefined],
  [1714557600000, undefined],
  [null, undefined],
])('sends the time %j as %s', (value, text) => {
  // With a zone ahead of UTC, reading `2024-05-01` as local midnight would give 22:00 of the day
  // before, and the case would fail.
  vi.stubEnv('TZ', 'Europe/Berlin');
  expect(normalizeTimestamp(value)).toBe(text);
  vi.unstubAllEnvs();
});

it('counts the records and rules of a search hit', () => {
  // Two record ids make `matched` 2; rule `B` hit both but is counted once.
  expect(summarizeHits({ a1: ['A', 'B'], a2: ['B'] }, 5)).toEqual({ matched: 2, total: 5, ruleCount: 2 });
  expect(summarizeHits({}, 5)).toBeNull();
  expect(summarizeHits(null, 5)).toBeNull();
});
