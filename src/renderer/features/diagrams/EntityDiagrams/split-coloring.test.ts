/*
 * Checks how rankSplitAttributes scores the city field, on small sets of records whose ids r0, r1
 * and so on follow the order of the cities given.
 */
import { expect, it } from 'vitest';
import { getUseCaseConfig } from '../../../../shared/use-cases.ts';
import { rankSplitAttributes } from './split-coloring.ts';

const config = getUseCaseConfig('person');
const people = (...cities: string[]) => cities.map((city, i) => ({ id: `r${i}`, source: 'crm', address: { city } }));
const parts = [
  ['r0', 'r1'],
  ['r2', 'r3'],
];
const rank = (...cities: string[]) => rankSplitAttributes(people(...cities), parts, ['address.city'], config)[0];

// The first case also shows that "Berlin" and "berlin" count as one value. In the fourth, r4
// stands in neither part, so coverage is 4 / 5; the other two factors are 1, which makes the score
// 0.8 too.
it.each([
  ['one value a part', ['Berlin', 'berlin', 'Graz', 'Graz'], { score: 1, exclusivity: 1 }],
  ['the same value everywhere', ['Graz', 'Graz', 'Graz', 'Graz'], { score: 0, exclusivity: 0 }],
  ['every value once', ['Berlin', 'Graz', 'Wien', 'Basel'], { score: 0, consolidation: 0, exclusivity: 1 }],
  ['records outside the parts', ['Berlin', 'Berlin', 'Graz', 'Graz', 'Graz'], { score: 0.8, coverage: 0.8 }],
  ['no value at all', ['', '', '', ''], { score: 0, distinctValues: 0 }],
])('judges a field with %s', (_case, cities, expected) => {
  expect(rank(...cities)).toMatchObject(expected);
});

it('weighs purity against what chance gives', () => {
  // Graz: 2 of 3 in one part; the larger part has 3 of 5 values.
  const records = people('Graz', 'Graz', 'Wien', 'Graz', 'Linz');
  const [score] = rankSplitAttributes(
    records,
    [
      ['r0', 'r1', 'r2'],
      ['r3', 'r4'],
    ],
    ['address.city'],
    config,
  );
  expect(score).toMatchObject({ distinctValues: 3, coverage: 1 });
  // Graz, Graz, Wien give (3 - 2) / (3 - 1) = 0.5, and Graz, Linz give (2 - 2) / (2 - 1) = 0, each
  // weighted by its number of values.
  expect(score!.consolidation).toBeCloseTo((0.5 * 3 + 0 * 2) / 5);
  expect(score!.exclusivity).toBeCloseTo((2 / 3 - 0.6) / 0.4);
});

it('needs two parts', () => {
  expect(rankSplitAttributes(people('Berlin'), [['r0']], ['source'], config)).toEqual([]);
});
