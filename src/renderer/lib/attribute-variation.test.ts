import { describe, expect, it } from 'vitest';
import { getUseCaseConfig } from '../../shared/use-cases.ts';
import { chooseAutoAttribute, rankEntityAttributes } from './attribute-variation.ts';
import { rankSplitAttributes } from './split-coloring.ts';

const config = getUseCaseConfig('person');
const people = (...cities: string[]) =>
  cities.map((city, i) => ({ id: `r${i}`, source: 'crm', email: `${i}@example.com`, address: { city } }));

describe('the field that groups an entity best', () => {
  it('has few values that many records share', () => {
    const records = people('Berlin', ' berlin ', 'New  York', 'new york', '');
    expect(rankEntityAttributes(records, ['source', 'email', 'phone', 'address.city'], config)).toEqual([
      {
        id: 'address.city',
        coverage: 0.8,
        consolidation: 2 / 3,
        diversity: 0.5,
        distinctValues: 2,
        score: (0.8 * 2) / 3 / 2,
      },
      expect.objectContaining({ id: 'source', consolidation: 1, diversity: 0, score: 0 }),
      expect.objectContaining({ id: 'email', consolidation: 0, score: 0 }),
      expect.objectContaining({ id: 'phone', coverage: 0, distinctValues: 0, score: 0 }),
    ]);
  });

  it.each([
    ['the first ranking with a useful field', [[{ id: 'x', score: 0 }], [{ id: 'y', score: 0.1 }]], ['x', 'y'], 'y'],
    ['the source without one', [[{ id: 'x', score: 0 }], []], ['x', 'source'], 'source'],
    ['the first field where sources are not offered', [], ['x', 'y'], 'x'],
    ['the source where nothing is offered', [], [], 'source'],
  ])('is %s', (_case, rankings, fieldIds, expected) => {
    expect(chooseAutoAttribute(rankings, fieldIds)).toBe(expected);
  });
});

describe('the field that tells the parts of a split apart', () => {
  const parts = [
    ['r0', 'r1'],
    ['r2', 'r3'],
  ];
  const rank = (...cities: string[]) => rankSplitAttributes(people(...cities), parts, ['address.city'], config)[0];

  it.each([
    ['one value a part', ['Berlin', 'berlin', 'Graz', 'Graz'], { score: 1, exclusivity: 1 }],
    ['the same value everywhere', ['Graz', 'Graz', 'Graz', 'Graz'], { score: 0, exclusivity: 0 }],
    ['every value once', ['Berlin', 'Graz', 'Wien', 'Basel'], { score: 0, consolidation: 0, exclusivity: 1 }],
    ['records outside the parts', ['Berlin', 'Berlin', 'Graz', 'Graz', 'Graz'], { score: 0.8, coverage: 0.8 }],
    ['no value at all', ['', '', '', ''], { score: 0, distinctValues: 0 }],
  ])('%s', (_case, cities, expected) => {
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
    expect(score!.consolidation).toBeCloseTo((0.5 * 3 + 0 * 2) / 5);
    expect(score!.exclusivity).toBeCloseTo((2 / 3 - 0.6) / 0.4);
  });

  it('needs two parts', () => {
    expect(rankSplitAttributes(people('Berlin'), [['r0']], ['source'], config)).toEqual([]);
  });
});
