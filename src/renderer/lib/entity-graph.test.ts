import { expect, it } from 'vitest';
import { annaCrm, annaNewsletter, annaShop, benCrm, personRecords } from '../../shared/test-records.ts';
import { getUseCaseConfig } from '../../shared/use-cases.ts';
import { buildAdjacency, groupRecords, pairsInTurns, parseEdge } from './entity-graph.ts';
import { ruleColor } from './palette.ts';

it.each([
  ['a:b:r', { a: 'a', b: 'b', rule: 'r' }],
  ['a:b:rule:with:colons', { a: 'a', b: 'b', rule: 'rule:with:colons' }],
  ['a:b::r', { a: 'a', b: 'b', rule: ':r' }],
  ['a:b', null],
  ['a:b:', null],
  ['a::r', null],
  [':b:r', null],
  ['', null],
])('reads the edge "%s"', (text, edge) => {
  expect(parseEdge(text)).toEqual(edge);
});

it('makes one pair of all edges between two records', async () => {
  const edges = ['b:a:name', 'c:b:name', 'a:b:email', 'a:b:name', 'Z:a:name', 'broken'];
  const pairs = [
    { key: 'a|b', a: 'a', b: 'b', rules: ['email', 'name'], primary: 'email' },
    { key: 'b|c', a: 'b', b: 'c', rules: ['name'], primary: 'name' },
    // Capitals come first within a pair, which is a key, but not in the list, which people read.
    { key: 'Z|a', a: 'Z', b: 'a', rules: ['name'], primary: 'name' },
  ];
  expect(buildAdjacency(edges)).toEqual(pairs);
  expect(await pairsInTurns(edges)).toEqual(pairs);
});

it('groups records by what they say, whatever the spelling', () => {
  const config = getUseCaseConfig('person');
  expect(groupRecords(personRecords, 'firstName', config)).toEqual([
    { id: 'anna', label: 'Anna', records: [annaCrm, annaShop, annaNewsletter] },
    { id: 'ben', label: 'Ben', records: [benCrm] },
  ]);
  expect(groupRecords([annaCrm, annaNewsletter], 'address.city', config)).toEqual([
    { id: '—', label: '—', records: [annaNewsletter] },
    { id: 'hamburg', label: 'hamburg', records: [annaCrm] },
  ]);
  const placeholder = { id: 'p', source: 'crm', firstName: 'Ben', phone: 'n/a', normalized: { firstName: 'ben' } };
  const known = { id: 'k', source: 'crm', phone: '040 1', normalized: { phone: '+49401' } };
  const idsBy = (...records: Parameters<typeof groupRecords>[0]) =>
    groupRecords(records, 'phone', config).map(({ id }) => id);
  expect([idsBy(placeholder, known), idsBy(placeholder)]).toEqual([['—', '+49401'], ['n/a']]);
});

it.each([
  ['', '#e5302c'],
  ['abc', '#d97706'],
])('always colours "%s" %s', (key, color) => {
  expect(ruleColor(key)).toBe(color);
});
