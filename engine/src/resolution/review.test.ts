/*
 * Sends small sets of person and company records to a freshly started engine and checks which of
 * them end in one entity, which doubts become review cases, and what a reviewer's verdicts change.
 * The usual path is to send records, read the open cases, claim one, and pass the claim's lock
 * with verdicts on its links to the resolution. Merging rules join a weak link at once and ask
 * afterwards, deferring rules keep both sides apart until the answer. The helpers that ask or
 * decide work on the shared variable `test`, so an engine must be started before they are called.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import type { Claim, LinkVerdict, ReviewActor, ReviewCase } from '../engine.ts';
import { shippedRules } from '../matching/test-records.ts';
import type { RecordContent } from '../record.ts';
import { person, personRules, TestEngine } from './test-engine.ts';

/**
 * Both rule sets are loaded while the module is, because the tables of `it.each` and
 * `describe.each` are read before any hook or test runs. Many engines are started with the same
 * two objects, so a test must not change them in place.
 */
const merging = await personRules('merge');
const deferring = await personRules('defer');
/**
 * Rita is the default claimant, and `resolve` decides in her name whoever has claimed. Otto stands
 * for a second party, needed where a case is claimed by somebody other than its holder.
 */
const rita: ReviewActor = { kind: 'HUMAN', id: 'rita', name: 'Rita' };
const otto: ReviewActor = { kind: 'AGENT', id: 'otto', name: 'Otto' };

/**
 * The helpers read this variable when they are called, so they follow whichever engine was started
 * last. The hook removes just that one: a test that starts several engines in a loop has to remove
 * the earlier ones itself.
 */
let test: TestEngine;
afterEach(() => test.remove());

/**
 * The default page of ten is enough for small scenarios. Where unrelated questions can fill the
 * first page, a larger limit has to be given, or the case looked for may not be in the list.
 */
const openCases = (limit = 10) => test.engine.reviewCases({ status: 'OPEN', cursor: null, limit });
const claim = (reviewCase: ReviewCase, actor = rita) => test.engine.claimReviewCase(reviewCase.id, actor);
/**
 * Takes the whole claim but uses its lock alone. A test can therefore pass a claim with another
 * lock to see it refused, or use the same claim again after a refusal.
 */
const resolve = (reviewCase: ReviewCase, { lock }: Claim, verdicts: LinkVerdict[]) =>
  test.engine.resolveReviewCase({ id: reviewCase.id, lock, verdicts, actor: rita, reason: 'same signature' });

// Their number links them, and their e-mail addresses speak against it.
const home = { phone: '+49 30 1234567' };
const a = person('a', { ...home, email: 'anna@example.com' });
const b = person('b', { ...home, email: 'berger@example.org' });

/**
 * Twenty names, and the number matters: streets and towns are picked by `% 20` and by `19 - at`,
 * so a shorter list would put "undefined" into addresses.
 */
const cities = (
  'Kiel Ulm Fulda Bremen Jena Worms Trier Essen Aachen Coburg ' +
  'Goslar Husum Lindau Minden Passau Rostock Soest Verden Zwickau Dessau'
).split(' ');

// While the case is claimed, its entity is held as it is, so "late" has to wait outside although
// its mailbox would join it. The second version differs in `recordedAt` alone and must not make
// the engine forget that the record is still waiting.
it('joins whom it belongs to when the review of him ends, although its date has changed meanwhile', async () => {
  test = await TestEngine.start(merging);
  const email = 'anna@example.com';
  await test.send(person('a', { email }), person('b', { email }));
  // With null as the second entity the case is about one entity alone, here the joined "a" and
  // "b".
  const { case: byHand } = await test.engine.createReviewCase(test.entityOf('a').id, null);
  const { lock } = await claim(byHand);
  await test.send(person('late', { email }));
  await test.send(person('late', { email, recordedAt: '2026-05-01T00:00:00Z' }));
  expect(test.groups('a', 'late')).toEqual([['a', 'b'], ['late']]);
  await test.engine.releaseReviewCase(byHand.id, lock);
  // The release itself doesn't wait until held back records are joined, so the groups are read
  // after `assembled`.
  await test.assembled();
  expect(test.groups('a', 'late')).toEqual([['a', 'b', 'late']]);
});

describe('a record that can be of a mother or her daughter of the same name', () => {
  // Name and number are the same for all three. The two dates exclude mother and daughter from
  // each other, while "torn" has no date and so fits both equally well.
  const family = [
    person('mother', { ...home, dateOfBirth: '1950-03-14' }),
    person('daughter', { ...home, dateOfBirth: '1978-11-02' }),
    person('torn', home),
  ];

  // Each row holds the groups before the review and the `deferred` flag of both candidates. With
  // merging, "torn" already sits with the mother, so her link isn't deferred but the daughter's
  // is. With deferring all three are alone and both links are deferred.
  it.each([
    ['merge', merging, [['mother', 'torn'], ['daughter']], [false, true]],
    ['defer', deferring, [['mother'], ['daughter'], ['torn']], [true, true]],
  ] as const)('goes to a reviewer, who moves it (%s)', async (_strategy, rules, groups, deferred) => {
    test = await TestEngine.start(rules);
    await test.send(...family);
    expect(test.groups('mother', 'daughter', 'torn')).toEqual(groups);
    const { cases, openCount } = openCases();
    expect(openCount).toBe(1);
    expect(cases[0]!.exclusions).toEqual([{ a: 'mother', b: 'daughter' }]);
    expect(cases[0]!.candidates.map((candidate) => [candidate.links[0]!.b, candidate.deferred])).toEqual([
      ['mother', deferred[0]],
      ['daughter', deferred[1]],
    ]);
    const held = await claim(cases[0]!);
    // Keeping both links would bring mother and daughter together through "torn", which their
    // dates forbid. The refusal leaves the claim intact: the next resolution uses the same lock.
    const both = ['mother', 'daughter'].map((b) => ({ a: 'torn', b, keep: true }));
    await expect(resolve(cases[0]!, held, both)).rejects.toThrow(
      /^vandrel\.contradiction: "mother" and "daughter" can't be joined: /,
    );
    await resolve(cases[0]!, held, [
      { a: 'torn', b: 'mother', keep: false },
      { a: 'torn', b: 'daughter', keep: true },
    ]);
    expect(test.groups('mother', 'daughter')).toEqual([['mother'], ['daughter', 'torn']]);
  });

  // The pair called Carla is sent first and yet listed second. "torn" scores about 0.5 for each of
  // its two candidates, as it can belong to one as well as to the other, while the link of the
  // pair scores about 0.984. The undecided question comes before the nearly certain one.
  it.each([merging, deferring])(
    'is as likely of either, and asked about before who is only doubtful',
    async (rules) => {
      test = await TestEngine.start(rules);
      const doubtful = [a, b].map((record) => ({ ...record, firstName: 'Carla', phone: '+49 40 7654321' }));
      await test.send(...doubtful, ...family);
      const { cases } = openCases();
      const scores = cases.map(({ candidates }) => candidates.map(({ links }) => links[0]!.rules[0]!.score));
      expect(scores).toEqual([[expect.closeTo(0.5, 2), expect.closeTo(0.5, 2)], [expect.closeTo(0.984, 3)]]);
    },
  );

  // "torn" knows no more than postal code and town, which both others share. Their dates and
  // streets differ, so a record without either must not become a bridge between them. It becomes
  // the one case.
  it('joins nobody of another date and home when it tells nothing but the town of both', async () => {
    test = await TestEngine.start(merging);
    const at = (street: string, houseNumber: string) => ({ street, houseNumber, postalCode: '13353', city: 'Berlin' });
    await test.send(
      person('older', { dateOfBirth: '1972-11-10', address: at('Müllerstr.', '50') }),
      person('younger', { dateOfBirth: '1984-06-22', address: at('Seestr.', '19') }),
      person('torn', { address: { postalCode: '13353', city: 'Berlin' } }),
    );
    expect(test.groups('older', 'younger')).toHaveLength(2);
    expect(openCases().cases.map(({ recordIDs }) => recordIDs)).toEqual([['torn']]);
  });

  describe.each([
    ['merge', merging],
    ['defer', deferring],
  ])('of one town (%s)', (_name, rules) => {
    // The town without street or postal code is the weakest hint used here. Everything else about
    // "one" and "other" differs: street, number, and the e-mail address, which is built from the
    // ID.
    const town = { address: { city: 'Lüneburg' } };
    const at = (id: string, street: string, phone: string) =>
      person(id, { phone, email: `${id}@example.com`, address: { street, houseNumber: '5', city: 'Lüneburg' } });
    const one = at('one', 'Lindenstraße', '04131 111000');
    const other = at('other', 'Bardowicker Straße', '04131 222000');
    // The three variants share one ID because each is sent to an engine of its own. The first
    // tells the town alone, the second adds an initial, the third a date that neither of the two
    // carries.
    const torn = [
      person('torn', town),
      person('torn', { ...town, firstName: 'A.' }),
      person('torn', { ...town, dateOfBirth: '1972-11-10' }),
    ];

    it.each(torn)('brings nobody together who has another home and number (%#)', async (record) => {
      test = await TestEngine.start(rules);
      await test.send(one, other);
      await test.send(record);
      expect(test.groups('one', 'other')).toHaveLength(2);
      expect(openCases().cases.map(({ recordIDs }) => recordIDs)).toEqual([['torn']]);
      // A further record of the same town, now with a postal code, brings a second chance for a
      // bridge. The count is only compared with zero, because this record may add to the open
      // questions; what matters is that the doubt doesn't vanish.
      await test.send(person('next', { address: { ...town.address, postalCode: '21335' } }));
      expect(test.groups('one', 'other')).toHaveLength(2);
      expect(openCases().openCount).toBeGreaterThan(0);
    });

    // "a" and "b" have the same name and town, but each also has the number of one side. The
    // number settles where each belongs, so nothing is asked, and the town they share must not
    // connect the two pairs.
    it('is with whoever has its number, and doesn’t lead from there to the other one', async () => {
      test = await TestEngine.start(rules);
      await test.send(one, other);
      await test.send(person('a', { ...town, phone: one.phone! }), person('b', { ...town, phone: other.phone! }));
      expect(test.groups('one', 'other')).toEqual([
        ['one', 'a'],
        ['other', 'b'],
      ]);
      expect(openCases().openCount).toBe(0);
    });

    // The date of "insured" equals that of "one" and thereby decides. Without that rule its town
    // would also lead to "other", who was born on 1985-09-28 instead of 1984-10-16.
    it('is with whoever has its date, and doesn’t lead from there to one who was born a year later', async () => {
      test = await TestEngine.start(rules);
      await test.send({ ...one, dateOfBirth: '1984-10-16' }, { ...other, dateOfBirth: '1985-09-28' });
      await test.send(person('insured', { ...town, dateOfBirth: '1984-10-16' }));
      expect(test.groups('one', 'other')).toEqual([['one', 'insured'], ['other']]);
    });

    // The colleagues share first name, number and address but not last name and mailbox, which
    // makes one open question. More records of one colleague must neither answer it nor multiply
    // it.
    it('doesn’t take away the question about two colleagues', async () => {
      test = await TestEngine.start(rules);
      const named = (id: string, lastName: string, fields: Partial<RecordContent>) =>
        person(id, { lastName, phone: '04131 8600', address: one.address!, ...fields });
      await test.send(
        named('kaiser', 'Kaiser', { email: 'a.kaiser@example.com' }),
        named('braun', 'Braun', { email: 'a.braun@example.com' }),
      );
      expect(openCases().openCount).toBe(1);
      await test.send(named('order', 'Braun', {}));
      expect(openCases().openCount).toBe(1);
      // Thirty orders with Braun's mailbox and numbers of their own, from 04131 8610 to 04131
      // 8639. They make Braun's side large without saying anything new about Kaiser, so the count
      // stays at one.
      const orders = Array.from({ length: 30 }, (_, at) =>
        named(`order ${at}`, 'Braun', { email: 'a.braun@example.com', phone: `04131 86${10 + at}` }),
      );
      await test.send(...orders);
      expect(openCases().openCount).toBe(1);
    });

    // Here the daughter comes last and lives at the mother's address with her own number. The
    // order has nothing but that address, so it can be of either once she is there, and it is the
    // order that is asked about, not the two women.
    it('is asked about when it is of a mother or her daughter who have nothing but the home in common', async () => {
      test = await TestEngine.start(rules);
      const { address } = one;
      await test.send({ ...one, id: 'mother', dateOfBirth: '1950-03-14' }, person('order', { address: address! }));
      await test.send({ ...other, id: 'daughter', address: address!, dateOfBirth: '1978-11-02' });
      expect(test.groups('mother', 'daughter')).toHaveLength(2);
      expect(openCases().cases.map(({ recordIDs }) => recordIDs)).toEqual([['order']]);
    });

    // "torn" has the number of mother and daughter, and a town in which "other" lives as well. The
    // number limits the doubt to the first two: "other" must stay alone although the town would
    // fit.
    it('doesn’t go to a third one when it has the number of mother and daughter', async () => {
      test = await TestEngine.start(rules);
      await test.send(
        { ...one, id: 'mother', dateOfBirth: '1950-03-14' },
        { ...one, id: 'daughter', dateOfBirth: '1978-11-02', email: 'anna@example.com' },
        other,
      );
      await test.send(person('torn', { ...town, phone: one.phone! }));
      expect(test.groups('other')).toEqual([['other']]);
      expect(openCases().cases.map(({ recordIDs }) => recordIDs)).toEqual([['torn']]);
    });

    // The function in each row arranges the first three records; the two vague rows follow in both
    // runs. "last" reverses them, so the order arrives before the customers. The order has the
    // mailbox of "other" and belongs there, and one open case has to cover both vague rows in
    // either arrangement.
    it.each([
      ['first', (records: RecordContent[]) => records],
      ['last', (records: RecordContent[]) => records.toReversed()],
    ])('is asked about, whether a customer came before his order or after it (%s)', async (_order, ordered) => {
      test = await TestEngine.start(rules);
      const order = person('order', { ...town, email: other.email! });
      const rows = [person('torn', town), person('initial', { ...town, firstName: 'A.' })];
      await test.send(...ordered([one, other, order]), ...rows);
      expect(test.groups('one', 'other')).toHaveLength(2);
      expect(openCases().openCount).toBe(1);
    });

    // The visit has an initial that fits both first names, and the reviewer gives it to Asta. The
    // later order has the same initial but the number and home of "one", so it must not simply
    // follow the visit to Asta; it becomes a question of its own.
    it('is not with somebody else of its initial when it has the number and the home of one', async () => {
      test = await TestEngine.start(rules);
      await test.send(one, { ...other, firstName: 'Asta' }, person('visit', { ...town, firstName: 'A.' }));
      const [visit] = openCases().cases;
      const links = visit!.candidates.flatMap((candidate) => candidate.links);
      // Keeps the link to Asta and rejects the rest. A case raised by the engine needs a verdict
      // on its links, so the rejected ones have to be named too.
      const verdicts = links.map(({ a, b }) => ({ a, b, keep: b === 'other' }));
      await resolve(visit!, await claim(visit!), verdicts);
      // The undefined mailbox removes the one copied from "one", which would otherwise say by
      // itself whose order it is.
      await test.send({ ...one, id: 'order', firstName: 'A.', email: undefined });
      expect(openCases().cases.map(({ recordIDs }) => recordIDs)).toEqual([['order']]);
    });

    // The couple shares home and number, and the initial fits both first names, so nothing in
    // "torn" decides between them. The order with the number alone is sent before Asta, which
    // checks that it doesn't pull the couple together when she arrives.
    it('is asked about when it has the home, the number and the initial of a couple', async () => {
      test = await TestEngine.start(rules);
      const { phone, address } = one;
      const asta = person('asta', { phone, address, firstName: 'Asta', email: 'asta.berger@example.com' });
      await test.send(one, person('order', { ...town, phone }), asta);
      await test.send(person('torn', { phone, address, firstName: 'A.' }));
      expect(test.groups('one', 'asta')).toHaveLength(2);
      expect(openCases().cases.map(({ recordIDs }) => recordIDs)).toEqual([['torn']]);
    });

    // Of this couple, who share the home, "one" alone has the number of the order. The more likely
    // partner must still appear among the links. Each pair is sorted before the comparison, since
    // it doesn't matter which side of a link the order is on.
    it('is asked about whoever of a couple has its number, too', async () => {
      test = await TestEngine.start(rules);
      const { phone, address } = one;
      await test.send(
        one,
        { ...other, firstName: 'Asta', address },
        person('order', { phone, address, firstName: 'A.' }),
      );
      const links = openCases().cases.flatMap(({ candidates }) => candidates.flatMap((candidate) => candidate.links));
      expect(links.map(({ a, b }) => [a, b].toSorted())).toContainEqual(['one', 'order']);
    });

    // Two of one name in houses 5 and 24 of the same street are a question already. A record that
    // knows no more than their town can't answer it, so it must not make the question disappear.
    it('leaves the question about two of one street open', async () => {
      test = await TestEngine.start(rules);
      const next = { ...other, address: { ...one.address!, houseNumber: '24' } };
      await test.send(one, next);
      expect(openCases().openCount).toBe(1);
      await test.send(person('torn', town));
      expect(openCases().openCount).toBeGreaterThan(0);
    });
  });

  // "phone" belongs to "one" by its number and also carries the town of both. "street" has the
  // full address of "other" and must go there, although "phone", which arrives with it, shares its
  // town and postal code.
  it('goes to whose street it has, not to whose town another order has', async () => {
    test = await TestEngine.start(merging);
    const at = (id: string, phone: string, dateOfBirth: string, [street, houseNumber]: [string, string]) =>
      person(id, { phone, dateOfBirth, address: { street, houseNumber, postalCode: '21335', city: 'Lüneburg' } });
    const [one, other] = [
      at('one', '04131 111000', '1972-11-10', ['Lindenstraße', '50']),
      at('other', '04131 222000', '1984-06-22', ['Bardowicker Straße', '1']),
    ];
    await test.send(one, other);
    await test.send(
      person('phone', { phone: one.phone!, address: { postalCode: '21335', city: 'Lüneburg' } }),
      person('street', { address: other.address! }),
    );
    expect(test.groups('one', 'other')).toEqual([
      ['one', 'phone'],
      ['other', 'street'],
    ]);
  });

  it('joins the two of them not even when it came dozens of times', async () => {
    test = await TestEngine.start(merging);
    // Eighty undated orders with the number of mother and daughter, each in a street of its own.
    // As 7 and 20 have no common divisor, the second index also visits all towns: order 3 gets
    // "Bremener Weg 3" in Ulm, as 21 % 20 is 1. Their sheer number must not outweigh the
    // contradicting dates.
    const orders = Array.from({ length: 80 }, (_, at) =>
      person(`${at}`, { ...home, address: { street: `${cities[at % 20]}er Weg ${at}`, city: cities[(at * 7) % 20]! } }),
    );
    await test.send(family[0]!, family[1]!, ...orders);
    expect(test.groups('mother', 'daughter')).toHaveLength(2);
  });

  // Both undated records say the same, so they are surely together, and one question is enough for
  // the pair.
  it('is asked about once, also when there are two', async () => {
    test = await TestEngine.start(deferring);
    await test.send(...family, person('torn too', home));
    expect(test.groups('mother', 'daughter', 'torn')).toEqual([['mother'], ['daughter'], ['torn', 'torn too']]);
    expect(openCases().openCount).toBe(1);
  });

  // The 300 unrelated people come with the first batch, so that each later send touches a small
  // part of what is stored. The judgement about "torn" has to come out the same from such a part
  // as from the whole.
  it('waits for the answer also when one of the two is sent again, and few others are judged with her', async () => {
    test = await TestEngine.start(deferring);
    const others = Array.from({ length: 300 }, (_, at) => person(`r${at}`, { lastName: `Name ${at}` }));
    await test.send(...others, ...family);
    const { cases } = openCases();
    for (const number of [0, 1]) {
      await test.send({ ...family[number]!, id: `${family[number]!.id} again` });
      expect(test.groups('torn')).toEqual([['torn']]);
      // Compares whole cases, not just their number: a case that was dropped and raised anew with
      // other contents would fail here.
      expect(openCases().cases).toEqual(cases);
    }
  });

  // Mother and daughter each have a second record with another number, and "torn" has a twin. So
  // "torn" is held on the mother's side by several links, while the verdict names just one of
  // them.
  it('moves also when it was sent twice, and more than one link held it where it was', async () => {
    test = await TestEngine.start(merging);
    const address = { street: 'Ring', houseNumber: '9', postalCode: '10115', city: 'Berlin' };
    const alike = { ...home, address, email: 'berger@example.com' };
    const both = family.slice(0, 2).map((record) => ({ ...record, ...alike }));
    const again = both.map((record, at) => ({ ...record, id: `${record.id} again`, phone: `+49 171 123456${at}` }));
    await test.send(...both, ...again, person('torn', alike), person('torn too', alike));
    // The mother's side starts with four: her two records, "torn" and its twin. After the verdict
    // both undated records have changed sides, which turns 4 and 2 into 2 and 4.
    expect(test.groups('mother', 'daughter').map((ids) => ids.length)).toEqual([4, 2]);
    const [asked] = openCases().cases;
    await resolve(asked!, await claim(asked!), [
      { a: 'torn', b: 'mother', keep: false },
      { a: 'torn', b: 'daughter', keep: true },
    ]);
    expect(test.groups('mother', 'daughter').map((ids) => ids.length)).toEqual([2, 4]);
  });

  // The undated record comes first as "first" and last as "torn", with the mother sent twice
  // between them. Whatever links were given up while they were joined, no record of the entity may
  // be left without any link.
  it('is linked with somebody also when it came twice', async () => {
    test = await TestEngine.start(merging);
    const [mother, daughter, torn] = family;
    await test.send({ ...torn!, id: 'first' }, mother!, daughter!, { ...mother!, id: 'again', sourceID: '7' }, torn!);
    const { records, edges } = test.entityOf('torn');
    // An edge reads "a:b:RULE", so its first two parts are the records it connects. The next check
    // lists the records that appear in none of them.
    const linked = new Set(edges.flatMap((edge) => edge.split(':').slice(0, 2)));
    expect(records.map(({ id }) => id).filter((id) => !linked.has(id))).toEqual([]);
    expect(records).toHaveLength(4);
  });

  // All five share a home and have numbers of their own. Records 0 and 4 are undated, 1 and 3 are
  // of the mother, 2 is of the daughter. One answer has to settle both undated ones, which is why
  // no question may be left afterwards.
  it('is asked about together with another one, whoever came first', async () => {
    test = await TestEngine.start(merging);
    const address = { street: 'Ring', houseNumber: '9', city: 'Kiel' };
    const dates = [undefined, '1950-03-14', '1978-11-02', '1950-03-14', undefined];
    // Spreading an undefined date adds no field at all, so the undated records really lack it.
    const records = dates.map((dateOfBirth, at) =>
      person(`${at}`, { address, phone: `+49 171 123456${at}`, ...(dateOfBirth && { dateOfBirth }) }),
    );
    await test.send(...records);
    const [asked] = openCases().cases;
    const links = asked!.candidates.flatMap((candidate) => candidate.links);
    // Rejects the links to record 2 and keeps the others, which says that the undated records are
    // of the mother.
    const verdicts = links.map(({ a, b }) => ({ a, b, keep: b !== '2' }));
    await resolve(asked!, await claim(asked!), verdicts);
    expect(test.groups('0', '2')).toEqual([['0', '1', '3', '4'], ['2']]);
    expect(openCases().openCount).toBe(0);
  });

  // Each digit is an index into `records`: 0 mother, 1 daughter, 2 torn, 3 daughter too, 4
  // daughter again. "20413" thus sends the undated record first and "daughter too" last.
  it.each(['01234', '43210', '20413', '31402'])(
    'is asked about beside whoever of both is most like it, whoever came first (%s)',
    async (order) => {
      test = await TestEngine.start(merging);
      const daughter = { dateOfBirth: '1978-11-02', email: 'anna@example.com' };
      const more = [person('daughter too', daughter), person('daughter again', { ...home, ...daughter })];
      const records = [...family, ...more];
      // Records are submitted one by one without waiting for them to be assembled, so the result
      // may not depend on how many are taken up together.
      for (const at of order) await test.submit([records[Number(at)]!]);
      await test.assembled();
      const [asked] = openCases().cases;
      const links = asked!.candidates.flatMap((candidate) => candidate.links);
      // One link is shown for each side, although the daughter has three records. "daughter too"
      // doesn't have the number of "torn" at all, and the same representative must be picked
      // whatever came first.
      expect(links.map(({ a, b }) => [a, b])).toEqual([
        ['torn', 'mother'],
        ['torn', 'daughter again'],
      ]);
    },
  );

  // The reviewer's verdict is about two records of the daughter, and says nothing about "torn".
  // The open case must stay the same down to its contents, both right after the decision and after
  // an unrelated stranger has arrived.
  it.each([merging, deferring])(
    'is still asked about when a reviewer has confirmed who the daughter is',
    async (rules) => {
      test = await TestEngine.start(rules);
      const daughter = { email: 'anna@example.com', dateOfBirth: '1978-11-02' };
      await test.send(...family, person('daughter too', daughter), {
        ...family[1]!,
        ...daughter,
        id: 'daughter again',
      });
      const { cases } = openCases();
      const { case: byHand } = await test.engine.createReviewCase(test.entityOf('daughter').id, null);
      await resolve(byHand, await claim(byHand), [{ a: 'daughter too', b: 'daughter again', keep: true }]);
      expect(openCases().cases).toEqual(cases);
      await test.send(person('stranger', { firstName: 'Otto', lastName: 'Zorn' }));
      expect(openCases().cases).toEqual(cases);
    },
  );

  // "torn" has the shared number and a mailbox that nobody else has at first. The later record
  // ties that mailbox to the mother's date, so the doubt is answered without a reviewer: the
  // daughter stays alone and the mother's entity has three records.
  it('leaves nothing to ask once another record has told whose it is', async () => {
    test = await TestEngine.start(deferring);
    const email = 'anna@example.com';
    await test.send(...family.slice(0, 2), person('torn', { ...home, email }));
    const [raised] = openCases().cases;
    await test.send(person('mailbox of the mother', { email, dateOfBirth: '1950-03-14' }));
    expect(test.groups('daughter', 'torn').map((ids) => ids.length)).toEqual([1, 3]);
    // The case was read before it lost its point. Claiming it doesn't throw; it comes back as
    // stale, so that a reviewer with an old list learns that there is nothing left to decide.
    expect(await claim(raised!)).toMatchObject({ stale: true, lock: '' });
    expect(openCases().openCount).toBe(0);
  });
});

// The numbers say in which order the four records are sent, one at a time. In "3 0 2 1" the record
// with the son's number arrives when the father is there but the son isn't, and shares house
// number and town with the father. It still has to end with the son.
it.each([
  [0, 1, 2, 3],
  [3, 2, 1, 0],
  [2, 0, 1, 3],
  [3, 0, 2, 1],
])('links incomplete records with the same people in whatever order they come (%i %i %i %i)', async (...order) => {
  const address = { street: 'Hauptstraße', houseNumber: '5', city: 'Bremen' };
  const mobile = { phone: '+49 40 7654321' };
  const records = [
    person('father', { ...home, dateOfBirth: '1950-03-14', address }),
    person('son', { ...mobile, dateOfBirth: '1978-11-02', address }),
    person('phone of the son', { ...mobile, address: { houseNumber: '5', city: 'Bremen' } }),
    person('a namesake', { address: { ...address, city: 'Ulm' } }),
  ];
  test = await TestEngine.start(merging);
  for (const place of order) await test.send(records[place]!);
  // The order inside a group depends on who came first, so the IDs are sorted before they are
  // compared.
  const groups = test.groups('father', 'son', 'a namesake').map((ids) => ids.sort());
  expect(groups).toEqual([['father'], ['phone of the son', 'son'], ['a namesake']]);
});

// In the row "1 2 0 3" the daughter is the first whom "torn" can belong to, as the mother comes
// after it. It must end with the mother all the same, since the result is to depend on what the
// records say: "torn" has no number, and neither has she.
it.each([
  [0, 1, 2, 3],
  [1, 2, 0, 3],
  [1, 2, 3, 0],
])('gives a record that can be of either to the same one, whoever came first (%i %i %i %i)', async (...order) => {
  const address = { street: 'Hauptstraße', houseNumber: '5', city: 'Bremen' };
  const records = [
    person('mother', { address, dateOfBirth: '1950-03-14' }),
    person('daughter', { ...home, address, dateOfBirth: '1978-11-02' }),
    person('torn', { address }),
    person('phone of the daughter', { ...home, address }),
  ];
  test = await TestEngine.start(merging);
  for (const place of order) await test.send(records[place]!);
  const groups = test.groups('mother', 'daughter').map((ids) => ids.sort());
  expect(groups).toEqual([
    ['mother', 'torn'],
    ['daughter', 'phone of the daughter'],
  ]);
  // Choosing the mother is a guess between two equals, so the question stays open in whatever
  // order they came.
  expect(openCases().openCount).toBe(1);
});

describe('with the strategy "merge"', () => {
  beforeEach(async () => {
    test = await TestEngine.start(merging);
    await test.send(a, b);
  });

  // The later record is the one asked about, and the candidate is the entity it has joined. Both
  // carry the same entity ID because the weak link took effect at once, which `deferred: false`
  // also says.
  it('joins a weak link at once and raises a case for it', () => {
    const entityID = test.entityOf('a').id;
    expect(openCases()).toMatchObject({
      openCount: 1,
      nextCursor: null,
      cases: [
        {
          status: 'OPEN',
          recordIDs: ['b'],
          entityID,
          candidates: [
            {
              entityID,
              deferred: false,
              recordIDs: [],
              links: [
                {
                  a: 'b',
                  b: 'a',
                  rules: ['FIRST_NAME', 'LAST_NAME', 'PHONE'].map((id) => ({ id, score: expect.closeTo(0.984, 3) })),
                },
              ],
            },
          ],
          claimedBy: null,
        },
      ],
    });
  });

  // The verdict must hold against three things in turn: a restart, a new version of "b", and a
  // third record that has the mailbox of "a" and the number of both.
  it('splits what the reviewer rejects, and never joins it again', async () => {
    const [raised] = openCases().cases;
    const held = await claim(raised!);
    // Empties the events that came up so far, so that the next call shows just what the resolution
    // did.
    test.takeEvents();
    // A verdict may name a record together with its version, as in "b:1". The decision read at the
    // end of the test lists the plain IDs.
    expect(await resolve(raised!, held, [{ a: 'b:1', b: 'a:1', keep: false }])).toEqual({ triggered: true });
    expect(test.takeEvents()).toEqual(['SPLIT: a, b < a b']);
    expect(openCases().openCount).toBe(0);
    await test.restart();
    await test.send({ ...b, sourceID: '7' }, person('c', { ...home, email: 'anna@example.com' }));
    expect(test.groups('a', 'b')).toEqual([['a', 'c'], ['b']]);

    // The decisions are asked for with an unknown ID beside a known one; the unknown one causes no
    // error and adds nothing.
    expect(test.engine.reviewDecisions({ recordIDs: ['x', 'a'], cursor: null, limit: 10 })).toMatchObject({
      nextCursor: null,
      decisions: [{ actor: rita, reason: 'same signature', verdicts: [{ a: 'b', b: 'a', keep: false }] }],
    });
  });

  // The copies say the same as the two records of the verdict. Rejecting the one link must divide
  // all five along it, as otherwise the copies would go on holding "a" and "b" together.
  it('splits it also when more records of both have come, which are as much alike', async () => {
    await test.send({ ...a, id: 'a2' }, { ...b, id: 'b2' }, { ...a, id: 'a3' });
    const [raised] = openCases().cases;
    await resolve(raised!, await claim(raised!), [{ a: 'b', b: 'a', keep: false }]);
    expect(test.groups('a', 'b')).toEqual([
      ['a', 'a2', 'a3'],
      ['b', 'b2'],
    ]);
  });

  // Nothing has to be rebuilt, since the two are joined already, hence `triggered: false`. The new
  // version of "b" differs in `sourceID` alone, so the answer still covers it and no new case may
  // appear.
  it('leaves the join as it is when the reviewer keeps it, and asks no more', async () => {
    const [raised] = openCases().cases;
    expect(await resolve(raised!, await claim(raised!), [{ a: 'a', b: 'b', keep: true }])).toEqual({
      triggered: false,
    });
    await test.send({ ...b, sourceID: '7' });
    expect(test.groups('a')).toEqual([['a', 'b']]);
    expect(openCases().openCount).toBe(0);
  });

  // The changes are functions because `test` has no engine yet when the table is built. The first
  // gives "b" the mailbox of "a", which ends the doubt; the second removes "a", which leaves no
  // one to be linked with.
  it.each<[string, () => Promise<unknown>]>([
    ['a new version of the record', () => test.send({ ...b, email: 'anna@example.com' })],
    ['the end of its partner', () => test.engine.disassemble(['a'], {})],
  ])('drops the case after %s', async (_change, change) => {
    const [raised] = openCases().cases;
    await change();
    expect(openCases().openCount).toBe(0);
    const entityID = test.entityOf('b').id;
    // Compared with `toEqual`, so a stale claim must name the present entity of the record and no
    // candidates.
    expect(await claim(raised!)).toEqual({ entityID, candidateEntityIDs: [], lock: '', stale: true });
  });

  // Each refusal is tried under the same claim, and the valid verdict succeeds at the end. That
  // shows that a refused resolution neither uses up the lock nor stores a part of its verdicts.
  it('refuses a resolution with its reason, and changes nothing', async () => {
    const [raised] = openCases().cases;
    const held = await claim(raised!);
    await test.send(person('c', { firstName: 'Carla' }));
    const keep = { a: 'b', b: 'a', keep: true };
    // An empty list is refused because the link of the case has no verdict. In the second row the
    // pair is given in reverse and still counts as the same pair. "c" exists but came after the
    // case and isn't part of it.
    for (const [verdicts, reason] of [
      [[], /"b" and "a" has no verdict/],
      [[keep, { a: 'a', b: 'b', keep: false }], /verdicts\[1\]: "a" and "b" have a verdict already/],
      [[keep, { a: 'a', b: 'c', keep: false }], /verdicts\[1\]\.b: the record "c" isn't part of this review/],
    ] as const) {
      await expect(resolve(raised!, held, [...verdicts])).rejects.toThrow(reason);
    }
    await expect(resolve(raised!, { ...held, lock: 'other' }, [keep])).rejects.toThrow(/isn't held under this lock/);
    expect(test.groups('a')).toEqual([['a', 'b']]);
    expect(await resolve(raised!, held, [keep])).toEqual({ triggered: false });
  });
});

// Twelve records of one date and two of another share home and mailbox, which makes 14 in one
// entity. The case doesn't show all the links that hold "doubtful" there, so rejecting the visible
// ones must also undo the others.
it('leaves an entity to which it has more links than reviewers see, together with who came along', async () => {
  const address = { street: 'Ring', houseNumber: '9', postalCode: '10115', city: 'Berlin' };
  const anna = { address, email: 'anna@example.com', dateOfBirth: '1980-05-04' };
  const doubtful = { ...anna, dateOfBirth: '1986-11-23' };
  // The numbers end in 10 to 21, so they all have the same length. They serve as the record IDs as
  // well.
  const phones = Array.from({ length: 12 }, (_, at) => `+49 171 12345${at + 10}`);
  test = await TestEngine.start(merging);
  await test.send(
    ...phones.map((phone) => person(phone, { ...anna, phone })),
    person('doubtful', doubtful),
    person('companion', { ...doubtful, phone: '+49 171 9999999' }),
  );
  expect(test.groups('doubtful')[0]).toHaveLength(14);
  const [raised] = openCases().cases;
  const { links } = raised!.candidates[0]!;
  await resolve(
    raised!,
    await claim(raised!),
    links.map(({ a, b }) => ({ a, b, keep: false })),
  );
  // "companion" has the date of "doubtful" and leaves with it although no verdict has to name it;
  // the twelve others stay together.
  expect(test.groups('doubtful', phones[0]!)).toEqual([['doubtful', 'companion'], phones]);
});

// Three records with dates of their own share mailbox and home with the surely joined pair.
// Rejecting them one by one must leave each alone, and not just move it to another one rejected
// before.
it('parts all whom a reviewer rejects one after the other, for good', async () => {
  const anna = { address: { street: 'Ring', houseNumber: '9', city: 'Berlin' }, email: 'anna@example.com' };
  const sure = (id: string) => person(id, { ...anna, phone: `+49 171 123456${id}`, dateOfBirth: '1980-05-04' });
  const dates = ['1986-11-23', '1991-07-02', '1974-09-14'];
  test = await TestEngine.start(merging);
  await test.send(sure('1'), sure('2'), ...dates.map((dateOfBirth) => person(dateOfBirth, { ...anna, dateOfBirth })));
  // The queue is read anew after each decision, because a decision can drop open cases or raise
  // others. The loop ends when nothing is asked any more, so a question that kept coming back
  // would show as a timeout.
  for (let [next] = openCases().cases; next; [next] = openCases().cases) {
    const verdicts = next.candidates.flatMap(({ links }) => links.map(({ a, b }) => ({ a, b, keep: false })));
    await resolve(next, await claim(next), verdicts);
  }
  // A further record of the sure person must find its own side and must not reopen what was
  // decided.
  await test.send(sure('3'));
  expect(test.groups('1', ...dates)).toEqual([['1', '2', '3'], ...dates.map((id) => [id])]);
  expect(openCases().openCount).toBe(0);
});

// The engine's own case and the one by hand are about the same link. The verdict given in the
// second has to close the first, whichever strategy runs and whichever answer is given; Otto's
// claim on the old case then comes back as stale.
it.each([
  ['merge', { keep: false }],
  ['merge', { keep: true }],
  ['defer', { keep: false }],
  ['defer', { keep: true }],
] as const)('asks no more about a link that was decided in another case (%s, %o)', async (strategy, { keep }) => {
  test = await TestEngine.start(strategy === 'merge' ? merging : deferring);
  await test.send(a, b);
  const [raised] = openCases().cases;
  const { case: byHand } = await test.engine.createReviewCase(test.entityOf('a').id, test.entityOf('b').id);
  await resolve(byHand, await claim(byHand), [{ a: 'a', b: 'b', keep }]);
  expect(openCases()).toMatchObject({ openCount: 0, cases: [] });
  expect(await claim(raised!, otto)).toMatchObject({ stale: true });
  expect(test.groups('a', 'b')).toEqual(keep ? [['a', 'b']] : [['a'], ['b']]);
});

describe('a record whose links were kept, and that is sent again', () => {
  const email = 'anna@example.com';
  const older = { dateOfBirth: '1950-03-14' };
  // Confirms a pair through a case by hand. When both are in one entity already, the second
  // argument has to be null; otherwise it names the other entity.
  const keep = async (a: string, b: string) => {
    const [one, other] = [test.entityOf(a).id, test.entityOf(b).id];
    const { case: byHand } = await test.engine.createReviewCase(one, one === other ? null : other);
    await resolve(byHand, await claim(byHand), [{ a, b, keep: true }]);
  };

  // The undated partner has a number from the daughter and a mailbox that the mother also has. The
  // kept link must win when the daughter is sent again, although the mother could take the partner
  // by then.
  it('finds its partner where it was, although others would take him', async () => {
    const daughter = person('daughter', { ...home, dateOfBirth: '1978-11-02' });
    test = await TestEngine.start(merging);
    await test.send(daughter, person('partner', { ...home, email }));
    await keep('daughter', 'partner');
    await test.send(person('mother', { email, ...older }));
    await test.send({ ...daughter, sourceID: '7' });
    expect(test.groups('mother', 'daughter')).toEqual([['mother'], ['daughter', 'partner']].map((ids) => ids.sort()));
  });

  // "between" was kept with two records, one with the mailbox and one with the number. The mother
  // shares the mailbox and the daughter the number, so the kept three are a possible bridge
  // between two people of contradicting dates. They remain an entity of three, and both women stay
  // alone.
  it('brings nobody together whom it had kept apart', async () => {
    const between = person('between', { dateOfBirth: '1965-07-30' });
    test = await TestEngine.start(merging);
    await test.send(between, person('with mail', { email }), person('with phone', home));
    await keep('between', 'with mail');
    await keep('between', 'with phone');
    await test.send(person('mother', { email, ...older }), person('daughter', { ...home, dateOfBirth: '1988-11-02' }));
    await test.send({ ...between, sourceID: '7' });
    expect(test.groups('mother', 'daughter', 'between').map((ids) => ids.length)).toEqual([1, 1, 3]);
  });
});

// "a" shares something with both others: number and date with "b", number and mailbox with "c".
// Rejecting the link between "b" and "c" therefore doesn't divide the entity, but the two may not
// be linked directly any more.
describe('a rejected link whose records are held together by others', () => {
  const records = [
    person('a', { ...home, email: 'anna@example.com', dateOfBirth: '1980-05-04' }),
    person('b', { ...home, dateOfBirth: '1980-05-04' }),
    person('c', { ...home, email: 'anna@example.com' }),
  ];

  beforeEach(async () => {
    test = await TestEngine.start(merging);
    await test.send(...records);
    const { case: byHand } = await test.engine.createReviewCase(test.entityOf('a').id, null);
    await resolve(byHand, await claim(byHand), [{ a: 'b', b: 'c', keep: false }]);
    // Checked in the hook, since both tests below rest on the three still being together after the
    // rejection.
    expect(test.groups('a', 'b', 'c')).toEqual([['a', 'b', 'c']]);
  });

  it.each(records)('does not part them when $id is corrected', async (record) => {
    await test.restart();
    await test.send({ ...record, sourceID: '7' });
    expect(test.groups('a', 'b', 'c').map((ids) => ids.sort())).toEqual([['a', 'b', 'c']]);
    // Looks for the pair in both directions, because an edge may list either record first.
    expect(test.entityOf('a').edges.filter((edge) => /b:c|c:b/.test(edge))).toEqual([]);
  });

  // Without "a" nothing indirect holds the other two. Their common number would join them again if
  // the verdict had been forgotten.
  it('stays away when the others go', async () => {
    await test.engine.disassemble(['a'], {});
    expect(test.groups('b', 'c')).toEqual([['b'], ['c']]);
  });
});

it('keeps apart whom a decision has parted, although others held them together at first', async () => {
  const address = { street: 'Ring', houseNumber: '9', postalCode: '10115', city: 'Berlin' };
  const bruno = { firstName: 'Bruno', address };
  test = await TestEngine.start(merging);
  // The three are handed over in one call, which ties them together beyond what the records
  // themselves say; compare `send`, which takes records one by one.
  await test.submit([person('a', bruno), person('b'), person('c', { ...bruno, dateOfBirth: '1980-05-04' })]);
  await test.assembled();
  // The first rejection changes nothing visible, as "c" still connects "a" with "b". The second
  // one cuts that way as well, and then both verdicts have to hold: "a" is alone.
  for (const [b, groups] of [
    ['b', [['a', 'b', 'c']]],
    ['c', [['a'], ['b', 'c']]],
  ] as const) {
    const { case: byHand } = await test.engine.createReviewCase(test.entityOf('a').id, null);
    await resolve(byHand, await claim(byHand), [{ a: 'a', b, keep: false }]);
    expect(test.groups('a', 'b')).toEqual(groups);
  }
  // A new version of "b" without any name gives the engine a reason to judge it again. It must
  // neither return to "a" nor lose "c".
  await test.send(person('b', { firstName: '', lastName: '' }));
  expect(test.groups('a', 'b')).toEqual([['a'], ['b', 'c']]);
});

// The verdict names "a", which is then deleted. "like a" has the same content, so the verdict has
// to protect "b" from it too, even with twelve dated records on its side: 12 and "like a" make 13.
it('keeps apart who says the same as a deleted record that a reviewer has rejected, however many are with him', async () => {
  test = await TestEngine.start(merging);
  await test.send(a, b);
  const [raised] = openCases().cases;
  await resolve(raised!, await claim(raised!), [{ a: 'b', b: 'a', keep: false }]);
  const others = Array.from({ length: 12 }, (_, at) => ({
    ...a,
    id: `a${at}`,
    dateOfBirth: '1980-05-04',
    sourceID: `${at}`,
  }));
  await test.send(...others);
  await test.send({ ...a, id: 'like a' });
  await test.engine.disassemble(['a'], {});
  expect(test.groups('like a', 'b').map((ids) => ids.length)).toEqual([13, 1]);
});

it('keeps apart for good also whom an earlier version has parted in several decisions', async () => {
  const anna = { ...home, email: 'anna@example.com' };
  test = await TestEngine.start(merging);
  await test.send(
    person('a', { ...anna, dateOfBirth: '1980-05-04' }),
    person('b', anna),
    person('c', { ...anna, address: { city: 'Kiel' } }),
  );
  // Two separate decisions, so that the stored verdicts about "b" and "c" can be treated
  // differently below.
  for (const other of ['b', 'c']) {
    const { case: byHand } = await test.engine.createReviewCase(test.entityOf('a').id, null);
    await resolve(byHand, await claim(byHand), [{ a: 'a', b: other, keep: false }]);
  }
  // The callback works on the stored file before the engine opens it again. It writes the verdict
  // about "b" as 'unlink' and sets `user_version`, a number that SQLite keeps for the application,
  // to 4. The start has to read such a file so that the decision about "b" still counts.
  await test.restart((file) =>
    file.exec(`UPDATE verdicts SET value = 'unlink' WHERE b = 'b'; PRAGMA user_version = 4`),
  );
  // With "c" gone and a dated record on the side of "a", "b" has the number and mailbox of both
  // others and no one but the old verdict keeps it out.
  await test.engine.disassemble(['c'], {});
  await test.send(person('d', { ...anna, dateOfBirth: '1980-05-04' }));
  expect(test.groups('a', 'b')).toEqual([['a', 'd'], ['b']]);
});

// The outer brackets are the row and the inner ones its single argument; without them `it.each`
// would spread the counts over several arguments. Each row adds up to four, the number of homes.
it.each([[[4]], [[2, 2]], [[1, 1, 1, 1]]])(
  'takes each record that a reviewer rejects out of its entity at once, whether they came together or not (%j)',
  async (parts) => {
    test = await TestEngine.start(merging);
    const homes = ['Kiel', 'Ulm', 'Fulda', 'Bremen'].map((city) => person(city, { ...home, address: { city } }));
    const waiting = [...homes];
    // `splice` takes the next records out of `waiting`, so [2, 2] sends Kiel and Ulm first, then
    // Fulda and Bremen.
    for (const count of parts) await test.send(...waiting.splice(0, count));
    // The cases have 3, 2 and 1 links, which are the six pairs that four records can form. Bremen
    // therefore needs no case of its own: its pairs are covered by the others.
    expect(openCases().cases.map(({ recordIDs, candidates }) => [recordIDs[0], candidates[0]!.links.length])).toEqual([
      ['Fulda', 3],
      ['Kiel', 2],
      ['Ulm', 1],
    ]);
    // Each resolution must free exactly one more record, so the number of entities goes 2, 3, 4. A
    // record that was merely moved to another one of the four would leave the number too low.
    for (const expected of [2, 3, 4]) {
      const [raised] = openCases().cases;
      const held = await claim(raised!);
      const links = raised!.candidates.flatMap((candidate) => candidate.links);
      const verdicts = links.map(({ a, b }) => ({ a, b, keep: false }));
      await resolve(raised!, held, verdicts);
      await test.assembled();
      expect(test.groups(...homes.map(({ id }) => id))).toHaveLength(expected);
    }
    expect(openCases().openCount).toBe(0);
  },
);

// After one record was told from the others, a ninth one with the same number can be of either
// side, so the number of questions has to grow. With merging that makes two entities, the rejected
// one and the other eight; with deferring all nine wait alone.
it.each([
  ['merge', merging, 2],
  ['defer', deferring, 9],
] as const)(
  'goes on asking who is who once a reviewer has told two apart, however many more come (%s)',
  async (_strategy, rules, entities) => {
    test = await TestEngine.start(rules);
    const letters = cities.slice(0, 8).map((city, at) => person(`${at}`, { ...home, address: { city } }));
    await test.send(...letters);
    const [raised] = openCases().cases;
    const links = raised!.candidates.flatMap((candidate) => candidate.links);
    const verdicts = links.map(({ a, b }) => ({ a, b, keep: false }));
    await resolve(raised!, await claim(raised!), verdicts);
    const { openCount } = openCases();
    await test.send(person('ninth', { ...home, address: { city: 'Aachen' } }));
    expect(openCases().openCount).toBeGreaterThan(openCount);
    const [told] = raised!.recordIDs;
    expect(test.groups(told!)).toEqual([[told]]);
    expect(test.groups(...letters.map(({ id }) => id), 'ninth')).toHaveLength(entities);
  },
);

describe.each([
  ['merge', merging],
  ['defer', deferring],
] as const)('customers with one name and number (%s)', (_strategy, rules) => {
  // Gives each order the shared fields and an address of its own. Order 3, for example, lives in
  // "Soester Weg 4" in Bremen, since 19 - 3 is 16. `at` must stay between 0 and 19; giving two
  // orders the same `at` gives them the same home.
  const order = (id: number, { at = id, shared = home }: { at?: number; shared?: Partial<RecordContent> } = {}) =>
    person(`${id}`, { ...shared, address: { street: `${cities[19 - at]!}er Weg ${at + 1}`, city: cities[at]! } });

  // The truth that the reviewer works from: even IDs are one person, odd ones the other. Expected
  // groups are computed with it too.
  const evenOrOdd = (a: string, b: string) => Number(a) % 2 === Number(b) % 2;

  /** Decides as somebody who knows who is who. */
  async function decide({
    isOne = evenOrOdd,
    next = 'first',
    most = 100,
  }: {
    isOne?: (a: string, b: string) => boolean;
    next?: string;
    most?: number;
  } = {}): Promise<void> {
    // `most` lets a test stop halfway, with questions still open. With the default of 100 it is
    // also a stop for a queue that doesn't end, and the checks after the call then find the open
    // cases or wrong groups.
    for (let count = 0; count < most; count++) {
      const { cases } = openCases();
      // The table gives 0 or -1 for "first" and "last". `??` is needed because 0 is a valid answer
      // that `||` would skip. Another word jumps about: with 4 cases and `count` 3, 15 % 4 picks
      // index 3. `Math.max` avoids a division by zero when the queue is empty.
      const raised = cases.at({ first: 0, last: -1 }[next] ?? (count * 5) % Math.max(1, cases.length));
      if (!raised) return;
      const verdicts = verdictsOn(raised, isOne);
      await resolve(raised, await claim(raised), verdicts);
      // Checks each verdict right after its resolution: kept pairs are in one entity, rejected
      // ones in two. The second argument names the pair when this fails.
      for (const { a, b, keep } of verdicts) expect(test.groups(a, b), `${a} ${b}`).toHaveLength(keep ? 1 : 2);
    }
  }
  const verdictsOn = ({ candidates }: ReviewCase, isOne: (a: string, b: string) => boolean) =>
    candidates.flatMap(({ links }) => links.map(({ a, b }) => ({ a, b, keep: isOne(a, b) })));

  // As 7 leaves 1 when divided by 2 or 3, the people are simply the remainders of the IDs. Twenty
  // orders come in portions of 6, 5 and 9, with two and then three decisions between them, so
  // later orders meet a half decided state.
  it.each([
    [2, 'first'],
    [3, 'last'],
    [3, 'any'],
  ])('end as %i people, in whatever order a reviewer decides about them (%s)', async (people, next) => {
    test = await TestEngine.start(rules);
    const isOne = (a: string, b: string) => (Number(a) * 7) % people === (Number(b) * 7) % people;
    const orders = Array.from({ length: 20 }, (_, at) => order(at));
    await test.send(...orders.slice(0, 6));
    await decide({ isOne, next, most: 2 });
    await test.send(...orders.slice(6, 11));
    await decide({ isOne, next, most: 3 });
    await test.send(...orders.slice(11));
    await decide({ isOne, next });
    expect(openCases().openCount).toBe(0);
    const groups = test.groups(...orders.map(({ id }) => id));
    expect(groups).toHaveLength(people);
    // Compares each group with its first member. Together with the right number of groups this
    // proves that nobody is with a wrong person.
    for (const [a, ...others] of groups) expect(others.filter((b) => !isOne(a!, b))).toEqual([]);
  });

  // Twelve orders with one number raise no doubt at all. After 0 and 1 are told apart, the other
  // ten still hold them in one entity, so the groups don't change at once. The rejection has to
  // raise the questions that `decide` then answers.
  it('are asked about one by one when a reviewer tells two apart of whom nobody had doubted', async () => {
    test = await TestEngine.start(rules);
    const orders = Array.from({ length: 12 }, (_, at) => order(at));
    await test.send(...orders);
    expect(openCases().openCount).toBe(0);
    const { case: byHand } = await test.engine.createReviewCase(test.entityOf('0').id, null);
    await resolve(byHand, await claim(byHand), [{ a: '0', b: '1', keep: false }]);
    expect(test.groups('0')).toEqual([orders.map(({ id }) => id)]);
    await decide();
    expect(test.groups('0', '1')).toEqual([
      ['0', '2', '4', '6', '8', '10'],
      ['1', '3', '5', '7', '9', '11'],
    ]);
  });

  // Three decisions leave the work half done on purpose, so that open questions and settled ones
  // are both at stake. Sending all 14 again with another date of recording, then with the name in
  // capitals, must change neither the groups nor the number of questions.
  it('stay with whom a reviewer has left them when only their date or their spelling has changed', async () => {
    test = await TestEngine.start(rules);
    const orders = Array.from({ length: 14 }, (_, at) => order(at));
    await test.send(...orders);
    const { case: byHand } = await test.engine.createReviewCase(test.entityOf('0').id, null);
    await resolve(byHand, await claim(byHand), [{ a: '0', b: '1', keep: false }]);
    await decide({ most: 3 });
    const groups = () => test.groups(...orders.map(({ id }) => id)).map((ids) => ids.toSorted());
    const before = groups();
    const count = openCases().openCount;
    for (const change of [{ recordedAt: '2026-02-01T00:00:00Z' }, { lastName: orders[0]!.lastName!.toUpperCase() }]) {
      for (const one of orders) await test.send({ ...one, ...change });
      expect(groups()).toEqual(before);
      expect(openCases().openCount).toBe(count);
    }
  });

  // The shared field replaces the number, so the orders have the mailbox or the date in common
  // instead. The first two are told apart before four more arrive, which then have two sides to
  // belong to.
  it.each([
    ['mailbox', { email: 'voss@example.com' }, 2],
    ['mailbox, and many records', { email: 'voss@example.com' }, 12],
    ['date of birth', { dateOfBirth: '1980-05-04' }, 2],
  ])('are asked about also when they share a %s', async (_what, shared, count) => {
    test = await TestEngine.start(rules);
    const orders = Array.from({ length: count + 4 }, (_, at) => order(at, { shared }));
    await test.send(...orders.slice(0, count));
    const { case: byHand } = await test.engine.createReviewCase(test.entityOf('0').id, null);
    await resolve(byHand, await claim(byHand), [{ a: '0', b: '1', keep: false }]);
    await test.send(...orders.slice(count));
    await decide();
    const all = orders.map(({ id }) => id);
    expect(test.groups('0', '1')).toEqual(['0', '1'].map((first) => all.filter((id) => evenOrOdd(id, first))));
  });

  // Two dated orders are of father and son, and the rest have no date. Since all of the rest are
  // in the same doubt, one case and one answer have to settle them, be it 4, 12 or 80 records.
  it.each([
    ['number', home, 12],
    ['number', home, 80],
    ['mailbox', { email: 'voss@example.com' }, 4],
  ])('are asked about once when two are of a father and his son, and all share a %s', async (_what, shared, count) => {
    // The verdicts say that the undated ones are of order 0, of order 1, or of neither. "neither"
    // equals no ID, so each link is rejected.
    for (const answer of ['0', '1', 'neither']) {
      test = await TestEngine.start(rules);
      const orders = Array.from({ length: count }, (_, at) => order(at, { shared, at: at % 20 }));
      // There are twenty towns, so order 20 would get the home of order 0. This loop gives orders
      // from 20 on a street of their own, such as "Ring 20" in Kiel. With 4 or 12 orders it does
      // nothing.
      for (const [at, address] of cities.entries())
        for (let id = at + 20; id < count; id += 20) orders[id]!.address = { street: `Ring ${id}`, city: address };
      orders[0]!.dateOfBirth = '1950-03-14';
      orders[1]!.dateOfBirth = '1978-11-02';
      await test.send(...orders);
      expect(openCases().openCount).toBe(1);
      await decide({ isOne: (_order, dated) => dated === answer, most: 1 });
      expect(openCases().openCount).toBe(0);
      // With 80 orders the sizes are 79 and 1, or 1, 1 and 78 when neither is the answer. In the
      // first two cases order 2 is with one of the dated ones, so it adds no third group.
      expect(test.groups('0', '1', '2').map((ids) => ids.length)).toEqual(
        { '0': [count - 1, 1], '1': [1, count - 1], neither: [1, 1, count - 2] }[answer],
      );
      // What was answered stays when he is asked about another one.
      await test.send(order(count, { shared, at: 15 }));
      const before = test.groups('0', '1', '2').map((ids) => ids.filter((id) => id !== `${count}`));
      // Gives the new order to whoever order 2 is with. The new ID is filtered out on both sides,
      // so that the comparison is about the earlier answers alone.
      await decide({ isOne: (_order, other) => test.groups(other, '2').length === 1 });
      expect(test.groups('0', '1', '2').map((ids) => ids.filter((id) => id !== `${count}`))).toEqual(before);
      // The next round starts another engine; the last one is left to `afterEach`.
      if (answer !== 'neither') await test.remove();
    }
  });

  describe.each([4, 7, 12])('of whom one is a father and one his son, and %i in all', (count) => {
    const orders = Array.from({ length: count }, (_, at) => order(at));
    const ids = orders.map(({ id }) => id);
    beforeEach(async () => {
      test = await TestEngine.start(rules);
      const [father, son, ...others] = orders;
      // The dates go onto copies, because the orders are built once for all tests with this count
      // and must stay undated.
      await test.send({ ...father!, dateOfBirth: '1950-03-14' }, { ...son!, dateOfBirth: '1978-11-02' }, ...others);
    });

    /** Pairs that have come together although the reviewer has given neither of them to anybody. */
    async function joinedUnasked(raised: ReviewCase, verdicts: LinkVerdict[]): Promise<string[]> {
      // Lists each pair once and remembers those that are in two entities before the decision.
      // Afterwards it reports pairs that now share an entity, apart from entities that a kept link
      // has touched. Testing one side of the pair is enough, since both are in the same entity by
      // then.
      const pairs = ids.flatMap((a, at) => ids.slice(at + 1).map((b) => [a, b] as const));
      const apart = pairs.filter((pair) => test.groups(...pair).length === 2);
      await resolve(raised, await claim(raised), verdicts);
      const kept = verdicts.filter(({ keep }) => keep).flatMap(({ a }) => test.groups(a)[0]!);
      return apart.filter((pair) => test.groups(...pair).length === 1 && !kept.includes(pair[0])).map(String);
    }

    it.each([
      ['some', evenOrOdd],
      ['none', () => false],
    ])('come together only where a reviewer says so, who keeps %s', async (_which, isOne) => {
      // Works through the queue with true answers or with nothing but rejections. In both runs a
      // rejection may separate, but must not make the engine join somebody else in its place
      // without asking.
      for (let [raised] = openCases().cases; raised; [raised] = openCases().cases)
        expect(await joinedUnasked(raised, verdictsOn(raised, isOne))).toEqual([]);
    });

    // More of them are surely of one person.
    if (count < 12)
      it('stay with father or son while a reviewer decides about another one', async () => {
        // Gives "0" or "1", or undefined when the record is with neither of the dated ones, so a
        // change between any of the three states is noticed.
        const withWhom = (id: string) => ['0', '1'].find((dated) => test.groups(dated, id).length === 1);
        for (let [raised] = openCases().cases; raised; [raised] = openCases().cases) {
          const verdicts = verdictsOn(raised, evenOrOdd);
          // Records named in a verdict may move, so just the others are compared.
          const others = ids.filter((id) => !verdicts.some(({ a, b }) => a === id || b === id));
          const before = others.map(withWhom);
          await resolve(raised, await claim(raised), verdicts);
          expect(others.map(withWhom)).toEqual(before);
        }
      });

    it('are alone when somebody takes them out by hand', async () => {
      const { id: entityID, edges } = test.entityOf('2');
      const { case: byHand } = await test.engine.createReviewCase(entityID, null);
      // Collects everybody who shares an edge with "2". A pair has one edge for each rule, and the
      // set removes these repetitions, as a second verdict on the same pair would be refused. If
      // "2" has no link, the case is closed without a verdict.
      const partners = new Set(
        edges
          .map((edge) => edge.split(':').slice(0, 2))
          .filter((pair) => pair.includes('2'))
          .flat(),
      );
      partners.delete('2');
      expect(
        await joinedUnasked(
          byHand,
          Array.from(partners, (b) => ({ a: '2', b, keep: false })),
        ),
      ).toEqual([]);
      expect(test.groups('2')).toEqual([['2']]);
    });
  });

  // All share the home and have numbers of their own. If record 1 is a Maria too, each later Maria
  // can be of either, so it is asked about and they end by even and odd. If it is a Marie, the
  // name tells the later ones from her, so nothing is asked and she stays alone.
  it.each([
    ['Maria', '024 135', true],
    ['Marie', '02345 1', false],
  ])(
    'who share a home end as they should when one Maria was told from a %s there (%s, asked: %s)',
    async (firstName, groups, areAsked) => {
      test = await TestEngine.start(rules);
      const address = { street: 'Ring', houseNumber: '9', postalCode: '10115', city: 'Berlin' };
      const marias = [0, 1, 2, 3, 4, 5].map((id) =>
        person(`${id}`, { firstName: 'Maria', address, phone: `+49 171 123456${id}` }),
      );
      await test.send(marias[0]!, { ...marias[1]!, firstName });
      const { case: byHand } = await test.engine.createReviewCase(test.entityOf('0').id, null);
      await resolve(byHand, await claim(byHand), [{ a: '0', b: '1', keep: false }]);
      for (const maria of marias.slice(2)) await test.send(maria);
      expect(openCases().openCount > 0).toBe(areAsked);
      await decide();
      expect(
        test
          .groups('0', '1')
          .map((ids) => ids.join(''))
          .join(' '),
      ).toBe(groups);
    },
  );

  // 99 is a copy of order 9 and odd as well, so the truth puts it on the same side. The rejection
  // names 9, and its copy must not remain as a bridge to the even orders.
  it('end as two people also when one order came twice', async () => {
    test = await TestEngine.start(rules);
    const orders = Array.from({ length: 10 }, (_, at) => order(at));
    await test.send(...orders, { ...orders[9]!, id: '99' });
    const { case: byHand } = await test.engine.createReviewCase(test.entityOf('0').id, null);
    await resolve(byHand, await claim(byHand), [{ a: '0', b: '9', keep: false }]);
    await decide();
    const all = [...orders.map(({ id }) => id), '99'];
    expect(test.groups('0', '1')).toEqual(['0', '1'].map((first) => all.filter((id) => evenOrOdd(id, first))));
  });

  it('are asked about also when one of them has no number', async () => {
    test = await TestEngine.start(rules);
    const orders = Array.from({ length: 6 }, (_, at) => order(at));
    await test.send(...orders);
    await decide();
    // Has no number but the home of order 0, and its ID is even. It has to be found by the address
    // alone, and later decisions about others must not lose it.
    await test.send(order(12, { at: 0, shared: {} }));
    expect(test.groups('0')).toEqual([['0', '2', '4', '12']]);
    const others = Array.from({ length: 5 }, (_, at) => order(7 + at));
    await test.send(...others);
    await decide();
    const all = [...orders, order(12), ...others].map(({ id }) => id);
    expect(test.groups('0', '1')).toEqual(['0', '1'].map((first) => all.filter((id) => evenOrOdd(id, first))));
  });

  // The new orders arrive while the entity is held, so they wait. The verdicts are about the case
  // as it was when it was claimed and must still be accepted. Afterwards the late ones are taken
  // in and asked about.
  it.each([3, 10])('are asked about also when %i more come while a case is open', async (more) => {
    test = await TestEngine.start(rules);
    await test.send(...[0, 1, 2, 3, 4, 5].map((at) => order(at)));
    const [raised] = openCases().cases;
    const held = await claim(raised!);
    const others = Array.from({ length: more }, (_, at) => order(6 + at));
    await test.send(...others);
    await resolve(raised!, held, verdictsOn(raised!, evenOrOdd));
    await test.assembled();
    await decide();
    const all = ['0', '1', '2', '3', '4', '5', ...others.map(({ id }) => id)];
    expect(test.groups('0', '1')).toEqual(['0', '1'].map((first) => all.filter((id) => evenOrOdd(id, first))));
  });

  // Three people by the remainder of 3, so 2 and 5 belong together. Deleting 5 must not delete
  // what was said about it: when the same record returns, it goes back to 2 without a new
  // decision.
  it('are with whom a reviewer has kept them also when they are deleted and sent again', async () => {
    test = await TestEngine.start(rules);
    const orders = Array.from({ length: 8 }, (_, at) => order(at));
    await test.send(...orders);
    await decide({ isOne: (a, b) => Number(a) % 3 === Number(b) % 3 });
    await test.engine.disassemble(['5'], {});
    await test.send(orders[5]!);
    expect(test.groups('5')).toEqual([['2', '5']]);
  });

  // The undated orders share a mailbox and were all given to the father. Moving each to a new home
  // changes what it says, and later deletions take away some of the links, but nobody may be lost
  // or go to the son.
  it('stay with father or son when another one of them is corrected or deleted', async () => {
    test = await TestEngine.start(rules);
    const orders = Array.from({ length: 6 }, (_, at) => order(at, { shared: { email: 'voss@example.com' } }));
    orders[0]!.dateOfBirth = '1950-03-14';
    orders[1]!.dateOfBirth = '1978-11-02';
    await test.send(...orders);
    await decide({ isOne: (_order, dated) => dated === '0' });
    const together = test.groups('0');
    for (const one of orders.slice(2)) {
      await test.send({ ...one, address: { street: 'Neuer Weg 1', city: 'Husum' } });
      expect(test.groups('0')).toEqual(together);
    }
    await test.engine.disassemble(['3', '4'], {});
    await test.assembled();
    expect(test.groups('0')).toEqual([['0', '2', '5']]);
  });

  // Record 4 has no home and hangs on record 3 by the mobile number, while 2 and 3 share the home
  // of both dated ones. Deleting 2 must leave 3 and 4 with the father, even when it happens in the
  // middle of an import.
  it('stay with the father also when one of them goes during an import and a reviewer decides about others', async () => {
    test = await TestEngine.start(rules);
    const address = { street: 'Nelkenweg 1', city: 'Kiel' };
    const mobile = { phone: '+49 170 4455667' };
    await test.send(
      person('0', { ...home, address, dateOfBirth: '1950-03-14' }),
      person('1', { ...home, address, dateOfBirth: '1978-11-02' }),
      person('2', { ...home, address }),
      person('3', { ...mobile, address }),
      person('4', mobile),
      person('other', { firstName: 'Otto', lastName: 'Stein' }),
    );
    await decide({ isOne: (a, b) => a !== '1' && b !== '1' });
    const ofFather = test.groups('0')[0]!;
    expect(ofFather).toHaveLength(4);
    const { case: byHand } = await test.engine.createReviewCase(test.entityOf('other').id, null);
    const others = Array.from({ length: 50 }, (_, at) =>
      person(`r${at}`, { firstName: 'Otto', lastName: `Name ${at}` }),
    );
    // Waits until the fifty records are handed over but not until they are assembled. The loop
    // below gives way to the engine until the last one can be found, so that the deletion and the
    // decision fall into the time of the import.
    await Promise.all(others.map((record) => test.submit([record])));
    while (!test.find('r49')) await new Promise(setImmediate);
    await test.engine.disassemble(['2'], {});
    // An empty resolution of an unrelated case. It ends the review without a verdict and must not
    // disturb the father's group.
    await resolve(byHand, await claim(byHand), []);
    await test.assembled();
    expect(test.groups('0')).toEqual([ofFather.filter((id) => id !== '2')]);
  });

  // The son and three orders are confirmed as one before the father appears. When one of them
  // goes, the links through it go too, and the rest must not become undecided between father and
  // son.
  it.each(['2', '3', '4'])('stay with the son when one goes that a reviewer has kept with them (%s)', async (gone) => {
    test = await TestEngine.start(rules);
    const [father, ...ofSon] = Array.from({ length: 5 }, (_, at) => order(at)) as [RecordContent, ...RecordContent[]];
    father.dateOfBirth = '1950-03-14';
    ofSon[0]!.dateOfBirth = '1978-11-02';
    await test.send(...ofSon);
    await decide({ isOne: () => true });
    await test.send(father);
    await test.engine.disassemble([gone], {});
    await test.assembled();
    expect(test.groups('0', '1')).toEqual([['0'], ['1', '2', '3', '4'].filter((id) => id !== gone)]);
  });

  // The son is deleted after the order was given to him, and in his absence his father arrives
  // with the same number. When the son returns, the earlier verdict takes effect again and leaves
  // nothing to ask. The order is listed first because it has stayed all the time.
  it('are with the son to whom a reviewer has given them also when he has gone for a while and his father comes', async () => {
    test = await TestEngine.start(rules);
    const [father, son, bought] = [0, 1, 2].map((at) => order(at)) as [RecordContent, RecordContent, RecordContent];
    father.dateOfBirth = '1950-03-14';
    son.dateOfBirth = '1978-11-02';
    await test.send(son, bought);
    await decide({ isOne: () => true });
    await test.engine.disassemble(['1'], {});
    await test.send(father);
    await test.send(son);
    expect(test.groups('0', '1')).toEqual([['0'], ['2', '1']]);
    expect(openCases().openCount).toBe(0);
  });

  // Orders 1 and 2 live at Hafenweg 31 and 32 in Ulm. The verdict names 2 alone, and 1 has to come
  // along instead of being left behind.
  it('stay with each other when a reviewer gives one of two from one street to somebody', async () => {
    test = await TestEngine.start(rules);
    const ofStreet = (id: string) =>
      person(id, { ...home, address: { street: `Hafenweg ${30 + Number(id)}`, city: 'Ulm' } });
    await test.send({ ...order(0), dateOfBirth: '1950-03-14' }, ofStreet('1'), ofStreet('2'));
    const [first, second] = [test.entityOf('0').id, test.entityOf('2').id];
    const { case: byHand } = await test.engine.createReviewCase(first, second === first ? null : second);
    await resolve(byHand, await claim(byHand), [{ a: '0', b: '2', keep: true }]);
    expect(test.groups('0')).toEqual([['0', '1', '2']]);
  });

  // "f2" has the father's number at the son's address, so the shared hints cross. Taken one by one
  // the records may look clear, but together they leave one thing to ask.
  it('are asked about also when they tell only together whether they are of the father or his son', async () => {
    test = await TestEngine.start(rules);
    const email = 'anna@example.com';
    const ofFather = { street: 'Lindenweg', houseNumber: '1', postalCode: '24103', city: 'Kiel' };
    const ofSon = { street: 'Ahornweg', houseNumber: '3', postalCode: '50668', city: 'Köln' };
    await test.send(
      person('father', { ...home, email, address: ofFather, dateOfBirth: '1950-03-14' }),
      person('son', { phone: '+49 40 7654321', email, address: ofSon, dateOfBirth: '1980-11-02' }),
      person('f1', { email, address: ofFather }),
      person('f2', { ...home, address: ofSon }),
      person('s1', { email, address: ofSon }),
    );
    expect(openCases().openCount).toBe(1);
  });

  // Four orders to four homes are told apart as far as the first case shows. Eight more follow,
  // each to one of these homes and with a mailbox of its own: order 5 goes to the home of order 1.
  // They join their home at once and must not raise the number of questions.
  it('are asked about by their homes, not by each order to one of them', async () => {
    test = await TestEngine.start(rules);
    await test.send(...[0, 1, 2, 3].map((at) => order(at)));
    const [raised] = openCases().cases;
    await resolve(
      raised!,
      await claim(raised!),
      verdictsOn(raised!, () => false),
    );
    const { openCount } = openCases();
    for (let id = 4; id < 12; id++) {
      await test.send({ ...order(id, { at: id % 4 }), email: `anna${id}@example.com` });
      expect(test.entityOf(`${id}`).id).toBe(test.entityOf(`${id % 4}`).id);
    }
    expect(openCases().openCount).toBeLessThanOrEqual(openCount);
  });
});

// Twelve equal records, so nothing in them tells who is who; the verdicts alone divide them.
it('leaves equal records with those with whom a reviewer has kept them', async () => {
  test = await TestEngine.start(merging);
  const ids = [...'abcdefghijkl'];
  await test.send(...ids.map((id) => ({ ...a, id })));
  const { id: entityID, edges } = test.entityOf('a');
  // An edge exists for each rule, so the map keeps one entry for a pair. A repeated verdict on the
  // same pair would be refused.
  const pairs = new Map(edges.map((edge) => edge.split(':')).map(([a, b]) => [`${a} ${b}`, { a: a!, b: b! }]));
  const { case: byHand } = await test.engine.createReviewCase(entityID, null);
  // Keeps a pair when both IDs are before "g" or both are not. `<` binds more tightly than `===`,
  // so two truth values are compared.
  const verdicts = Array.from(pairs.values(), ({ a, b }) => ({ a, b, keep: a < 'g' === b < 'g' }));
  await resolve(byHand, await claim(byHand), verdicts);
  expect(test.groups('a', 'l')).toEqual([ids.slice(0, 6), ids.slice(6)]);
});

// All three say the same. The rejection between "a" and "a2" is about these two records and must
// not be read as a rule about everybody with that content, or "a2" and "a3" would fall apart too.
it('leaves equal records together when another one goes that was told from one of them', async () => {
  test = await TestEngine.start(merging);
  await test.send(a, { ...a, id: 'a2' }, { ...a, id: 'a3' });
  const { case: byHand } = await test.engine.createReviewCase(test.entityOf('a').id, null);
  await resolve(byHand, await claim(byHand), [{ a: 'a', b: 'a2', keep: false }]);
  await test.engine.disassemble(['a'], {});
  expect(test.groups('a2', 'a3')).toEqual([['a2', 'a3']]);
});

// The last name and mailbox are shared, and "c" doesn't even have a name. All links but those to
// "c" are rejected, yet others still hold "b" and "karl" there. The newcomer, who has just name
// and mailbox, must be taken in rather than be kept out by these rejections.
it('takes in who comes after a link was rejected that others still hold', async () => {
  test = await TestEngine.start(merging);
  const email = 'voss@example.com';
  const address = { street: 'Ring', houseNumber: '9', postalCode: '10115', city: 'Berlin' };
  const voss = (id: string, fields: Partial<RecordContent>) =>
    person(id, { firstName: undefined, lastName: 'Voss', email, ...fields });
  await test.send(
    voss('a', { address, dateOfBirth: '1979-02-03' }),
    voss('b', home),
    voss('c', { address, lastName: undefined }),
    voss('ida', { ...home, firstName: 'Ida', dateOfBirth: '1952-05-06' }),
    voss('karl', { ...home, firstName: 'Karl' }),
  );
  const [raised] = openCases().cases;
  const links = raised!.candidates.flatMap((candidate) => candidate.links);
  const verdicts = links.map(({ a, b }) => ({ a, b, keep: b === 'c' }));
  await resolve(raised!, await claim(raised!), verdicts);
  await test.send(voss('next', {}));
  expect(test.groups('a')).toEqual([['a', 'b', 'c', 'karl', 'next']]);
});

it('asks about each of several doubtful joins, so that a true answer about one of them isn’t refused', async () => {
  test = await TestEngine.start(merging);
  const celle = { postalCode: '29221', city: 'Celle' };
  const nora = (id: string, fields: Partial<RecordContent>) =>
    person(id, { firstName: 'Nora', lastName: 'König', address: celle, ...fields });
  const at = (street: string) => ({ street, houseNumber: '4', ...celle });
  // Builds short names from two letters: 0 gives "Babo", 14 gives "Fado". There are 144
  // combinations, so the 124 names are distinct.
  const nameOf = (number: number) => `${'BDFGKLMNPRST'[number % 12]}a${'bdfgklmnprst'[Math.floor(number / 12)]}o`;
  // Twelve of the others are called Nora and twelve more König, but none has both names. This
  // makes each name frequent in the data while the combination stays with the records under test.
  const others = Array.from({ length: 124 }, (_, number) =>
    person(`other ${number}`, {
      firstName: number < 12 ? 'Nora' : nameOf(number),
      lastName: number >= 12 && number < 24 ? 'König' : nameOf(123 - number),
      address: at(`${nameOf(number)}weg`),
    }),
  );
  const [first, second, third] = [{ phone: '05141 487457' }, { phone: '0171 7518789' }, { phone: '0174 8952929' }];
  await test.send(
    ...others,
    nora('first', { ...first, dateOfBirth: '1966-09-06', address: at('Marktstraße') }),
    nora('first initial', { ...first, firstName: 'N.', address: { city: 'Celle' } }),
    nora('second', { address: at('Waldstraße') }),
    nora('second order', { ...second, address: at('Waldstraße') }),
    nora('third', { ...third, address: at('Tannenweg') }),
    nora('third order', third),
    nora('torn', { phone: '0172 9344384' }),
  );
  expect(test.entityOf('first').id).toBe(test.entityOf('third').id);
  // The truth by ID: the first word names the person, and "torn" is of the first one.
  const partyOf = (id: string) => (id === 'torn' ? 'first' : id.split(' ')[0]);
  const linksOf = ({ candidates }: ReviewCase) => candidates.flatMap((candidate) => candidate.links);
  const isAboutNora = ({ recordIDs: [id] }: ReviewCase) => !id!.startsWith('other');
  for (;;) {
    // Asks for 100 cases, since questions about the others could fill a page of ten. Those are
    // skipped; the loop ends when no case about a Nora König is left.
    const doubt = openCases(100).cases.find(isAboutNora);
    if (!doubt) break;
    const verdicts = linksOf(doubt).map(({ a, b }) => ({ a, b, keep: partyOf(a) === partyOf(b) }));
    // A refusal would throw here and fail the test. That is the point: if several joins were
    // doubtful but just one was asked about, the true answer could contradict the joins that
    // nobody was asked about.
    await resolve(doubt, await claim(doubt), verdicts);
  }
  expect(test.groups('first')).toEqual([['first', 'first initial', 'torn']]);
});

it('brings no two of a town together by an initial, however many live there', async () => {
  test = await TestEngine.start(merging);
  const syllables = 'bapedigokulamerisotu'.match(/../g)!;
  // Turns the three digits of a number into syllables, units first: 123 becomes "go", "di", "pe".
  // As the numbers stay below 1000, each gives another name.
  const nameOf = (number: number) => [1, 10, 100].map((place) => syllables[Math.floor(number / place) % 10]).join('');
  const at = (street: string, houseNumber: string) => ({ street, houseNumber, postalCode: '29221', city: 'Celle' });
  const wiebke = (id: string, fields: Partial<RecordContent>) =>
    person(id, { firstName: 'Wiebke', lastName: 'Thies', ...fields });
  await test.send(
    ...Array.from({ length: 400 }, (_, number) =>
      person(`other ${number}`, {
        firstName: nameOf(number),
        lastName: `${nameOf(999 - number)}mann`,
        address: at(`${nameOf(number)}weg`, '4'),
      }),
    ),
    wiebke('one', { phone: '05141 30525', email: 'w.thies@example.com', address: at('Lerchenweg', '32') }),
    wiebke('other', { phone: '05141 46924', email: 'wiebke.t@example.org', address: at('Bremer Str.', '61') }),
  );
  // Of 402 people in the town, two fit the name and initial. Both must be offered as a doubt, and
  // not be joined through the visit, although the full name is rare among so many.
  await test.send(wiebke('visit', { firstName: 'W.', address: { city: 'Celle' } }));
  expect(test.groups('one', 'other')).toHaveLength(2);
  expect(openCases().cases.map(({ recordIDs }) => recordIDs)).toEqual([['visit']]);
});

describe('among many of one name', () => {
  const jean = { firstName: 'Jean', lastName: 'Martin' };
  // Sixty people of one name in sixty towns make the name a weak hint, so that records with
  // nothing but this name can't be taken for one of them.
  const bearers = Array.from({ length: 60 }, (_, at) =>
    person(`jean ${at}`, { ...jean, address: { street: `Weg ${at}`, city: `Ort ${at}` } }),
  );

  it.each([
    ['a mere name', jean],
    ['a mailbox', home],
  ])('leaves equal records together when a reviewer takes one of them out (%s)', async (_what, fields) => {
    // Runs once with the first of the equal records and once with one from the middle, because
    // which links a record has may depend on its place.
    for (const taken of ['1', '3']) {
      test = await TestEngine.start(merging);
      await test.send(...bearers, ...['1', '2', '3', '4', '5'].map((id) => person(id, fields)));
      const { id, edges } = test.entityOf(taken);
      const pairs = new Set(edges.map((edge) => edge.split(':').slice(0, 2).join(':')));
      // Keeps the pairs in which the record itself takes part. Rejecting all of them takes it out,
      // without a word about the links among the others.
      const own = [...pairs].map((pair) => pair.split(':') as [string, string]).filter((pair) => pair.includes(taken));
      const { case: byHand } = await test.engine.createReviewCase(id, null);
      const verdicts = own.map(([a, b]) => ({ a, b, keep: false }));
      await resolve(byHand, await claim(byHand), verdicts);
      // Says the same as the record taken out and as those that stayed. It has to join the larger
      // group and must not bring the rejected one back.
      await test.send(person('6', fields));
      expect(test.groups(taken, '2')).toEqual([[taken], ['1', '2', '3', '4', '5', '6'].filter((id) => id !== taken)]);
      if (taken === '1') await test.remove();
    }
  });

  // Apart from capitals both records say the same name. "jean 5" is told from the one in capitals
  // and then kept with the other. If the first verdict counted for both spellings, the second
  // would contradict it.
  it('takes what a reviewer says of Jean Martin for nothing about JEAN MARTIN', async () => {
    test = await TestEngine.start(merging);
    await test.send(...bearers, person('a', jean), person('b', { firstName: 'JEAN', lastName: 'MARTIN' }));
    const decide = async (a: string, b: string, keep: boolean) => {
      const { case: byHand } = await test.engine.createReviewCase(test.entityOf(a).id, test.entityOf(b).id);
      await resolve(byHand, await claim(byHand), [{ a, b, keep }]);
    };
    await decide('jean 5', 'b', false);
    await decide('jean 5', 'a', true);
    await decide('jean 7', 'b', true);
    expect(test.groups('a', 'b')).toEqual([
      ['jean 5', 'a'],
      ['jean 7', 'b'],
    ]);
  });
});

describe('with the strategy "defer"', () => {
  beforeEach(async () => {
    test = await TestEngine.start(deferring);
    await test.send(a, b);
  });

  it('joins a weak link when the reviewer keeps it', async () => {
    expect(test.groups('a', 'b')).toEqual([['a'], ['b']]);
    const [raised] = openCases().cases;
    // Nothing is joined yet, so the candidate is the separate entity of "a", while the case
    // belongs to the entity of "b". The claim below names both entities.
    expect(raised?.candidates).toMatchObject([{ deferred: true, entityID: test.entityOf('a').id }]);
    const held = await claim(raised!);
    expect(held).toMatchObject({ entityID: test.entityOf('b').id, candidateEntityIDs: [test.entityOf('a').id] });
    test.takeEvents();
    expect(await resolve(raised!, held, [{ a: 'b', b: 'a', keep: true }])).toEqual({ triggered: true });
    expect(test.takeEvents()).toEqual(['MERGE: a b < b']);
    expect(test.entityOf('a').edges).toEqual(['a:b:FIRST_NAME', 'a:b:LAST_NAME', 'a:b:PHONE']);
    await test.send({ ...b, sourceID: '7' });
    expect(test.groups('a')).toEqual([['a', 'b']]);
  });

  // "Frau" and "Mrs." are titles, so these two records could be of Nina as well as of Anna, and
  // they are linked with each other too. That link is what causes the refusal further down.
  it('gives the second of two without a first name to another woman once she is told from the first', async () => {
    const address = { street: 'Lindenallee', houseNumber: '5', postalCode: '20100', city: 'Hamburg' };
    const vogt = (id: string, firstName: string) =>
      person(id, { firstName, lastName: 'Vogt', phone: '+49 40 7654321', address });
    await test.send(vogt('nina', 'Nina'), vogt('anna', 'Anna'), vogt('frau', 'Frau'), vogt('mrs', 'Mrs.'));
    const verdictsFor = ({ candidates }: ReviewCase, whom: string): LinkVerdict[] =>
      candidates.flatMap(({ links }) => links.map(({ a, b }) => ({ a, b, keep: b === whom })));
    const [ofFirst] = openCases().cases.filter(({ recordIDs }) => recordIDs[0] === 'frau');
    await resolve(ofFirst!, await claim(ofFirst!), verdictsFor(ofFirst!, 'nina'));
    await test.assembled();
    const [ofSecond] = openCases().cases.filter(({ recordIDs }) => recordIDs[0] === 'mrs');
    const held = await claim(ofSecond!);
    const verdicts = verdictsFor(ofSecond!, 'anna');
    // "frau" is with Nina by now and was told from Anna. Keeping "mrs" with Anna would pull "frau"
    // along through their common link, so the same verdicts pass once that link is rejected too.
    await expect(resolve(ofSecond!, held, verdicts)).rejects.toThrow(/^vandrel\.rejection: .* Reject the link/);
    await resolve(ofSecond!, held, [...verdicts, { a: 'mrs', b: 'frau', keep: false }]);
    expect(test.groups('nina', 'anna')).toEqual([
      ['nina', 'frau'],
      ['anna', 'mrs'],
    ]);
  });

  // Adding and deleting "x" makes the engine look at "a" again, now with "b" as the earlier one to
  // be compared with. The pair must not be asked about a second time from that side.
  it('asks once about a pair, even when its older record is linked again', async () => {
    await test.send(person('x', { email: a.email! }));
    await test.engine.disassemble(['x'], {});
    expect(openCases().cases).toMatchObject([{ recordIDs: ['b'] }]);
  });

  // "Peter Hans" fits both first names. The father's side has two records and the son's three, and
  // correcting an undated record of the father must not answer the question by itself.
  it('waits for the answer whether a son has his father’s name, also when the father is corrected', async () => {
    const named = (id: string, firstName: string, dateOfBirth?: string) =>
      person(id, { firstName, lastName: 'Reimers', address: { city: 'Hartton' }, ...(dateOfBirth && { dateOfBirth }) });
    const fathers = [named('father', 'Hans', '1950-01-02'), named('undated', 'Hans')];
    await test.send(...fathers, named('son', 'Peter Hans'), named('peter', 'Peter'), named('peter too', 'Peter'));
    await test.send({ ...fathers[1]!, phone: '+49 40 7654321' });
    expect(test.groups('father', 'son').map((ids) => ids.length)).toEqual([2, 3]);
  });

  // "c" has the mailbox of "b" and joins it, and it has the number of "a" as well. That is a
  // second link between the same two sides, but no second question.
  it('asks once whether two are one, however many records each has', async () => {
    await test.send(person('c', { ...home, email: b.email! }));
    expect(test.groups('a', 'b', 'c')).toEqual([['a'], ['b', 'c']]);
    expect(openCases().cases).toMatchObject([{ recordIDs: ['b'] }]);
  });

  // "younger" shares its date with two more records and its home with "older". The one kept link
  // has to bring all four together, although the dates speak against it; the reviewer knows better
  // here.
  it('lets the reviewer join two of one name and home with other dates, however many records each has', async () => {
    const home = { street: 'Ring', houseNumber: '9', postalCode: '10115', city: 'Berlin' };
    const elsewhere = { street: 'Hauptstraße', houseNumber: '5', postalCode: '28195', city: 'Bremen' };
    const zander = { lastName: 'Zander', dateOfBirth: '1981-05-04' };
    await test.send(
      person('undoubted', zander),
      person('moved', { ...zander, address: elsewhere, email: 'zander@example.com' }),
      person('older', { ...zander, dateOfBirth: '1978-11-02', address: home }),
      person('younger', { ...zander, address: home }),
    );
    const raised = openCases().cases.find(({ recordIDs }) => recordIDs[0] === 'younger')!;
    const held = await claim(raised);
    expect(held.stale).toBe(false);
    await resolve(raised, held, [{ a: 'younger', b: 'older', keep: true }]);
    expect(test.groups('older')).toEqual([['undoubted', 'moved', 'older', 'younger']]);
  });

  it('lets the reviewer join two of other dates also when one of them was sent twice', async () => {
    const phone = '+49 30 7654321';
    const born = (id: string, dateOfBirth: string) => person(id, { lastName: 'Zander', phone, dateOfBirth });
    await test.send(born('x', '1975-05-04'), born('x again', '1975-05-04'), born('y', '1975-11-12'));
    // The hook has already raised a case about "b", so the one about the new records is found by
    // leaving that out.
    const raised = openCases().cases.find(({ recordIDs }) => recordIDs[0] !== 'b')!;
    // Names one of the two copies of "x". The other says the same, so it must come along instead
    // of forbidding the join by its date.
    await resolve(raised, await claim(raised), [{ a: 'y', b: 'x', keep: true }]);
    expect(test.groups('y')).toEqual([['x', 'x again', 'y']]);
  });

  // "both" has Peter's number and Hans's home, and its first name contains both names. Neither
  // hint may win by itself, so the case must offer two candidates.
  it('asks whether Hans Peter is Hans or Peter', async () => {
    const address = { street: 'Elbchaussee', houseNumber: '12', postalCode: '22765', city: 'Hamburg' };
    const voss = (id: string, firstName: string, fields: Partial<RecordContent>) =>
      person(id, { firstName, lastName: 'Voss', address, ...fields });
    await test.send(
      voss('Peter', 'Peter', {
        ...home,
        address: { ...address, street: 'Ringstraße', postalCode: '10115', city: 'Berlin' },
      }),
      voss('both', 'Hans Peter', home),
      voss('Hans', 'Hans', { phone: '+49 171 5551234' }),
    );
    expect(test.groups('Peter', 'both', 'Hans')).toHaveLength(3);
    expect(openCases().cases[0]!.candidates).toHaveLength(2);
  });

  // While the mother's entity is claimed, "either" can't be joined to it. The daughter is free and
  // has the same name and home, but being available is no evidence: "either" has to wait rather
  // than go to her. After the review it is asked about.
  it('joins nobody with a daughter who may as well be her mother, whom a reviewer has claimed', async () => {
    const address = { street: 'Lindenstr.', houseNumber: '4', postalCode: '10115', city: 'Berlin' };
    const berta = (id: string, fields: Partial<RecordContent> = {}) =>
      person(id, { firstName: 'Berta', address, ...fields });
    const mother = { dateOfBirth: '1980-03-04', email: 'berta@example.com' };
    const daughter = berta('daughter', { dateOfBirth: '2004-05-06', email: 'bertchen@example.org' });
    await test.send(berta('mother', mother), berta('again', mother), daughter);
    const { case: byHand } = await test.engine.createReviewCase(test.entityOf('mother').id, null);
    const held = await claim(byHand);
    await test.send(berta('either'));
    expect(test.groups('either')).toEqual([['either']]);
    await resolve(byHand, held, [{ a: 'mother', b: 'again', keep: false }]);
    await test.assembled();
    expect(test.groups('either', 'daughter')).toEqual([['either'], ['daughter']]);
    expect(openCases().cases.some(({ recordIDs }) => recordIDs[0] === 'either')).toBe(true);
  });

  it('has nothing left to ask once other records have joined the two', async () => {
    const [raised] = openCases().cases;
    // Submitted in one call, "x" and "y" are tied to each other, and each has the mailbox of one
    // of the two. So "a" and "b" are joined by way of them, without an answer to the case.
    await test.submit([person('x', { email: a.email! }), person('y', { email: b.email! })]);
    await test.assembled();
    expect(test.groups('a', 'b')).toHaveLength(1);
    expect(await claim(raised!)).toMatchObject({ stale: true, lock: '' });
    expect(openCases().openCount).toBe(0);
  });
});

it('leaves a company that has moved together when a record without its number comes', async () => {
  // Copies the company rules and switches deferring on. The same number of registration joins two
  // companies at different addresses; the third has no number but the second's address, and must
  // not reopen that question.
  test = await TestEngine.start({ ...(await shippedRules('company')), isDeferring: true });
  const bosler = { source: 'test', companyName: 'Bosler Textil GmbH', registrationNumber: 'HRB 2201' };
  const address = { street: 'Neuer Wall', houseNumber: '3', postalCode: '20354', city: 'Hamburg' };
  await test.send(
    { ...bosler, id: '1', address: { ...address, street: 'Elbchaussee', postalCode: '22765' } },
    { ...bosler, id: '2', address },
  );
  await test.send({ id: '3', source: 'test', companyName: 'Bosler Textil', address });
  expect(test.groups('1')).toEqual([['1', '2', '3']]);
  expect(openCases().openCount).toBe(0);
});

// "unnumbered" was kept with one company and rejected for the other, which has another
// registration number. "waiting" has no number either and stays undecided. Sending its neighbour
// again or deleting it tells nothing about "waiting", so it must stay alone each time.
it('leaves who waits for a reviewer alone when a record beside it is sent again or deleted', async () => {
  test = await TestEngine.start({ ...(await shippedRules('company')), isDeferring: true });
  const address = { street: 'Ringstraße', houseNumber: '9', postalCode: '10115', city: 'Berlin' };
  const bosler = { source: 'test', companyName: 'Bosler Textil GmbH', address };
  const unnumbered = { ...bosler, id: 'unnumbered' };
  await test.send(
    { ...bosler, id: 'one', registrationNumber: 'HRB 2201' },
    { ...bosler, id: 'other', registrationNumber: 'HRB 7755' },
    unnumbered,
  );
  const [raised] = openCases().cases;
  await resolve(raised!, await claim(raised!), [
    { a: 'unnumbered', b: 'one', keep: true },
    { a: 'unnumbered', b: 'other', keep: false },
  ]);
  await test.send({ ...bosler, id: 'waiting', companyName: 'Bosler Textil' });
  expect(test.groups('waiting')).toEqual([['waiting']]);
  await test.send({ ...unnumbered, sourceID: '7' });
  expect(test.groups('waiting')).toEqual([['waiting']]);
  await test.engine.disassemble(['unnumbered'], {});
  await test.assembled();
  expect(test.groups('waiting')).toEqual([['waiting']]);
});

it('lists also the question about a title that nothing speaks for any more', async () => {
  test = await TestEngine.start(merging);
  const address = { street: 'Lindenallee', houseNumber: '5', postalCode: '20100', city: 'Hamburg' };
  const vogt = (id: string, firstName: string, email?: string) =>
    person(id, { firstName, lastName: 'Vogt', ...home, address, ...(email && { email }) });
  await test.send(
    vogt('anna', 'Anna', 'anna.vogt@example.org'),
    vogt('otto', 'Otto', 'otto.vogt@example.org'),
    vogt('herr', 'Herr'),
    vogt('dr', 'Dr.'),
  );
  const { cases, openCount } = openCases();
  // The case that is counted must also be in the list. Checking both numbers together reveals a
  // question that is counted but not shown.
  expect([cases.length, openCount]).toEqual([1, 1]);
});

// The three have different first names, so no rule links them and the cases below exist just
// because somebody asks for them.
describe('a case by hand', () => {
  const cesar = person('c', { firstName: 'Cesar', dateOfBirth: '1980-05-04' });
  const dora = person('d', { firstName: 'Dora' });

  beforeEach(async () => {
    test = await TestEngine.start(merging);
    await test.send(cesar, dora, person('e', { firstName: 'Emil', dateOfBirth: '1991-02-03' }));
  });

  const createCase = (first: string, second?: string) =>
    test.engine.createReviewCase(test.entityOf(first).id, second ? test.entityOf(second).id : null);

  it('joins two entities that no rule links, for good', async () => {
    const { created, case: made } = await createCase('c', 'd');
    expect(created).toBe(true);
    expect(made).toMatchObject({ recordIDs: ['c'], candidates: [{ recordIDs: ['d'], links: [] }] });
    // Asking for the same two in reverse gives the existing case back instead of a second one.
    expect(await createCase('d', 'c')).toEqual({ created: false, case: made });
    await resolve(made, await claim(made), [{ a: 'c', b: 'd', keep: true }]);
    // The verdict is recorded as an edge of its own, "MANUAL". As no rule holds these two
    // together, the join lasts just as long as this edge, which is why it is checked again after a
    // new version of "d".
    expect(test.entityOf('c').edges).toEqual(['c:d:MANUAL']);
    await test.send({ ...dora, sourceID: '7' });
    expect(test.entityOf('c').edges).toEqual(['c:d:MANUAL']);
  });

  // Hans and Gregor share home and date but not the first name, and each has two records. One
  // verdict joins all four. The stranger then makes the engine work again, and the join has to
  // survive that.
  it('joins all the records of both, whatever speaks against it', async () => {
    const address = { street: 'Ring', houseNumber: '9', postalCode: '10115', city: 'Berlin' };
    const called = (firstName: string, id: string) =>
      person(id, { firstName, address, dateOfBirth: '1951-05-22', phone: `+49 171 123456${id}` });
    await test.send(...['1', '2'].map((id) => called('Hans', id)), ...['3', '4'].map((id) => called('Gregor', id)));
    expect(test.groups('1', '3')).toEqual([
      ['1', '2'],
      ['3', '4'],
    ]);
    const { case: made } = await createCase('1', '3');
    await resolve(made, await claim(made), [{ a: '1', b: '3', keep: true }]);
    expect(test.groups('1')).toEqual([['1', '2', '3', '4']]);
    await test.send(person('stranger', { firstName: 'Otto', lastName: 'Zorn' }));
    expect(test.groups('1')).toEqual([['1', '2', '3', '4']]);
  });

  describe('about orders with one number', () => {
    // The towns are taken from the other end of the first ten names: "Kieler Weg 1" is in Coburg,
    // "Ulmer Weg 2" in Aachen, "Fuldaer Weg 3" in Essen. So the three have the number in common,
    // but no home.
    const [dated, order, next] = ['dated', 'order', 'next'].map((id, at) =>
      person(id, { ...home, address: { street: `${cities[at]}er Weg ${at + 1}`, city: cities[9 - at]! } }),
    ) as [RecordContent, RecordContent, RecordContent];
    dated.dateOfBirth = '1950-03-14';

    // "dated" and "order" were told apart. Keeping "next" with both would join them by a detour,
    // so it is refused as long as the rejection stands, and the groups stay as they were.
    it('refuses to take one of them along to somebody from whom another one was told', async () => {
      await test.send(dated, order);
      const { case: parted } = await createCase('dated');
      await resolve(parted, await claim(parted), [{ a: 'dated', b: 'order', keep: false }]);
      await test.send(next);
      const before = test.groups('dated', 'order', 'next');
      const { case: joined } = await createCase('dated', 'order');
      const keepBoth = ['dated', 'order'].map((b) => ({ a: 'next', b, keep: true }));
      await expect(resolve(joined, await claim(joined), keepBoth)).rejects.toThrow('vandrel.rejection');
      expect(test.groups('dated', 'order', 'next')).toEqual(before);
    });

    it('tells all copies of two from each other when he does so with one of each, whatever he has said before', async () => {
      await test.send(order, next, { ...order, id: 'order2' }, { ...next, id: 'next2' });
      // The two verdicts contradict each other, since "order2" and "next2" are copies of the first
      // pair. The later one has to win for all four records.
      for (const verdict of [
        { a: 'order', b: 'next', keep: true },
        { a: 'order2', b: 'next2', keep: false },
      ]) {
        const { case: made } = await createCase('order');
        await resolve(made, await claim(made), [verdict]);
      }
      expect(test.groups('order', 'next')).toEqual([
        ['order', 'order2'],
        ['next', 'next2'],
      ]);
    });

    // "order" could go with either side. The record named first in the verdict, "next", is the one
    // that leaves, and "order" stays with the dated one.
    it('leaves the first of two with whom they are when the reviewer tells them from each other', async () => {
      await test.send(dated, order, next);
      const { case: parted } = await createCase('dated');
      await resolve(parted, await claim(parted), [{ a: 'next', b: 'order', keep: false }]);
      expect(test.groups('dated', 'next')).toEqual([['dated', 'order'], ['next']]);
    });
  });

  it('refuses to join what contradicts each other', async () => {
    const { case: made } = await createCase('c', 'e');
    const held = await claim(made);
    await expect(resolve(made, held, [{ a: 'c', b: 'e', keep: true }])).rejects.toThrow(/"c" and "e" can't be joined/);
    expect(made.exclusions).toEqual([{ a: 'c', b: 'e' }]);
    expect(test.groups('c', 'e')).toEqual([['c'], ['e']]);
    // The refused resolution must not leave a decision behind, or it would later count as if it
    // had been made.
    expect(test.engine.reviewDecisions({ recordIDs: ['c'], cursor: null, limit: 1 }).decisions).toEqual([]);
  });

  // Submitting both in one call would tie them together, but their entities are held by the claim.
  // The rejection comes first and must win when the submission is taken up. At the moment of the
  // verdict they are still apart, hence `triggered: false`.
  it('keeps two apart for good, although they are submitted together meanwhile', async () => {
    const { case: made } = await createCase('c', 'd');
    const held = await claim(made);
    await test.submit([cesar, dora]);
    expect(await resolve(made, held, [{ a: 'c', b: 'd', keep: false }])).toEqual({ triggered: false });
    await test.assembled();
    expect(test.groups('c', 'd')).toEqual([['c'], ['d']]);
  });

  // Here the verdict came before, and the records submitted together are copies with new IDs. It
  // has to hold for what the records say, not just for the two IDs it names.
  it('keeps two apart also when others that say the same are submitted together', async () => {
    const { case: made } = await createCase('c', 'd');
    await resolve(made, await claim(made), [{ a: 'c', b: 'd', keep: false }]);
    await test.submit([
      { ...cesar, id: 'c2' },
      { ...dora, id: 'd2' },
    ]);
    await test.assembled();
    expect(test.groups('c', 'd')).toHaveLength(2);
  });

  // "d" and "d2" are one entity, and "c" was told from "d". Joining "c" with "d2" would bring "d"
  // along against that verdict. Under the same claim it works once the old verdict is revised in
  // the same resolution.
  it('joins nobody with someone whom a reviewer has told apart from him, unless that is revised', async () => {
    await test.send({ ...dora, id: 'd2', email: 'dora@example.com' }, { ...dora, email: 'dora@example.com' });
    const rejecting = (await createCase('c', 'd')).case;
    await resolve(rejecting, await claim(rejecting), [{ a: 'c', b: 'd', keep: false }]);
    const { case: made } = await createCase('c', 'd2');
    const held = await claim(made);
    const keep = { a: 'c', b: 'd2', keep: true };
    await expect(resolve(made, held, [keep])).rejects.toThrow(/^vandrel\.rejection: "c" and "d" can't be joined: /);
    await resolve(made, held, [keep, { a: 'c', b: 'd', keep: true }]);
    expect(test.groups('c')).toEqual([['c', 'd', 'd2']]);
  });

  // A case by hand without links can be closed with an empty list, unlike one that has a link to
  // decide. The decision must then be found by the records of either side, as no verdict names
  // them.
  it('is remembered for all its records when it is closed without a verdict', async () => {
    const { case: made } = await createCase('c', 'd');
    expect(await resolve(made, await claim(made), [])).toEqual({ triggered: false });
    for (const id of ['c', 'd']) {
      const { decisions } = test.engine.reviewDecisions({ recordIDs: [id], cursor: null, limit: 10 });
      expect(decisions).toMatchObject([{ actor: rita, reason: 'same signature', verdicts: [] }]);
    }
  });

  // A case needs both sides, so it must vanish whichever of them is deleted.
  it.each(['c', 'd'])('leaves the queue when one side has gone (%s)', async (gone) => {
    const { case: made } = await createCase('c', 'd');
    await test.engine.disassemble([gone], {});
    expect(openCases()).toMatchObject({ openCount: 0, cases: [] });
    expect(await claim(made)).toMatchObject({ stale: true });
  });
});

describe('a claimed case', () => {
  let raised: ReviewCase;
  let held: Claim;

  beforeEach(async () => {
    test = await TestEngine.start(merging);
    await test.send(a, b);
    raised = openCases().cases[0]!;
    held = await claim(raised);
  });

  // "c" and the new version of "a" arrive while the entity is claimed. Neither may change it, and
  // both have to be remembered over two restarts until the lock ends. By then "a" is called Carla,
  // so it fits neither "b" nor "c", and all three are alone.
  it('keeps its entity as it is until the lock ends, over a restart too', async () => {
    await test.restart();
    await test.send(person('c', { email: a.email! }), { ...a, firstName: 'Carla' });
    expect(test.groups('a', 'c')).toEqual([['a', 'b'], ['c']]);
    // "c" alone could be deleted, but "a" is in the claimed entity. The call is refused as a
    // whole, and the next check shows that "c" is still there.
    await expect(test.engine.disassemble(['c', 'a'], {})).rejects.toThrow(/^vandrel\.entity_busy: .*Rita/);
    expect(test.groups('a', 'c')).toEqual([['a', 'b'], ['c']]);

    await test.restart();
    await test.assembled();
    expect(test.groups('a', 'c')).toEqual([['a', 'b'], ['c']]);
    expect(await test.engine.releaseReviewCase(raised.id, held.lock)).toEqual({ released: true });
    await test.assembled();
    expect(test.groups('a', 'b', 'c')).toEqual([['a'], ['b'], ['c']]);
  });

  it('belongs to its holder alone', async () => {
    await expect(claim(raised, otto)).rejects.toThrow(/^vandrel\.entity_busy: .*Rita/);
    // A second case about the same entity. Even Rita can't claim it, as the entity is held by one
    // case at a time.
    const { case: other } = await test.engine.createReviewCase(held.entityID, null);
    await expect(claim(other, rita)).rejects.toThrow(/^vandrel\.entity_busy: .*Rita/);

    // Claiming the same case again renews the claim and replaces its lock. The first lock
    // therefore releases nothing any more, and the case stays claimed by her.
    const again = await claim(raised);
    expect(again).toMatchObject({ entityID: held.entityID, stale: false });
    expect(await test.engine.releaseReviewCase(raised.id, held.lock)).toEqual({ released: false });
    expect(test.engine.reviewCases({ status: 'CLAIMED', cursor: null, limit: 1 }).cases).toMatchObject([
      { id: raised.id, claimedBy: rita },
    ]);
    // With null instead of a lock the claim ends whoever holds it. An unknown case gives false
    // rather than an error, and afterwards Otto can claim what was refused to him before.
    expect(await test.engine.releaseReviewCase(raised.id, null)).toEqual({ released: true });
    expect(await test.engine.releaseReviewCase('unknown', null)).toEqual({ released: false });
    expect(await claim(raised, otto)).toMatchObject({ stale: false });
  });
});
