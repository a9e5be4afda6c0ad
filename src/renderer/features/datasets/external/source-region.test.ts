/*
 * Checks how a selection in either diagram becomes sources, scope and count, and how sources get
 * their letters. The names hold a bar, a comma and "__proto__", none of which may disturb keys or
 * lookups.
 */
import { expect, it } from 'vitest';
import { buildUpsetModelFromCombos, buildVennModelFromCombos } from '../../../../shared/dataset-overlap.ts';
import { selectedRegion, sourceLabels } from './source-region.ts';

const combos = [
  { sources: ['A', 'B'], count: 2 },
  { sources: ['A|B'], count: 5 },
  { sources: ['A|B', '__proto__'], count: 3 },
  { sources: ['Müller, Basel', '__proto__'], count: 7 },
];
/**
 * Built from entries, because __proto__ in an object literal wouldn't become a property. Each size
 * is the sum of its combinations: 'A|B' has 5 + 3 = 8.
 */
const sourceSizes = Object.fromEntries([
  ['A', 2],
  ['A|B', 8],
  ['B', 2],
  ['Müller, Basel', 7],
  ['__proto__', 10],
]);
const models = {
  venn: buildVennModelFromCombos({ combos, sourceSizes }, ['__proto__', 'A|B', 'A']),
  upset: buildUpsetModelFromCombos({ combos, sourceSizes }),
};
const intersectionOf = (...sources: string[]) =>
  models.upset.intersections.find(({ batchIds }) => `${batchIds}` === `${sources}`)!.key;

it('asks for the entities that a Venn region counts, whatever other sources they have', () => {
  const scope = ['__proto__', 'A|B', 'A'];
  const selected = (region: string) => selectedRegion('venn', { region, intersection: null }, models);
  // Letter A is the first slot, '__proto__'. Among the three slots it stands alone only in the
  // combination with 'Müller, Basel', which counts 7 although that source is outside the scope.
  expect(selected('A')).toEqual({ region: { include: ['__proto__'], scope }, count: 7 });
  expect(selected('AB')).toEqual({ region: { include: ['__proto__', 'A|B'], scope }, count: 3 });
  expect(selected('')).toBeUndefined();
});

it('asks for those with exactly the sources of an UpSet column', () => {
  const selected = (...sources: string[]) =>
    selectedRegion('upset', { region: 'A', intersection: intersectionOf(...sources) }, models);
  expect(selected('A|B')).toEqual({ region: { include: ['A|B'], scope: null }, count: 5 });
  expect(selected('A', 'B')).toEqual({ region: { include: ['A', 'B'], scope: null }, count: 2 });
  // A Venn region is set here too, and has to be ignored in this mode.
  expect(selectedRegion('upset', { region: 'A', intersection: null }, models)).toBeUndefined();
});

it('names the largest source "A"', () => {
  // Sizes 10, 8 and 7 come first; 'A' and 'B' tie at 2 and follow in that order.
  expect([...sourceLabels({ sourceSizes })].map(([source, { letter }]) => letter + source)).toEqual([
    'A__proto__',
    'BA|B',
    'CMüller, Basel',
    'DA',
    'EB',
  ]);
});
