/*
 * Checks which records coherenceClusters joins, how it numbers the groups, and where it stops
 * comparing.
 */
import { expect, it } from 'vitest';
import { getUseCaseConfig } from '../../../../shared/use-cases.ts';
import { coherenceClusters } from './coherence-clusters.ts';

const person = getUseCaseConfig('person');
/**
 * Gives the group numbers in the order of the map, which goes group by group and not by record.
 * All records share a source, which doesn't count as an agreement.
 */
const clusters = (...records: object[]) => [
  ...coherenceClusters(
    records.map((record, at) => ({ id: `r${at}`, source: 'crm', ...record })),
    person,
  ).values(),
];
const anna = { firstName: 'Anna', lastName: 'Berg' };

// Two agreements against two conflicts don't join; the date of birth makes it three against two. A
// shared `recordedAt` alone isn't enough.
it('joins records that agree in more fields than they differ in', () => {
  expect(clusters({})).toEqual([1]);
  const contact = { email: 'a@x', phone: '1' };
  const other = { email: 'b@x', phone: '2' };
  expect(clusters({ ...anna, ...contact }, { ...anna, ...other })).toEqual([1, 2]);
  const dated = { ...anna, dateOfBirth: '1980-01-02' };
  expect(clusters({ ...dated, ...contact }, { ...dated, ...other })).toEqual([1, 1]);
  expect(clusters({ recordedAt: '2020-01-01' }, { recordedAt: '2020-01-01' })).toEqual([1, 2]);
});

// `first` and `last` share nothing, but each agrees with `between` in two fields. Otto comes first
// among the records and still gets number 2.
it('numbers the largest group first and joins over others', () => {
  const first = { ...anna, email: 'a@x' };
  const between = { ...anna, dateOfBirth: '1980-01-02', phone: '1' };
  const last = { dateOfBirth: '1980-01-02', phone: '1' };
  expect(clusters({ firstName: 'Otto' }, first, between, last)).toEqual([1, 1, 1, 2]);
});

// A block of 24 is still compared and becomes one group; with 25 it is skipped, and everybody
// stays alone.
it('compares nobody for a value that many share', () => {
  const many = (count: number) => new Set(clusters(...Array.from({ length: count }, () => anna))).size;
  expect([many(24), many(25)]).toEqual([1, 25]);
});
