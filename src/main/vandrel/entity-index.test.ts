/*
 * Checks the index that assigns each record to an entity: how events and the engine's full list
 * change it, which datasets hold a record, and how it is saved and loaded. Small text notations
 * build the input, and assigned shows the outcome as one short string. Time decides most cases, as
 * an event counts against what is known only if it is newer.
 */
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { expect, it } from 'vitest';
import type { EntityEvent, EntityInfo } from '../../shared/ipc-contracts/entity-events.ts';
import { EntityIndex } from './entity-index.ts';
import type { HeldRecords } from './reconcile.ts';
import { recordIndexPath } from './record-index-file.ts';

const at = (seconds: number) => `2026-12-30T04:29:${String(seconds).padStart(2, '0')}.5Z`;

/** "A: r1 r2 -r3": an entity with two records, and one that has left it. */
function entityInfo(text: string): EntityInfo {
  // "A: r1 -r3" gives id A, recordIDs r1 and obsoleteRecordIDs r3. The filter drops the empty
  // piece that the space after the colon leaves.
  const [id = '', records = ''] = text.split(':');
  const ids = records.split(' ').filter(Boolean);
  return {
    id,
    recordIDs: ids.filter((record) => !record.startsWith('-')),
    obsoleteRecordIDs: ids.filter((record) => record.startsWith('-')).map((record) => record.slice(1)),
  };
}

const event = (timestamp: string, entities: string[], obsolete: string[] = []): EntityEvent => ({
  type: 'UPDATE',
  timestamp,
  data: { entities: entities.map(entityInfo), obsoleteEntities: obsolete.map(entityInfo) },
});

/**
 * One character each for r1, r2 and r3, with a dash for a record in no entity: "B--" means that
 * only r1 is assigned. A record such as r4 doesn't show here.
 */
const assigned = (index: EntityIndex) => ['r1', 'r2', 'r3'].map((id) => index.lookup(id) ?? '-').join('');

// Each row starts from AAC at second 10 and gives the later event, the expected assignment and the
// touched ids. In the fourth row r1 is assigned to B and obsolete in A, so it moves, while r2 is
// only obsolete and goes.
it.each<[string, EntityEvent, string, string[]]>([
  ['newer: records move and go', event(at(11), ['B: r1', 'A: -r2'], ['C: -r3']), 'B--', ['r1', 'r2', 'r3']],
  ['the same event again', event(at(10), ['A: r1 r2', 'C: r3']), 'AAC', []],
  ['as old: nothing moves or goes', event(at(10), ['B: r1', 'A: -r2'], ['C: -r3']), 'AAC', []],
  ['assigned and obsolete at once', event(at(11), ['B: r1'], ['A: -r1 -r2']), 'B-C', ['r1', 'r2']],
  ['it left an entity that it was no longer known in', event(at(11), ['B: -r1']), 'AAC', []],
  ['no time: only new records count', event('soon', ['B: r1 r4', 'A: -r2']), 'AAC', ['r4']],
])('applies an event in its time: %s', (_case, later, expected, touched) => {
  const index = new EntityIndex('applies');
  index.applyEvent(event(at(10), ['A: r1 r2', 'C: r3']));
  expect([...index.applyEvent(later).touched]).toEqual(touched);
  expect(assigned(index)).toBe(expected);
});

it('keeps the records of an entity in the order in which the engine lists them', () => {
  const index = new EntityIndex('ordered');
  index.applyEvent(event(at(10), ['A: r2 r3']));
  index.applyEvent(event(at(11), ['B: r1']));
  // r1 arrived last, so merely overwriting its entity would leave the order r2, r3, r1.
  index.applyEvent(event(at(12), ['A: r1 r2 r3'], ['B: -r1']));
  expect([...index.recordIds()]).toEqual(['r1', 'r2', 'r3']);
});

/** A part of the engine's list: "r1 A, r2 B". */
const held = (timestamp: string, text: string): HeldRecords => ({
  timestamp,
  records: text.split(', ').map((pair) => {
    const [id = '', entityID = ''] = pair.split(' ');
    return { id, entityID };
  }),
});

it('equals what the engine holds, whatever it knew before, and follows its next events', async () => {
  const index = new EntityIndex('seeded');
  // A clock that was ahead, or another folder of data: later events would count as old for good.
  index.applyEvent(event('2099-01-01T00:00:00Z', ['A: r1 r2', 'D: r4']));
  // The later part wins for r3, so it ends in C. The list names neither r2 nor r4, so both go, and
  // with them entity D; A and C remain.
  const touched = await index.seed([held(at(10), 'r1 A, r3 B'), held(at(12), 'r3 C')]);
  expect(assigned(index)).toBe('A-C');
  expect(touched).toEqual(new Set(['r1', 'r2', 'r3', 'r4']));
  expect(index.entityCount()).toBe(2);
  // The latest time of the parts replaces the one from 2099, or the event at second 13 below would
  // be ignored.
  expect(index.lastEvent()).toBe(at(12));

  index.applyEvent(event(at(11), ['A: r1 r3'])); // the second part knew of it
  expect(assigned(index)).toBe('A-C');
  index.applyEvent(event(at(13), ['C: r1 r2 r3']));
  expect(assigned(index)).toBe('CCC');
  // The same assignments under a newer time touch nothing.
  expect(await index.seed([held(at(14), 'r1 C, r2 C, r3 C')])).toEqual(new Set());
});

it('names every dataset that holds a record, also when one of them goes', () => {
  const index = new EntityIndex('registered');
  index.registerBatchRecords('first', ['r1', 'r2', '']);
  index.registerBatchRecords('second', ['r2', 'r3']);
  expect([...index.batchesForRecords(['r2', 'unknown'])]).toEqual(['first', 'second']);
  // r2 stays registered through the first dataset, r3 was only in the second, and the empty id was
  // never taken in.
  index.unregisterBatch('second');
  expect(['r1', 'r2', 'r3', ''].map((id) => index.isRegistered(id))).toEqual([true, true, false, false]);
});

it('survives a restart, and writes again what could not be written', async () => {
  const index = new EntityIndex('flushed');
  expect(await index.load()).toBe(false);
  index.applyEvent(event(at(10), ['A: r1 r2']));
  const file = recordIndexPath('flushed');
  mkdirSync(dirname(dirname(file)), { recursive: true });
  // A plain file where the folder belongs makes the write fail. The index must stay dirty after
  // that, as the next flush has no new event to prompt it.
  writeFileSync(dirname(file), 'in the way');
  await expect(index.flushIfDirty()).rejects.toThrow();
  rmSync(dirname(file));
  await index.flushIfDirty();

  const restarted = new EntityIndex('flushed');
  expect(await restarted.load()).toBe(true);
  expect(assigned(restarted)).toBe('AA-');
  expect(restarted.tsFor('r1')).toBe(at(10));
  rmSync(file);
  // Nothing has changed since the last successful flush, so the removed file isn't written again
  // and loading finds none.
  await index.flushIfDirty();
  expect(await restarted.load()).toBe(false);
});
