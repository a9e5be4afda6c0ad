/*
 * Pins down how an entity falls apart when links are removed. Small graphs are written as strings,
 * which two helpers turn into records and links. The cases cover impact kinds, links still open
 * elsewhere, records written the same, the order of parts, and cutting out one part.
 */
import { expect, it } from 'vitest';
import { analyzeReviewImpact, bareRecordId, componentSubset, splitComponents } from './impact.ts';

/**
 * With nothing but an id and a source, no two of these count as written the same, so twins don't
 * interfere.
 */
const recordsOf = (...ids: string[]) => ids.map((id) => ({ id, source: 'crm' }));
const links = (...pairs: string[]) => pairs.map((pair) => ({ a: pair.split(' ')[0]!, b: pair.split(' ')[1]! }));

it('cuts only a version off a record id', () => {
  expect(['r1:2', 'r1:2:3', 'a:b', 'r1'].map(bareRecordId)).toEqual(['r1', 'r1:2', 'a:b', 'r1']);
});

// Each letter of the second column is a record. For two bridges, a–b survives while c and d stand
// alone: parts [2, 1, 1], and three parts make it "separate".
it.each([
  ['no records', '', [], [], { kind: 'none', parts: [], groups: 0 }],
  ['a link of a circle', 'abc', ['a:b:R', 'b:c:R', 'c:a:R'], ['a b'], { kind: 'none', parts: [3], groups: 1 }],
  ['the only link of a record', 'abc', ['a:b:R', 'b:c:R'], ['c b'], { kind: 'peel', parts: [2, 1], groups: 1 }],
  ['the only link of two records', 'ab', ['a:b:R', 'a:b:S'], ['a b'], { kind: 'peel', parts: [1, 1], groups: 0 }],
  ['a bridge', 'abcd', ['a:b:R', 'b:c:R', 'c:d:R'], ['b c'], { kind: 'split', parts: [2, 2], groups: 2 }],
  [
    'two bridges',
    'abcd',
    ['a:b:R', 'b:c:R', 'c:d:R'],
    ['b c', 'c d'],
    { kind: 'separate', parts: [2, 1, 1], groups: 1 },
  ],
  ['links with versions', 'ab', ['a:b:R'], ['b:3 a:2'], { kind: 'peel', parts: [1, 1], groups: 0 }],
  ['a link that is none', 'ab', ['a:b:R', 'a:x:R', 'junk'], ['a x'], { kind: 'none', parts: [2], groups: 1 }],
])('tells what is left without %s', (_case, ids, edges, removed, impact) => {
  expect(analyzeReviewImpact(recordsOf(...ids), edges, links(...removed))).toEqual(impact);
});

it.each([
  ['parts those who are told apart, although others may be of both', ['s k', 's r'], ['s r'], [['k', 's'], ['r']]],
  [
    'leaves the others together',
    ['s k', 'r k', 'q k'],
    ['s r', 's q'],
    [
      ['k', 's'],
      ['q', 'r'],
    ],
  ],
  ['leaves all together when nobody is told apart', ['s k', 'r k', 'q k'], [], [['k', 'q', 'r', 's']]],
])('%s by links that are still to be decided', (_case, edges, rejected, parts) => {
  // Open links join only after the certain ones, and not across a rejection: s–k holds first, so
  // r–k would bring s and r together and is skipped, while q–r still joins.
  const openLinks = links('r k', 'q k', 'q r');
  const ids = [...new Set(edges.flatMap((edge) => edge.split(' ')))].sort();
  const texts = edges.map((edge) => `${edge.replace(' ', ':')}:R`);
  expect(splitComponents(recordsOf(...ids), texts, links(...rejected), openLinks)).toEqual(parts);
});

it.each([
  ['parts somebody from all that were written the same', ['anna twin'], [['twin', 'twin2'], ['anna']]],
  ['but from one alone that is told from these', ['anna twin', 'twin twin2'], [['anna', 'twin2'], ['twin']]],
])('%s', (_case, rejected, parts) => {
  // The time differs for each record, yet isn't compared: twin and twin2 match by name, so
  // rejecting anna–twin also cuts anna–twin2. Rejecting twin–twin2 as well ends that, and
  // anna–twin2 holds.
  const written = (id: string, firstName: string) => ({ id, source: 'crm', recordedAt: id, firstName });
  const records = [written('anna', 'Anna'), written('twin', 'A.'), written('twin2', 'A.')];
  const edges = ['anna:twin:R', 'anna:twin2:R', 'twin:twin2:R'];
  expect(splitComponents(records, edges, links(...rejected))).toEqual(parts);
});

it('orders equal parts by how people sort their first record', () => {
  // Sorting by character codes would put "B8" before "b7".
  expect(splitComponents(recordsOf('B8', 'c1', 'b7', 'c2'), ['c1:c2:R'], [])).toEqual([['c1', 'c2'], ['b7'], ['B8']]);
});

it('draws a part without the links that the decision removes inside it', () => {
  const [a, b, c] = recordsOf('a', 'b', 'c');
  const edges = ['a:b:R', 'b:c:R', 'a:c:R', 'c:d:R'];
  // Neither the order of the member ids nor the version and direction of the removed link matter.
  expect(componentSubset([a!, b!, c!, ...recordsOf('d')], edges, ['c', 'a', 'b'], links('c:2 a'))).toEqual({
    records: [a, b, c],
    edges: ['a:b:R', 'b:c:R'],
  });
});
