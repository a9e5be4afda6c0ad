/*
 * Tests what outlives the end of an engine: events, entities, review cases, locks and waiting
 * versions have to be there again when another engine opens the same data folder. Most tests fill
 * an engine, close it, in some cases change the database file by hand, and look at what the next
 * engine shows. The last test does so after a long random mix of requests and also compares the
 * state with what the events told. Each test starts its own `TestEngine`, and `afterEach` removes
 * it.
 */
import { closeSync, openSync, writeSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createRandom } from '../../bench/random.ts';
import type { EntityEvent } from '../engine.ts';
import type { RecordContent } from '../record.ts';
import { openEngine } from './open-engine.ts';
import { allParts, person, personRules, TestEngine } from './test-engine.ts';

const rules = await personRules('defer');
let test: TestEngine;
beforeEach(async () => {
  test = await TestEngine.start(rules);
});
afterEach(() => test.remove());

it('tells a subscriber all that he has missed, or that it is too much', async () => {
  await test.send(person('a', { email: 'anna@example.com' }));
  const known = test.engine.recordEntities(0, 10);
  expect(known).toMatchObject({ records: [{ id: 'a' }], next: null, timestamp: test.events[0]!.timestamp });
  await test.send(person('b', { email: 'anna@example.com' }), person('c', { email: 'anna@example.com' }));
  await test.submit([person('d', { email: 'anna@example.com' })]); // closed before it is linked
  // The first event was known before, through the timestamp of `recordEntities`, so what was
  // missed starts with the second.
  const missed = test.events.slice(1);
  await test.restart();

  // Subscribing after a timestamp leaves out the event that has it: after the known one,
  // everything missed is told, and after the first missed one, everything but that.
  for (const after of [known.timestamp, missed[0]!.timestamp]) {
    const told: EntityEvent[] = [];
    test.engine.subscribe((event) => told.push(event), after);
    await test.assembled();
    const all = [...missed, ...test.events];
    expect(told).toEqual(after === known.timestamp ? all : all.slice(1));
  }
  // No event can be a minute ahead of now, so subscribing has to throw instead of quietly waiting
  // for what comes next.
  const inFuture = new Date(Date.now() + 60_000).toISOString();
  expect(() => test.engine.subscribe(() => {}, inFuture)).toThrow('no event of');
});

it('shows an entity as it was before the values of all records are in memory again', async () => {
  const dateOfBirth = '1975-05-04';
  // A thousand records with an address each give the engine values to read at the start, while a
  // and b are the pair that is looked at.
  const others = Array.from({ length: 1000 }, (_, at) => person(`r${at}`, { email: `mail${at}@example.com` }));
  await test.send(...others, person('a', { dateOfBirth }), person('b', { dateOfBirth }));
  const before = test.engine.entityByRecord('b', allParts);
  expect(before?.records).toHaveLength(2);
  await test.engine.close();
  const onFailure = vi.fn();
  // Opened directly and not by `test.restart`, so that the entity can be asked for as soon as
  // `placed` is fulfilled. The next test waits for `loaded` instead.
  const engine = await openEngine({ dataDir: test.dataDir, ruleBook: rules, otherRecords: 0, onFailure });
  await engine.placed;
  expect(engine.entityByRecord('b', allParts)).toEqual(before);
  await engine.close();
  expect(onFailure).not.toHaveBeenCalled();
});

it('gives no rule for a reason that has been switched off since, as long as there is another one', async () => {
  const both = { phone: '+49 30 1234567', email: 'anna@example.com' };
  await test.send(person('a', both), person('b', { ...both, sourceID: '2' }));
  await test.engine.close();
  const reasonsBy = async (...linkRuleIDs: string[]) => {
    // The same data folder is opened with other link rules each time; the edge between a and b was
    // stored under the full set.
    const ruleBook = { ...rules, linkRuleIDs: new Set(linkRuleIDs) };
    const engine = await openEngine({ dataDir: test.dataDir, ruleBook, otherRecords: 0, onFailure: vi.fn() });
    await engine.loaded;
    const { edges } = engine.entityByRecord('a', allParts)!;
    await engine.close();
    // An edge reads as the ids of its two records and then the rule, separated by colons, so the
    // rule is at index 2.
    return edges.map((edge) => edge.split(':')[2]);
  };
  expect(await reasonsBy('LAST_NAME', 'EMAIL')).toEqual(['LAST_NAME', 'EMAIL']);
  expect(await reasonsBy('PHONE')).toEqual(['PHONE']);
  // With no rule switched on, none of the four stored reasons would be left to explain the link,
  // so they are all given.
  expect(await reasonsBy()).toEqual(['FIRST_NAME', 'LAST_NAME', 'EMAIL', 'PHONE']);
  await test.restart();
});

it('starts without a record that was damaged on the disk, and says so', async () => {
  const phone = '+49 30 1234567';
  // a and b are submitted without waiting for them to be linked; c and d then share the phone of a
  // but have different addresses.
  await test.submit([person('a', { phone }), person('b')]);
  await test.send(person('c', { phone, email: 'c@example.com' }), person('d', { phone, email: 'd@example.com' }));
  await test.engine.createReviewCase(test.entityOf('a').id, null);
  await test.engine.close();
  const file = new DatabaseSync(join(test.dataDir, 'engine.db'));
  // Cut after 30 characters, the text is no longer valid JSON. The pattern finds a because its id
  // comes first in the stored text.
  file.exec(`UPDATE records SET content = substr(content, 1, 30) WHERE content LIKE '{"id":"a"%'`);
  file.close();

  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  await test.restart();
  expect(log.mock.calls).toEqual([["[engine] records that can't be read, and are left out: 1"]]);
  log.mockRestore();
  await test.assembled();
  expect(test.find('a')).toBeNull();
  // Losing one record must not take every open case with it.
  expect(test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 10 }).cases.length).toBeGreaterThan(0);
  // The id is free again: a counts as added, not as a new version of the record that was left out.
  expect(await test.submit([person('a', { phone })])).toEqual({ recordsAdded: 1 });
  await test.assembled();
  // Removing all four has to work although the file held traces of the former a when the engine
  // started.
  expect(await test.engine.disassemble(['a', 'b', 'c', 'd'], {})).toEqual({ triggered: true });
});

it('leaves out a record whose id became that of another one by damage on the disk', async () => {
  const phone = '+49 30 1234567';
  await test.send(person('a', { phone }), person('b', { phone }), person('c', { phone }));
  await test.engine.close();
  const file = new DatabaseSync(join(test.dataDir, 'engine.db'));
  // Just the text of b contains this id, so afterwards two rows claim to be a. One of them has to
  // be left out, as an id stands for one record.
  file.exec(`UPDATE records SET content = replace(content, '"id":"b"', '"id":"a"')`);
  file.close();

  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  await test.restart();
  expect(log.mock.calls).toEqual([["[engine] records that can't be read, and are left out: 1"]]);
  log.mockRestore();
  await test.send(person('a', { phone, sourceID: '2' }));
  expect(test.groups('a', 'c')).toEqual([['a', 'c']]);
  await test.engine.disassemble(['a'], {});
  // Once a is removed, the row that was left out must not show up in its place.
  expect(test.engine.recordEntities(0, 10).records.map(({ id }) => id)).toEqual(['c']);
});

it('keeps the former version of a record when a new one was damaged on the disk while it waited', async () => {
  const actor = { kind: 'HUMAN', id: 'rita', name: 'Rita' } as const;
  await test.send(person('a', { sourceID: '1' }));
  const { case: reviewCase } = await test.engine.createReviewCase(test.entityOf('a').id, null);
  // The claim locks the entity of a, so the version sent next has to wait and is stored in
  // `waiting`.
  const { lock } = await test.engine.claimReviewCase(reviewCase.id, actor);
  await test.send(person('a', { sourceID: '2' }));
  await test.engine.close();
  const file = new DatabaseSync(join(test.dataDir, 'engine.db'));
  // Without a condition this hits each waiting row; here that is the one new version of a.
  file.exec('UPDATE waiting SET content = substr(content, 1, 30)');
  file.close();

  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  await test.restart();
  expect(log.mock.calls).toEqual([["[engine] new versions of records that can't be read, and are left out: 1"]]);
  log.mockRestore();
  // The lock from before the restart still opens the case. Its release lets waiting versions take
  // their turn, but the one for a can't be read, so a keeps sourceID 1.
  await test.engine.releaseReviewCase(reviewCase.id, lock);
  await test.assembled();
  expect(test.entityOf('a').records).toMatchObject([{ sourceID: '1' }]);
  // The lost version can be sent again and is applied like any other.
  await test.send(person('a', { sourceID: '2' }));
  expect(test.entityOf('a').records).toMatchObject([{ sourceID: '2' }]);
});

it.each(['records', 'bonds'])('names the data folder when the table of its %s is damaged', async (table) => {
  await test.engine.close();
  const path = join(test.dataDir, 'engine.db');
  const db = new DatabaseSync(path);
  // SQLite keeps the number of a table's first page in its schema.
  const { rootpage } = db.prepare('SELECT rootpage FROM sqlite_schema WHERE name = ?').get(table) as {
    rootpage: number;
  };
  db.close();
  const file = openSync(path, 'r+');
  // Pages count from 1, so page 3 starts at byte (3 - 1) * 4096 = 8192. This relies on a page size
  // of 4096 bytes. A page full of zeros is no valid table page, so reading the table fails.
  writeSync(file, Buffer.alloc(4096), 0, 4096, (rootpage - 1) * 4096);
  closeSync(file);
  await expect(test.restart()).rejects.toThrow(`the data folder ${test.dataDir} can't be used: `);
});

it('carries out a change that comes right before it closes, or refuses it', async () => {
  const isCarriedOutOrRefused = async (ticksBefore: number) => {
    // Both outcomes are fine, carried out or refused because of closing. Any other error gives
    // false and fails the test.
    const answer = test.engine.disassemble(['a'], {}).then(
      () => true,
      (error) => error.message === 'the engine is closing',
    );
    // Each `await null` lets one round of microtasks pass, so that closing begins at a slightly
    // different point of the request each time.
    for (let tick = 0; tick < ticksBefore; tick++) await null;
    await test.restart();
    // A request that was dropped would never settle. The immediate then wins the race, and the
    // test fails at once instead of running into its timeout.
    return Promise.race([answer, new Promise((resolve) => setImmediate(resolve, 'no answer'))]);
  };
  for (const ticksBefore of [0, 1, 2, 3, 4, 5]) expect(await isCarriedOutOrRefused(ticksBefore)).toBe(true);
});

it('offers logged events until they are acknowledged', async () => {
  await test.send(person('a', { email: 'anna@example.com' }));
  await test.send(person('b', { email: 'anna@example.com' }));
  const [first] = await test.engine.entityStreamEvents(1);
  expect(first).toMatchObject({ ...test.events[0], ackToken: expect.any(String) });
  const offered = await test.engine.entityStreamEvents(10);
  expect(offered.map(({ type }) => type)).toEqual(['UPDATE']); // the other is hidden for a while
  // An unknown token is handed back and doesn't keep the valid one beside it from being
  // acknowledged.
  expect(await test.engine.acknowledgeEntityStreamEvents([first!.ackToken, 'unknown'])).toEqual({
    acknowledged: 1,
    invalidAckTokens: ['unknown'],
  });
  // The same token counts once; a repetition is no error.
  expect((await test.engine.acknowledgeEntityStreamEvents([first!.ackToken])).acknowledged).toBe(0);
});

/** Records of few people with few addresses, so that they join, contradict each other and fall apart all the time. */
function crowdedRecord(random: (below: number) => number): RecordContent {
  // With 60 ids, records often come again as new versions. Spreading 0 or false adds nothing, so
  // about half have an email, half a phone and a third a date of birth, which lies in 1980 to
  // 1982.
  return person(`r${random(60)}`, {
    firstName: ['Anna', 'Bruno', 'Carla'][random(3)]!,
    ...(random(2) && { email: `mail${random(12)}@example.com` }),
    ...(random(2) && { phone: `+49 30 123456${random(10)}` }),
    ...(random(3) === 0 && { dateOfBirth: `${1980 + random(3)}-05-04` }),
  });
}

/** The records that a chain of edges connects with the first one, itself included. */
function connectedBy(edges: readonly string[], first: string): string[] {
  const connected = new Set([first]);
  // A set that grows while it is iterated also visits what was added. With the edges a:b and b:c,
  // starting from a, the visit to a adds b and the visit to b adds c.
  for (const id of connected) {
    for (const [a, b] of edges.map((edge) => edge.split(':') as [string, string])) {
      if (a === id) connected.add(b);
      if (b === id) connected.add(a);
    }
  }
  return [...connected];
}

// The number is the seed of the random sequence, and it stands in the name of the test, so a
// failing run can be started again with it.
it.each([1, 2, 3, 4, 5, 6])(
  'holds the same in memory, in the file and by its events, after anything (%i)',
  async (seed) => {
    const { below: random } = createRandom(seed);
    const actor = { kind: 'HUMAN', id: 'rita', name: 'Rita' } as const;
    const reviewOne = async () => {
      const { cases } = test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 100 });
      // Without open cases this draws below 1, gets index 0 of an empty list and so undefined,
      // which ends the review.
      const reviewCase = cases[random(cases.length || 1)];
      if (!reviewCase) return;
      const { lock, stale } = await test.engine.claimReviewCase(reviewCase.id, actor);
      // A stale case was closed by the claim itself, so there is no lock to give back.
      if (stale) return;
      // New versions arrive while the case is held, and some of them hit locked entities and have
      // to wait.
      if (random(3) === 0) await test.send(crowdedRecord(random), crowdedRecord(random));
      if (random(3) === 0) return void (await test.engine.releaseReviewCase(reviewCase.id, lock));
      const links = reviewCase.candidates.flatMap((candidate) => candidate.links);
      const verdicts = links.map(({ a, b }) => ({ a, b, keep: random(2) === 0 }));
      // Random verdicts may be refused. The case is then released, since its entities would
      // otherwise stay locked for the remaining rounds.
      await test.engine
        .resolveReviewCase({ id: reviewCase.id, lock, actor, reason: null, verdicts })
        .catch(() => test.engine.releaseReviewCase(reviewCase.id, lock));
    };
    for (let round = 0; round < 150; round++) {
      const records = Array.from({ length: 1 + random(3) }, () => crowdedRecord(random));
      // Keeps the last record of each id, for the requests that carry several records at once.
      const distinct = [...new Map(records.map((record) => [record.id, record])).values()];
      const action = random(10);
      // Of ten draws, 0 to 4 submit records side by side in separate requests, 5 sends up to two
      // in one request, 6 goes through the preview, 7 and 8 remove a record, and 9 reviews a case.
      if (action < 5) await Promise.all(records.map((record) => test.submit([record])));
      else if (action === 5) await test.submit(distinct.slice(0, 2));
      else if (action === 6) await test.submitWithPreview(distinct, true);
      else if (action < 9) await test.engine.disassemble([records[0]!.id], {});
      else await reviewOne();
    }
    await test.assembled();

    const ids = Array.from({ length: 60 }, (_, number) => `r${number}`);
    const state = () => ({
      entities: ids.map((id) => test.find(id)),
      cases: test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 100 }),
    });
    const before = state();
    // Replays the events as a subscriber would. Obsolete entities go before the new ones are set,
    // so an id that stands in both lists of an event is kept.
    const told = new Map<string, string[]>();
    for (const { data } of test.events) {
      for (const { id } of data.obsoleteEntities) told.delete(id);
      for (const { id, recordIDs } of data.entities) told.set(id, recordIDs);
    }
    const held = before.entities.filter((entity) => entity !== null);
    expect(told).toEqual(new Map(held.map(({ id, records }) => [id, records.map((record) => record.id)])));

    // No entity may hold a record that its edges don't connect with the others; otherwise it
    // should have fallen apart.
    for (const { records, edges } of held) expect(connectedBy(edges, records[0]!.id)).toHaveLength(records.length);

    await test.restart();
    await test.assembled();
    // Everything has to come back from the file as it was, including the ids of entities and the
    // open cases.
    expect(state()).toEqual(before);
  },
);
