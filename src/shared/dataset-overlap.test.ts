/*
 * Checks how entities are gathered from batches and then counted for UpSet and Venn diagrams. One
 * entity map, built once, feeds the tests that know the entities; the tests for combinations pass
 * in bare counts instead. Both ways have to sort entities into intersections or regions by the
 * same rules.
 */
import { describe, expect, it } from 'vitest';
import {
  buildEntityMap,
  buildUpsetModel,
  buildUpsetModelFromCombos,
  buildVennModel,
  buildVennModelFromCombos,
  regionKeys,
  sourcesBySize,
} from './dataset-overlap.ts';

/**
 * Deliberately not in alphabetical order: an entity keeps its batches in this order, while an
 * intersection sorts them, so e1 has q, p but counts under "p|q".
 */
const batches = ['q', 'p', 'r', 's'].map((id) => ({ id }));
/** `r` is not reconciled yet. */
const entityMap = buildEntityMap(batches, { q: { e1: 2, e2: 1 }, p: { e1: 3 }, s: { e3: 1, e4: 1, e5: 1 } });

it('gathers the records of each entity over its batches', () => {
  expect([...entityMap.keys()]).toEqual(['e1', 'e2', 'e3', 'e4', 'e5']);
  expect(entityMap.get('e1')).toEqual({
    id: 'e1',
    batchIds: ['q', 'p'],
    recordCount: 5,
    recordsByBatch: { q: 2, p: 3 },
  });
});

describe('UpSet model', () => {
  it('counts each entity in exactly one intersection', () => {
    const model = buildUpsetModel(entityMap, batches);
    expect(model.intersections).toEqual([
      { key: 's', batchIds: ['s'], count: 3 },
      { key: 'p|q', batchIds: ['p', 'q'], count: 1 },
      { key: 'q', batchIds: ['q'], count: 1 },
    ]);
    // Sizes are summed from the intersections: q gets 1 from "p|q" and 1 from "q". A batch without
    // entities stays in at 0.
    expect(Object.fromEntries(model.setSizes)).toEqual({ q: 2, p: 1, r: 0, s: 3 });
    expect(model.entitiesByKey.get('p|q')).toEqual([entityMap.get('e1')]);
  });

  it('leaves out the batches that are not asked for', () => {
    // With only q asked for, e1 loses p and joins e2 under "q", which makes 2; e3 to e5 have no
    // batch left and drop out.
    const model = buildUpsetModel(entityMap, [{ id: 'q' }]);
    expect(model.intersections).toEqual([{ key: 'q', batchIds: ['q'], count: 2 }]);
  });

  it('adds up equal combinations of sources, and keeps apart sources whose names hold a "|"', () => {
    const { intersections } = buildUpsetModelFromCombos({
      combos: [
        { sources: ['EU', 'CRM'], count: 2 },
        { sources: ['CRM|EU'], count: 4 },
        { sources: ['CRM', 'EU'], count: 3 },
        { sources: [], count: 9 },
      ],
      sourceSizes: {},
    });
    // 2 and 3 add up to 5 because sources are sorted before they are compared; the 9 entities
    // without a source count nowhere.
    expect(intersections.map(({ batchIds, count }) => [batchIds, count])).toEqual([
      [['CRM', 'EU'], 5],
      [['CRM|EU'], 4],
    ]);
    expect(new Set(intersections.map(({ key }) => key)).size).toBe(2);
  });
});

describe('Venn model', () => {
  const counts = (model: { regions: { key: string; count: number }[] }) =>
    Object.fromEntries(model.regions.map(({ key, count }) => [key, count]));

  it('names its regions by length, then by letter', () => {
    expect([0, 1, 2, 3].map((slots) => regionKeys(slots).join(' '))).toEqual(['', 'A', 'A B AB', 'A B C AB AC BC ABC']);
  });

  it('takes three slots and counts no entity outside of them', () => {
    // The fourth batch, s, gets no slot, so e3, e4 and e5 fall into no region.
    const model = buildVennModel(entityMap, ['p', 'q', 'r', 's']);
    expect(model.slots.map(({ letter, batchId }) => letter + batchId)).toEqual(['Ap', 'Bq', 'Cr']);
    expect(counts(model)).toEqual({ A: 0, B: 1, C: 0, AB: 1, AC: 0, BC: 0, ABC: 0 });
    expect(model.entitiesByRegion.get('AB')).toEqual([entityMap.get('e1')]);
    // Regions without entities are listed with a count of 0 but have no entry in this map.
    expect([...model.entitiesByRegion.keys()].sort()).toEqual(['AB', 'B']);
  });

  it('counts combinations of sources alike', () => {
    const combos = [
      { sources: ['crm', 'shop'], count: 2 },
      { sources: ['crm', 'other'], count: 3 },
      { sources: ['crm'], count: 4 },
      { sources: ['other'], count: 5 },
    ];
    // B takes 3 and 4: a source without a slot is ignored, so crm with other counts like crm
    // alone.
    expect(counts(buildVennModelFromCombos({ combos, sourceSizes: {} }, ['shop', 'crm']))).toEqual({
      A: 0,
      B: 7,
      AB: 2,
    });
  });
});

// JavaScript lists a key like 2024 before the others, so its last place shows that size decides.
it('puts the largest sources first, equal ones by name', () => {
  expect(sourcesBySize({ sourceSizes: { shop: 2, 2024: 1, crm: 2, web: 7 } })).toEqual(['web', 'crm', 'shop', '2024']);
});
