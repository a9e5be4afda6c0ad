/*
 * Checks how connections and raw reads become the facts and capacity segments of the home page.
 * Small builders make the connections, datasets and reads, so that a case names just what matters
 * to it.
 */
import { expect, it } from 'vitest';
import { activeConnection } from '../../../shared/active-connection.ts';
import type { BatchHistoryEntry } from '../../../shared/ipc-contracts/batches.ts';
import { capacitySegments, type HomeReads, homeFacts } from './home-facts.ts';

const people = activeConnection(
  { status: 'idle' },
  { id: 'p1', name: 'Customers', useCaseId: 'person' },
  { status: 'idle' },
);
const instance = (status: 'connecting' | 'failed' | 'ready') => activeConnection({ status }, null, { status: 'idle' });
/**
 * The cast lets a test leave out the other fields of a history entry.
 */
const dataset = (totalRecords: number, more: Partial<BatchHistoryEntry> = {}) =>
  ({ useCaseId: 'person', totalRecords, ...more }) as BatchHistoryEntry;
/**
 * By default there is a recent entity, which makes a local profile `filled` even with no datasets.
 */
const reads = (more: Partial<HomeReads>): HomeReads => ({
  recentEntityId: 'e1',
  entities: 0,
  datasets: new Map(),
  metrics: null,
  ...more,
});

// 199 entities of 200 records are 0.5%, which rounds up to 1. 12 of 10 would be -20% and is held
// at 0. Without records there is nothing to divide by, and 0 entities beside 10 records means that
// the count is still to come.
it.each([
  ['a fifth are duplicates', 1000, 800, 20],
  ['half a percent counts as one', 200, 199, 1],
  ['more entities than records', 10, 12, 0],
  ['no records', 0, 0, null],
  ['entities that are still to be counted', 10, 0, null],
])('tells the share of duplicates: %s', (_case, records, entities, expected) => {
  const facts = homeFacts(people, reads({ entities, datasets: new Map([['p1', [dataset(records)]]]) }));
  expect(facts.dedupePercentage).toBe(expected);
});

it('counts datasets of another kind as capacity only, and what is left of the others', () => {
  // The 500 records count as the 300 that are left. The company dataset is outside the facts of a
  // person profile but takes room: 300 + 40 = 340. The second profile holds nothing and gets no
  // segment, which the match proves because it compares the array's length too.
  const datasets = new Map([
    ['p1', [dataset(500, { currentRecords: 300 }), dataset(40, { useCaseId: 'company' })]],
    ['p2', [dataset(0)]],
  ]);
  expect(homeFacts(people, reads({ datasets }))).toMatchObject({ records: 300, datasets: 1 });
  const profiles = [
    { id: 'p1', name: 'Customers' },
    { id: 'p2', name: 'Empty' },
  ];
  expect(capacitySegments(profiles, datasets)).toMatchObject([{ name: 'Customers', records: 340 }]);
});

it('lets data be looked up once there is an entity, or the instance is ready', () => {
  // The second case has records but no entity, and stays empty and locked.
  const situations = [
    homeFacts({ kind: 'none' }, reads({ recentEntityId: null })),
    homeFacts(people, reads({ recentEntityId: null, datasets: new Map([['p1', [dataset(9)]]]) })),
    homeFacts(people, reads({})),
    homeFacts(instance('connecting'), reads({})),
    homeFacts(instance('failed'), reads({})),
    homeFacts(instance('ready'), reads({})),
  ].map(({ situation, lock }) => `${situation} ${lock?.split('.').at(-1) ?? 'open'}`);
  expect(situations).toEqual([
    'none lockNeedsData',
    'empty lockNeedsData',
    'filled open',
    'external lockConnecting',
    'external badgeFailed',
    'external open',
  ]);
});
