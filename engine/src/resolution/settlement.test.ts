/*
 * Feeds generated and hand-written person records to a real engine and checks which of them end up
 * together in one entity. The engine in `test` is shared state: it is started anew before each
 * test, and tests that compare two runs remove it and start another one midway. What they compare
 * is the grouping of record IDs, which must stay the same when the order of arrival changes, the
 * engine restarts, records are previewed or deleted, or reviewers act in between. Tests that need
 * to catch the engine in the middle of its work fake `performance.now`, spy on
 * `Settlement.prototype.run` or poll with `setImmediate`.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createRandom } from '../../bench/random.ts';
import { createPeople } from '../../bench/world-people.ts';
import { createChronicle, createShoppers } from '../../bench/world-sparse.ts';
import type { LinkVerdict } from '../engine.ts';
import type { RecordContent } from '../record.ts';
import { Settlement } from './settlement.ts';
import { person, personRules, stopClock, TestEngine } from './test-engine.ts';

/**
 * Built once and shared, as most tests run under the same rules; those that need another strategy
 * call `personRules` themselves.
 */
const rules = await personRules();
/**
 * Tests may replace this, but have to remove the old engine first, as `afterEach` removes just the
 * one that is here at the end.
 */
let test: TestEngine;
beforeEach(async () => {
  test = await TestEngine.start(rules);
});
afterEach(() => test.remove());

it('gives records with many gaps the same companions when they come in another order', async () => {
  const { records } = createShoppers({ records: 1500, isFair: false });
  const companions = async () => {
    await test.send(...records);
    // One sorted string for each record, so that neither the order within a group nor the order of
    // `records` matters when two runs are compared.
    return new Map(records.map(({ id }) => [id, test.groups(id)[0]!.sort().join(' ')]));
  };
  const before = await companions();
  await test.remove();
  test = await TestEngine.start(rules);
  // Shuffles the array in place. The fixed seed gives the same order in each run, so a failure can
  // be repeated.
  createRandom(1).shuffle(records);
  const after = await companions();
  const moved = records.filter(({ id }) => before.get(id) !== after.get(id));
  expect(moved).toEqual([]);
  // Without any link, all 1500 records would have strings of their own and the comparison above
  // would hold for nothing. Fewer than 1200 different strings prove that many were linked.
  expect(new Set(after.values()).size).toBeLessThan(0.8 * records.length);
});

it('knows how many people of one name there are whoever of them came last', async () => {
  const jean = { firstName: 'Jean', lastName: 'Martin' };
  const bearers = (place: string, yearOf: (at: number) => number) =>
    Array.from({ length: 110 }, (_, at) => {
      // Gives valid dates with months 01 to 09 and days 10 to 28: 0 becomes 01-10, 20 becomes
      // 03-11. As 9 and 19 have no common divisor, the pair of month and day doesn't repeat within
      // 110 people.
      const dateOfBirth = `${yearOf(at)}-0${1 + (at % 9)}-${10 + (at % 19)}`;
      return person(`${place} ${at}`, {
        ...jean,
        dateOfBirth,
        address: { street: `Weg ${at}`, city: `${place} ${at}` },
      });
    });
  // The first set shares one year of birth, the second spreads over 1920 to 1999, so the two sets
  // tell different things about the name depending on which comes last.
  const both = [bearers('Ort', () => 1950), bearers('Dorf', (at) => 1920 + (at % 80))];
  // December and the 30th occur in neither set, so no one but 'a' and 'b' has this date of birth.
  const born = { ...jean, dateOfBirth: '1971-12-30' };
  const groups: string[][][] = [];
  for (const others of [both, both.toReversed()]) {
    await test.remove();
    test = await TestEngine.start(rules);
    // The two in question come first in both rounds; what changes is just the order of the two
    // sets behind them.
    await test.send(person('a', { ...born, address: { city: 'Ulm' } }), person('b', born), ...others.flat());
    groups.push(test.groups('a', 'b'));
  }
  // Demands the same answer in both rounds, not a particular one.
  expect(groups[0]).toEqual(groups[1]);
});

it('finds by what two records tell together whom neither of them finds alone', async () => {
  const email = 'anna@example.com';
  const born = { dateOfBirth: '1980-03-14' };
  const address = { city: 'Ulm' };
  const married = person('married', { lastName: 'Vogt', ...born, address });
  await test.send(person('date', { email, ...born }), married);
  expect(test.groups('date', 'married')).toHaveLength(2);
  // Shares its mailbox with 'date' and its city with 'married'. Together with 'date' it tells both
  // the date of birth and the city, which is enough to reach 'married', whom each of them had
  // missed alone.
  await test.send(person('city', { email, address }));
  expect(test.groups('date', 'married')).toHaveLength(1);
});

it('gives each record to the one of two namesakes of one home who has its mailbox', async () => {
  const address = { street: 'Lerchenweg', houseNumber: '33', postalCode: '10133', city: 'Ulm' };
  const recordsOf = (name: string, dateOfBirth: string) => {
    const email = `${name}@example.com`;
    // Each record tells two of the three facts. The address is the same for both people, so the
    // second record of each can be told apart by its mailbox alone, and the third one ties that
    // mailbox to a date of birth.
    return [
      { dateOfBirth, address },
      { email, address },
      { dateOfBirth, email },
    ].map((fields, at) => person(`${name} ${at}`, fields));
  };
  const [mother, daughter] = [recordsOf('mother', '1943-03-01'), recordsOf('daughter', '1978-11-05')];
  await test.send(...mother, ...daughter);
  expect(test.groups('mother 0', 'daughter 0')).toEqual([mother, daughter].map((ofOne) => ofOne.map(({ id }) => id)));
});

/**
 * The days of birth, 04 and 14, differ in one digit, and one surname is misspelt. Whether the two
 * are linked at once or have to wait depends on what comes with them, so the tests below send them
 * alone or among `others`.
 */
const doubtful = [
  person('a', { dateOfBirth: '1975-05-04', email: 'anna@example.com' }),
  person('b', { dateOfBirth: '1975-05-14', lastName: 'Bergr' }),
];
/** So many that they are an import. */
const others = Array.from({ length: 50 }, (_, at) => person(`r${at}`, { firstName: 'Otto', lastName: `Name ${at}` }));

it('links a doubtful record at once when it comes alone', async () => {
  for (const record of doubtful) await test.submit([record]);
  // Waits just until 'b' has an entity, not until all work is done. The link must be there at that
  // very moment.
  while (!test.find('b')) await new Promise(setImmediate);
  expect(test.groups('a', 'b')).toEqual([['a', 'b']]);
});

it('asks about the same one of two who come in one import, whoever is first', async () => {
  stopClock();
  const askedAbout = async (...records: readonly RecordContent[]) => {
    await test.send(...others, ...records);
    return test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 10 }).cases.map(({ recordIDs }) => recordIDs);
  };
  const asked = await askedAbout(...doubtful);
  await test.remove();
  test = await TestEngine.start(rules);
  // The second run starts with an empty engine and the same records, with 'a' and 'b' swapped.
  expect(await askedAbout(...doubtful.toReversed())).toEqual(asked);
  // Two empty lists would be equal as well, so one case must really have been raised.
  expect(asked).toHaveLength(1);
});

it('links doubtful records also when the engine ends before their import is over', async () => {
  stopClock();
  // Submits each record by itself, but without waiting for the one before, so that they arrive as
  // a crowd.
  await Promise.all([...others, ...doubtful].map((record) => test.submit([record])));
  while (!test.find('b')) await new Promise(setImmediate);
  // 'b' is stored but not yet linked. This shows that the restart below really interrupts
  // unfinished work.
  expect(test.groups('a', 'b')).toHaveLength(2);
  await test.restart();
  await test.assembled();
  expect(test.groups('a', 'b')).toEqual([['a', 'b']]);
});

it('links doubtful records also while one review after the other ends', async () => {
  await test.send(person('c', { lastName: 'Vogt' }));
  // This case is about 'c', who has nothing to do with the doubtful pair. It is just there to be
  // claimed and released.
  const { case: reviewCase } = await test.engine.createReviewCase(test.entityOf('c').id, null);
  const actor = { kind: 'HUMAN', id: 'rita', name: 'Rita' } as const;
  await Promise.all([...others, ...doubtful].map((record) => test.submit([record])));
  const areJoined = () => test.find('a')?.records.some(({ id }) => id === 'b') === true;
  // Keeps reviews beginning and ending with 10 ms in between. The limit of 1000 lets the test fail
  // at the expectation below instead of going round forever.
  for (let reviews = 0; reviews < 1000 && !areJoined(); reviews++) {
    const { lock } = await test.engine.claimReviewCase(reviewCase.id, actor);
    await test.engine.releaseReviewCase(reviewCase.id, lock);
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
  expect(areJoined()).toBe(true);
});

it('links the same records whether the engine has ended between two imports or not', async () => {
  const { records } = createChronicle({ records: 1500, isFair: false });
  const companions = async (between: () => Promise<void>) => {
    await test.send(...records.slice(0, 750));
    await between();
    await test.send(...records.slice(750));
    // A plain array will do here, as both runs send the records in the same order.
    return records.map(({ id }) => test.groups(id)[0]!.sort().join(' '));
  };
  const before = await companions(async () => {});
  await test.remove();
  test = await TestEngine.start(rules);
  // The second half must find in the stored state all that the running engine would have known
  // about the first 750 records.
  expect(await companions(() => test.restart())).toEqual(before);
});

it('judges what has changed also when the engine ends before it has', async () => {
  const { records } = createShoppers({ records: 1200, isFair: false });
  const companions = () => records.map(({ id }) => test.groups(id)[0]!.sort().join(' '));
  await test.send(...records);
  const before = companions();
  const changed = records.slice(0, 200);
  // Each of the 200 records keeps its ID but takes over what the next one says; the last, at 199,
  // takes that of the first. `changed` itself keeps the old contents, which are sent back below.
  await test.send(...changed.map((record, at) => ({ ...changed[(at + 1) % changed.length]!, id: record.id })));
  // Proves that the swap has moved somebody, as otherwise undoing it would show nothing.
  expect(companions()).not.toEqual(before);
  await Promise.all(changed.map((record) => test.submit([record])));
  // Waits until the old contents are stored again, but not until they are judged, so that the
  // restart can fall between the two.
  while (changed.some(({ id, email }) => test.find(id)?.records.find((one) => one.id === id)?.email !== email))
    await new Promise(setImmediate);
  await test.restart();
  await test.assembled();
  expect(companions()).toEqual(before);
});

it('links the same records whether one of them was previewed before or not', async () => {
  const address = { street: 'Grange Road', houseNumber: '77', postalCode: 'KB9 5XY', city: 'Kelbridge' };
  const aaron = { firstName: 'Aaron', lastName: 'Shering' };
  const newcomer = person('c', { ...aaron, dateOfBirth: '1939-08-08', address });
  await test.submit([person('a', { ...aaron, firstName: 'Anaron', phone: '07010 859683', address })]);
  // At this time just 'a' is there. 'b' comes between the preview and the real submission of 'c',
  // so whatever the preview has found out is outdated by then.
  await test.submitWithPreview([newcomer], true);
  await test.submit([person('b', { ...aaron, phone: '07010 859683' })]);
  await test.submit([newcomer]);
  await test.send(person('d', { ...aaron, lastName: 'Sehring', address }));
  // 'b' shares the phone number with 'a' but has no address, while 'c' and 'd' share the address
  // with 'a' but have no phone number. So 'a' has to hold all four together.
  expect(test.groups('a', 'b', 'c', 'd')).toEqual([['a', 'b', 'c', 'd']]);
});

it('asks reviewers about nobody whom a later record of the same import has brought together', async () => {
  await test.remove();
  test = await TestEngine.start(await personRules('defer'));
  await test.send(...createChronicle({ records: 2000, isFair: false }).records);
  const { cases } = test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 1000 });
  // Keeps the cases with at least one link whose two records are still in different entities, that
  // is, those where there is still something to ask.
  const apart = cases.filter(({ candidates }) =>
    candidates.some(({ links }) => links.some(({ a, b }) => test.groups(a, b).length === 2)),
  );
  // Guards against passing with hardly any cases to look at.
  expect(cases.length).toBeGreaterThan(10);
  expect(apart).toHaveLength(cases.length);
});

it('forgets what deleted records have told', async () => {
  const { records } = createShoppers({ records: 1200, isFair: false });
  const stay = records.slice(0, 900);
  const companions = () => stay.map(({ id }) => test.groups(id)[0]!.sort().join(' '));
  await test.send(...stay);
  const before = companions();
  await test.send(...records.slice(900));
  // Deletes the last 300 records one by one. The 900 that stay must then be grouped as if the
  // others had never come.
  for (const { id } of records.slice(900)) await test.engine.disassemble([id], {});
  await test.assembled();
  expect(companions()).toEqual(before);
});

it('gives records that say the same one entity, however little that is', async () => {
  const nameless = { firstName: 'Otto', lastName: '', address: { city: 'Kiel' } };
  // The 50 others are called Otto too, so the first name hardly singles anybody out. What counts
  // is that the three say the same; their `sourceID` differs and must not keep them apart.
  await test.send(...others, ...['a', 'b', 'c'].map((id) => person(id, { ...nameless, sourceID: id })));
  expect(test.groups('a', 'b', 'c')).toEqual([['a', 'b', 'c']]);
});

it('takes a mere name that many bear for one person only where it is written the same', async () => {
  const bearers = Array.from({ length: 60 }, (_, at) => ({ address: { street: `Weg ${at}`, city: `Ort ${at}` } }));
  const called = (id: string, firstName: string, lastName: string) => person(id, { firstName, lastName });
  await test.send(
    ...bearers.map((fields, at) => person(`jean ${at}`, { ...fields, firstName: 'Jean', lastName: 'Martin' })),
    called('a', 'Jean', 'Martin'),
    called('b', 'Jean', 'Martin'),
    called('c', 'JEAN', 'MARTIN'),
    called('d', 'Ottilie', 'Zander'),
    called('e', 'OTTILIE', 'ZANDER'),
  );
  // 63 records bear the name Jean Martin in some spelling, so 'c' in capitals stays alone while
  // 'a' and 'b' are written the same. Two records bear the other name, so there capitals make no
  // difference.
  expect(test.groups('a', 'b', 'c', 'd', 'e')).toEqual([['a', 'b'], ['c'], ['d', 'e']]);
});

/**
 * Twenty words that serve as cities, as parts of streets and surnames, and as names of colleagues.
 */
const cities =
  'Aachen Bonn Celle Dresden Essen Fulda Gera Halle Isny Jena Kiel Lindau Mainz Neuss Olpe Passau Rostock Soest Trier Ulm';

/**
 * Of each 15 records one gets this first name and another this surname, 134 of each in 2000. No
 * record gets both from here.
 */
const namesakes = createPeople({ records: 2000, isFair: false }).records.map((record, at) => ({
  ...record,
  ...(at % 15 === 1 && { firstName: 'Anna' }),
  ...(at % 15 === 2 && { lastName: 'Berger' }),
}));

// `known` is the one fact that all gifts of a run share; the rest of their address differs.
describe.each([
  ['mailbox', { email: 'anna@example.com' }],
  ['phone number', { phone: '+49 171 1234567' }],
  ['date of birth', { dateOfBirth: '1980-03-14' }],
])('knows somebody by his %s also when he has sent dozens of gifts to others', (_what, known) => {
  const gift = (at: number) => {
    // Steps through cities and streets at different paces: gift 0 goes to Dresdener Weg 0 in
    // Aachen, gift 1 to Kieler Weg 1 in Bonn. As the street contains the number of the gift, no
    // two addresses are the same.
    const [city, street] = [cities.split(' ')[at % 20], cities.split(' ')[(at * 7 + 3) % 19]];
    return person(`gift ${at}`, { ...known, address: { street: `${street}er Weg ${at}`, city: `${city}` } });
  };

  // Each row gives the number of gifts, a label and the records that are sent along. The parameter
  // `others` hides the constant of the same name.
  it.each([
    [30, 'alone', []],
    [60, 'among others', others],
    [31, 'among hundreds with one of his names', namesakes],
  ])('%s, %s', async (count, _among, others) => {
    for (const strategy of ['merge', 'defer'] as const) {
      await test.remove();
      test = await TestEngine.start(await personRules(strategy));
      const gifts = Array.from({ length: count }, (_, at) => gift(at));
      // All rows have at least 30 gifts, so these three exist. They must find their way despite
      // the misspelt surname.
      for (const at of [7, 14, 21]) gifts[at]!.lastName = 'Bergre';
      await test.send(...others, ...gifts);
      // Comes after the import and by itself, with the next free number.
      await test.send(gift(count));
      // One entity must hold all gifts, including the late one that isn't asked for here: 31
      // records for a count of 30.
      expect(test.groups(...gifts.map(({ id }) => id))).toEqual([expect.objectContaining({ length: count + 1 })]);
      const { cases } = test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 100 });
      expect(cases.filter(({ recordIDs }) => recordIDs[0]!.startsWith('gift'))).toEqual([]);
    }
  });

  it('30, among colleagues who share it', async () => {
    const names = cities.split(' ').slice(0, 9);
    const colleagues = names.map((name) => person(name, { firstName: name, lastName: name, ...known }));
    const gifts = Array.from({ length: 30 }, (_, at) => gift(at));
    await test.send(...colleagues, ...gifts);
    // Exactly 30, not 39: the gifts belong together, but none of the nine colleagues with the same
    // `known` may slip in.
    expect(test.groups(...gifts.map(({ id }) => id))).toEqual([expect.objectContaining({ length: 30 })]);
  });
});

it('makes no address of the street of one home and the house number of another', async () => {
  const rosalind = (id: string, fields: Partial<RecordContent>) =>
    person(id, { firstName: 'Rosalind', lastName: 'Jones', ...fields });
  const phone = '+44 7911 401258';
  const home = (street: string, houseNumber: string, postalCode: string, city: string) => ({
    address: { street, houseNumber, postalCode, city },
  });
  // 'a' and 'b' are joined by their phone number. 'c' has the postal code of 'a' and the house
  // number of 'b', so it fits the two together but neither home by itself, and has to stay alone.
  await test.send(
    rosalind('a', { phone, ...home('Mill Lane', '276', 'NE1 7RU', 'Phillipston') }),
    rosalind('b', { phone, ...home('Church Road', '327', 'SW1A 2AB', 'Cooperton') }),
    rosalind('c', { ...home('High Street', '327', 'NE1 7RU', 'Johnsonton') }),
  );
  expect(test.groups('a', 'b', 'c')).toEqual([['a', 'b'], ['c']]);
});

it('gives a record that comes later the entity of one that says the same, however many share what they say', async () => {
  const email = 'info@example.com';
  const { records } = createPeople({ records: 150, isFair: false });
  const colleagues = records.map((record) => ({ ...record, email }));
  const nameless = { lastName: '', email };
  // 'a' is one of 151 records with this mailbox, so the mailbox alone says little about who it is.
  await test.send(person('a', nameless), ...colleagues);
  await test.send(person('b', nameless));
  // 'b' must join the one record that says the same, and none of the 150 colleagues.
  expect(test.groups('a', 'b')).toEqual([['a', 'b']]);
});

it('asks no more about a link that others have made needless, but keeps the cases that somebody has made', async () => {
  const phone = '+49 30 1234567';
  const born = { phone, dateOfBirth: '1975-05-04' };
  const emails = ['anna@example.com', 'berger@example.org'] as const;
  // The same phone number but different mailboxes: too little to link them, enough to raise a
  // case.
  await test.send(person('a', { phone, email: emails[0] }), person('b', { phone, email: emails[1] }));
  const openCases = () => test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 10 }).cases;
  const [raised] = openCases();
  const { case: byHand } = await test.engine.createReviewCase(test.entityOf('a').id, null);
  expect(openCases()).toHaveLength(2);
  // 'a2' has the mailbox of 'a' and 'b2' that of 'b', and these two share a date of birth. This
  // leads from 'a' over 'a2' and 'b2' to 'b' without the link that was asked about.
  await test.send(...others, person('a2', { ...born, email: emails[0] }), person('b2', { ...born, email: emails[1] }));
  expect(test.groups('a')).toEqual([['a', 'b', 'a2', 'b2']]);
  expect(openCases().map(({ id }) => id)).toEqual([byHand.id]);
  const actor = { kind: 'HUMAN', id: 'rita', name: 'Rita' } as const;
  // A reviewer may still have the vanished case on the screen, so claiming it has to answer that
  // it is stale instead of failing.
  expect(await test.engine.claimReviewCase(raised!.id, actor)).toMatchObject({ stale: true });
});

it('judges all again that an earlier version has linked otherwise', async () => {
  const born = { dateOfBirth: '1975-05-04', email: 'anna@example.com' };
  await test.send(...others, person('a', born), person('b', born));
  const before = test.groups('a', ...others.map(({ id }) => id));
  // Takes all links out of the file, gives each record an entity of its own and sets the version
  // number back, so that the engine has to judge everything again when it starts.
  await test.restart((file) =>
    file.exec(`DELETE FROM edges; UPDATE members SET entity = record; PRAGMA user_version = 5`),
  );
  await test.assembled();
  expect(test.groups('a', ...others.map(({ id }) => id))).toEqual(before);
  expect(test.groups('b')).toEqual([['a', 'b']]);
});

it.each([
  ['are judged again', 0],
  ['come to other entities', 20],
])('leaves together whom a reviewer keeps together while all %s', async (_what, turns) => {
  const pair = [person('a', { firstName: 'Hans' }), person('b', { firstName: 'Gregor', lastName: 'Stein' })];
  // Makes 50 couples who share a mailbox, 100 records in all, so that there is plenty to judge
  // besides the pair.
  const couples = others.flatMap((other, at) => {
    const otto = { ...other, lastName: `Name${at}`, email: `otto${at}@example.com` };
    return [otto, { ...otto, id: `${other.id} again`, phone: `030 ${5_550_000 + at}` }];
  });
  await test.send(...couples, ...pair);
  const ofPair = `FROM records WHERE content ->> 'id' IN ('a', 'b')`;
  // Splits up all records, then puts 'a' and 'b' into one entity with a link between them. So the
  // file holds the pair as joined, though their names differ, and the new judgement would have a
  // reason to part them.
  await test.restart((file) =>
    file.exec(`DELETE FROM edges; UPDATE members SET entity = record;
      UPDATE members SET entity = (SELECT max(arrival) ${ofPair}) WHERE record IN (SELECT arrival ${ofPair});
      INSERT INTO edges SELECT max(arrival), min(arrival), 'LAST_NAME' ${ofPair};
      PRAGMA user_version = 5`),
  );
  const { engine } = test;
  const { case: byHand } = await engine.createReviewCase(test.entityOf('a').id, null);
  const decide = async () => {
    const actor = { kind: 'HUMAN', id: 'rita', name: 'Rita' } as const;
    const { lock } = await engine.claimReviewCase(byHand.id, actor);
    const verdicts = [{ a: 'a', b: 'b', keep: true }];
    await engine.resolveReviewCase({ id: byHand.id, lock, verdicts, actor, reason: null });
  };
  // Too much for one step.
  let now = performance.now();
  // Each look at the clock moves it on by 10 ms, so the time for a step runs out after a few
  // looks, however fast the machine is.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => (now += 10));
  // Taken before the spy is set, so that the replacement below calls the real method.
  const { run } = Settlement.prototype;
  const judging = vi.spyOn(Settlement.prototype, 'run');
  const decided = new Promise<void>((resolve, reject) => {
    // Lets the first run begin as usual and starts the reviewer's decision beside it. The run's
    // own result is returned without waiting for the decision, as otherwise the two couldn't
    // overlap. It is a `function` because the real method needs its `this`.
    judging.mockImplementationOnce(function (this: Settlement, options) {
      const isOver = run.call(this, options);
      const wait = async () => {
        // Counts up to and including `turns`: one turn of the event loop for 0, and 21 for 20. So
        // the decision falls early in the judgement or further into it.
        for (let turn = 0; turn <= turns; turn++) await new Promise(setImmediate);
      };
      wait().then(decide).then(resolve, reject);
      return isOver;
    });
  });
  await decided;
  await test.assembled();
  for (const mock of [clock, judging]) mock.mockRestore();
  expect(test.groups('a')).toEqual([['a', 'b']]);
});

describe('while all are judged again', () => {
  const { records } = createChronicle({ records: 1500, isFair: false });
  const companions = () => records.map(({ id }) => test.groups(id)[0]!.sort().join(' '));

  /** Does this again and again meanwhile, and tells how the judgement has ended: `true` if it hadn't to begin anew. */
  async function whileJudged(work: () => Promise<unknown>): Promise<unknown> {
    const judging = vi.spyOn(Settlement.prototype, 'run');
    // Too much for one step.
    let now = performance.now();
    const clock = vi.spyOn(performance, 'now').mockImplementation(() => (now += 0.5));
    // Just the version number is set back here; the links stay in the file.
    await test.restart((file) => file.exec('PRAGMA user_version = 5'));
    while (judging.mock.calls.length === 0) await new Promise(setImmediate);
    // The result stays 'incomplete' until the promise of the first run settles, so `work` is
    // repeated for as long as that run lasts.
    while (judging.mock.settledResults[0]!.type === 'incomplete') await work();
    const [first] = judging.mock.settledResults;
    for (const mock of [clock, judging]) mock.mockRestore();
    // The first run needn't be the last one, so wait until the engine has nothing left to do.
    await test.assembled();
    return first!.value;
  }

  it('follows all answers of a reviewer, however quickly they come', async () => {
    await test.remove();
    test = await TestEngine.start(await personRules('defer'));
    await test.send(...records);
    const actor = { kind: 'HUMAN', id: 'rita', name: 'Rita' } as const;
    const answers: LinkVerdict[] = [];
    const answer = async () => {
      const [next] = test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 1 }).cases;
      const { lock } = await test.engine.claimReviewCase(next!.id, actor);
      const links = next!.candidates.flatMap((candidate) => candidate.links);
      // Keeps at most the first link of a case, and none when the number of verdicts so far is
      // divisible by 3. With one link for each case this gives no, yes, yes, no and so on, so both
      // kinds of answer occur.
      const verdicts = links.map(({ a, b }, at) => ({ a, b, keep: at === 0 && answers.length % 3 > 0 }));
      await test.engine.resolveReviewCase({ id: next!.id, lock, verdicts, actor, reason: null });
      // Added after the engine has accepted them, so that `answers` holds nothing that was
      // refused.
      answers.push(...verdicts);
    };
    expect(await whileJudged(answer)).toBe(true);
    expect(answers.length).toBeGreaterThan(5);
    // An answer is followed if its two records are in one entity exactly when it said to keep
    // them. Comparing the lists shows which answers got lost.
    const areFollowed = () => answers.filter(({ a, b, keep }) => (test.groups(a, b).length === 1) === keep);
    expect(areFollowed()).toEqual(answers);
    const before = companions();
    // Judges all once more without a reviewer: the answers must hold from what is stored.
    await whileJudged(() => new Promise(setImmediate));
    expect(companions()).toEqual(before);
  });

  it('takes no preview of another version of a record for a change', async () => {
    await test.send(...records);
    const before = companions();
    // Has the ID of a stored record but other contents. If it counted as a change, the judgement
    // would have to begin anew or the groups would differ.
    const preview = () => test.submitWithPreview([{ ...records[7]!, firstName: 'Ottilie', email: '' }], true);
    expect(await whileJudged(preview)).toBe(true);
    expect(companions()).toEqual(before);
  });
});

it('takes nothing for decided when somebody opens a case that it is about to make needless', async () => {
  await test.remove();
  test = await TestEngine.start(await personRules('defer'));
  // Father and son share surname and phone number but not the date of birth. The order tells just
  // what both share, so it could be from either and stays alone.
  const families = Array.from({ length: 40 }, (_, at) => {
    const voss = {
      lastName: `V${cities.split(' ')[at % 20]}ss${at < 20 ? 'er' : 'mann'}`,
      phone: `030 ${5_550_000 + at}`,
    };
    const son = person(`son${at}`, { ...voss, dateOfBirth: '1980-07-09' });
    return {
      father: person(`father${at}`, { ...voss, dateOfBirth: '1950-03-04' }),
      son,
      order: person(`order${at}`, voss),
    };
  });
  await test.send(...families.flatMap(({ father, son, order }) => [father, son, order]));
  const alone = () => families.filter(({ order }) => test.groups(order.id)[0]!.length === 1);
  expect(alone()).toHaveLength(40);

  // Too much for one step: some orders are with the father while others still wait for it.
  let now = performance.now();
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => (now += 0.5));
  // Once the son has no phone number and another first name, the order fits the father better and
  // can join him. Forty separate submissions spread this over time.
  await Promise.all(families.map(({ son }) => test.submit([{ ...son, firstName: 'Otto', phone: '' }])));
  let opened = 0;
  while (test.engine.assemblyStatus().state !== 'READY') {
    await new Promise(setImmediate);
    const { cases } = test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 100 });
    // Looks for a case with a candidate that is already in the entity the case is about: the link
    // is made, but the case is still open.
    const needless = cases.find(({ entityID, candidates }) => candidates.some((other) => other.entityID === entityID));
    if (needless) opened++;
    // Claims the case in just that gap, which must not turn the link into somebody's decision.
    if (needless) await test.engine.claimReviewCase(needless.id, { kind: 'HUMAN', id: 'rita', name: 'Rita' });
  }
  clock.mockRestore();
  // Makes sure that the gap was hit at least once, as otherwise the rest would prove nothing.
  expect(opened).toBeGreaterThan(0);

  // With the sons as they were, each order is ambiguous again and has to leave the father. A link
  // taken for decided would hold it there.
  await test.send(...families.map(({ son }) => son));
  expect(alone()).toHaveLength(40);
});
