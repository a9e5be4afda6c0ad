/*
 * Checks which entity ids an event ends and where they lead, with short strings standing in for
 * lists of entities.
 */
import { expect, it } from 'vitest';
import { eventToRewrites } from './entity-events.ts';
import type { EntityEvent } from './ipc-contracts/entity-events.ts';

/**
 * Each character becomes one entity: "BC" gives two, and an empty string gives none, which leaves
 * a merge without a survivor.
 */
const entities = (ids: string) => Array.from(ids, (id) => ({ id, recordIDs: [], obsoleteRecordIDs: [] }));

it.each([
  ['MERGE', 'A', 'BC', [{ from: ['B', 'C'], to: 'A' }]],
  ['MERGE', 'A', 'A', []],
  ['MERGE', '', 'B', []],
  ['SPLIT', 'XY', 'A', [{ from: ['A'], to: null }]],
  ['DELETE', '', 'A', [{ from: ['A'], to: null }]],
  ['UPDATE', 'A', '', []],
] as const)('%s to "%s" from "%s"', (type, now, obsolete, rewrites) => {
  const data = { entities: entities(now), obsoleteEntities: entities(obsolete) };
  expect(eventToRewrites({ type, timestamp: '', data } satisfies EntityEvent)).toEqual(rewrites);
});
