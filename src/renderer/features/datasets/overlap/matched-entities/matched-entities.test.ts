/*
 * Covers the way from records to table rows: EntityFactsReader derives facts from them, findRows
 * searches and orders the rows, and entityComposition splits an entity by dataset. The reader is
 * given functions in place of real reads, so that the tests can count calls, let one fail or abort
 * in the middle of one.
 */
import { describe, expect, it, vi } from 'vitest';
import type { EntityRecords } from '../../../../../shared/batch-detail.ts';
import { TableIndex } from '../../../../../shared/column-profile.ts';
import type { DatasetEntity } from '../../../../../shared/dataset-overlap.ts';
import { getUseCaseConfig } from '../../../../../shared/use-cases.ts';
import { EntityFactsReader } from './entity-facts-reader.ts';
import { findRows, orderedBySize, type RowQuery } from './find-rows.ts';
import { entityComposition } from './matched-entity-row.ts';

const config = getUseCaseConfig('person');
const entity = (id: string, recordCount: number): DatasetEntity => ({
  id,
  recordCount,
  batchIds: ['x'],
  recordsByBatch: { x: recordCount },
});
const record = (id: string, firstName: string, more: object = {}) => ({ id, source: 'crm', firstName, ...more });

const RECORDS: EntityRecords = {
  messy: [record('1', 'Anna'), record('2', 'Ann', { lastName: 'Berg' }), record('3', 'Anke', { lastName: 'Burg' })],
  weak: [record('4', 'Bo', { lastName: 'Lund' }), record('5', 'Bob', { lastName: 'Lunde' })],
  moderate: [record('6', 'Zoe', { email: 'cara@example.org' }), record('7', 'Zoé', { email: 'cara@example.org' })],
  strong: [record('8', 'Dora')],
};
/**
 * Three entities share the size 2, so their order in this list shows whether sorting keeps ties in
 * place.
 */
const entities = [
  entity('strong', 1),
  entity('weak', 2),
  entity('unread', 2),
  entity('messy', 3),
  entity('moderate', 2),
];

/**
 * The entity "unread" is not asked for, so its facts stay undefined and it is sorted by the
 * fallbacks: its id as the name, strong as the tier.
 */
async function rows() {
  const reader = new EntityFactsReader(async () => RECORDS, config);
  await reader.read(['strong', 'weak', 'messy', 'moderate'], 0);
  return new TableIndex(entities.map((one) => ({ entity: one, facts: reader.facts.get(one.id) })));
}

describe('the rows of a search', () => {
  // "strong" and "unread" tie in both orders by coherence and therefore keep their place in the
  // list. By name, "unread" stands between Dora and Zoe. "CARA@" shows that case is ignored, and
  // "str" can match only an id, as that entity is called Dora.
  it.each<[string, Partial<RowQuery>, string[]]>([
    [
      'by name, with ids for names that are not known',
      { column: 'entity' },
      ['messy', 'weak', 'strong', 'unread', 'moderate'],
    ],
    [
      'the most coherent first',
      { column: 'coherence', dir: 'desc' },
      ['strong', 'unread', 'moderate', 'weak', 'messy'],
    ],
    [
      'the least coherent first',
      { column: 'fingerprint', dir: 'desc' },
      ['messy', 'weak', 'moderate', 'strong', 'unread'],
    ],
    ['by a part of the e-mail', { term: 'CARA@' }, ['moderate']],
    ['by a part of the id', { term: 'str' }, ['strong']],
    ['the largest first', { dir: 'desc' }, ['messy', 'weak', 'unread', 'moderate', 'strong']],
  ])('%s', async (_case, query, ids) => {
    // The case comes last, so it overrides the defaults. Size has no entry in ORDERS and is
    // reached through the fallback.
    const whole: RowQuery = { term: '', column: 'size', dir: 'asc', added: [], ...query };
    const found = await findRows(await rows(), whole, new AbortController().signal);
    expect(found.map((row) => row.entity.id)).toEqual(ids);
  });

  it('keeps entities of one size in their order both ways', () => {
    const ids = (dir: 'asc' | 'desc') => orderedBySize(entities, dir).map(({ id }) => id);
    expect(ids('asc')).toEqual(['strong', 'weak', 'unread', 'moderate', 'messy']);
    // Turning the ascending list around would put "moderate" before "weak"; a comparison with the
    // sign changed leaves ties alone.
    expect(ids('desc')).toEqual(['messy', 'weak', 'unread', 'moderate', 'strong']);
  });
});

describe('reading the records of entities', () => {
  const ids = Array.from({ length: 12_000 }, (_, n) => `e${n}`);

  it('asks for no entity twice, however many wait, and again after a change', async () => {
    // An entity that is missing from the answer is stored as one without records, so an empty
    // answer still counts as read.
    const read = vi.fn(async (_ids: string[]): Promise<EntityRecords> => ({}));
    const reader = new EntityFactsReader(read, config);
    // The second call waits for the first part, which holds its 25 ids already, and so asks for
    // nothing itself.
    await Promise.all([reader.read(ids, 0), reader.read(ids.slice(0, 25), 0)]);
    expect(read.mock.calls.map(([asked]) => asked.length)).toEqual([5000, 5000, 2000]);
    // The facts of "e7" carry version 0, so asking for version 1 reads that one entity again.
    await reader.read(['e7'], 1);
    expect(read).toHaveBeenLastCalledWith(['e7']);
  });

  it('drops the rest when nobody wants it any more', async () => {
    const search = new AbortController();
    const read = vi.fn(async (): Promise<EntityRecords> => {
      search.abort();
      return {};
    });
    const reader = new EntityFactsReader(read, config);
    // The abort comes during the first part. That part is still stored, and the signal is looked
    // at before the second, which leaves one call and 5000 known entities.
    await expect(reader.read(ids, 0, search.signal)).rejects.toThrow();
    expect(read).toHaveBeenCalledOnce();
    expect(reader.facts.size).toBe(5000);
  });

  it('tells of a failure, and can be asked again', async () => {
    const read = vi.fn(async () => RECORDS).mockRejectedValueOnce(new Error('the disk is gone'));
    const reader = new EntityFactsReader(read, config);
    await expect(reader.read(['strong'], 0)).rejects.toThrow('the disk is gone');
    // The failed call stored nothing and is no longer held as the one under way, so this asks
    // anew.
    await reader.read(['strong'], 0);
    expect(reader.facts.get('strong')?.name).toBe('Dora');
  });
});

it('names the parts of an entity by the letters of its datasets', () => {
  const labels = new Map([
    ['new', { letter: 'B', fileName: 'new.csv' }],
    ['old', { letter: 'A', fileName: 'old.csv' }],
  ]);
  // The 9 records of "hidden" drop out for want of a label, and A comes before B although "new" is
  // listed first.
  const split = { batchIds: ['new', 'hidden', 'old'], recordsByBatch: { new: 1, hidden: 9, old: 3 } };
  expect(entityComposition(split, labels)).toEqual([
    { letter: 'A', count: 3, title: 'old.csv', slot: 'A' },
    { letter: 'B', count: 1, title: 'new.csv', slot: 'B' },
  ]);
});
