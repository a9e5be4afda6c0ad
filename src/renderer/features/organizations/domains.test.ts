/*
 * Checks how typed domains are compared with the stored ones, and how a list is summed up in one
 * line.
 */
import { expect, it } from 'vitest';
import { domainChanges, domainSummary } from './domains.ts';

it.each([
  { before: ['Nordhaf.example'], entered: [' @nordhaf.EXAMPLE. '], add: [], remove: [] },
  { before: ['a.example'], entered: ['@A.example', 'b.example', 'B.example.'], add: ['b.example'], remove: [] },
  { before: ['A.example', 'b.example'], entered: [' ', '@'], add: [], remove: ['A.example', 'b.example'] },
  { before: [], entered: ['@@a.example..'], add: ['@a.example.'], remove: [] },
])('finds in $entered what differs from $before', ({ before, entered, add, remove }) => {
  expect(domainChanges(before, entered)).toMatchObject({ add, remove });
});

it.each([
  [[], ''],
  [['a.example'], '@a.example'],
  [['a.example', 'b.example'], '@a.example, 1 more'],
])('sums up %j', (domains, summary) => {
  expect(domainSummary(domains, (count) => `${count} more`)).toBe(summary);
});
