/*
 * Checks the ranking of fields against shares worked out by hand, and the choice of a field with
 * made-up rankings. The records share one source, have an email each and differ in city as the
 * test asks.
 */
import { describe, expect, it } from 'vitest';
import { getUseCaseConfig } from '../../shared/use-cases.ts';
import { chooseAutoAttribute, rankEntityAttributes } from './attribute-variation.ts';

const config = getUseCaseConfig('person');
const people = (...cities: string[]) =>
  cities.map((city, i) => ({ id: `r${i}`, source: 'crm', email: `${i}@example.com`, address: { city } }));

describe('the field that groups an entity best', () => {
  it('has few values that many records share', () => {
    // Case and spacing don't count, so four of five records have a city, in two pairs: coverage
    // 4/5, consolidation (4 - 2) / (4 - 1), diversity 1 - (0.25 + 0.25). The other fields all
    // score 0 and keep the order they were asked in.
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
