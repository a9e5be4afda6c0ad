/*
 * Sends small sets of person records to an engine and checks what becomes of the entities: who
 * shares one, which id lives on, which edges hold it together and which events tell of it. A fresh
 * engine is started before each test and removed after it, so no test sees another's records.
 * Taking the events also empties their list, which is why many tests do so right before the step
 * they examine. Where records are submitted rather than sent, the groups are read after waiting
 * for the assembly.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { person, personRules, stopClock, TestEngine } from './test-engine.ts';

const rules = await personRules();
let test: TestEngine;
beforeEach(async () => {
  test = await TestEngine.start(rules);
});
afterEach(() => test.remove());

const email = 'anna@example.com';
const phone = '+49 30 1234567';

describe('a record that connects two entities', () => {
  beforeEach(async () => {
    // a and b share their default names but no contact data, so nothing but c can bring them
    // together: it has the email of one and the phone of the other.
    await test.send(person('a', { email }), person('b', { phone }), person('c', { email, phone }));
  });

  it('joins them, and tells so', () => {
    // On a busy machine they may be linked in more than one step.
    expect(test.takeEvents().at(-1)).toMatch(/^(CREATE|UPDATE|MERGE): a b c\b/);
    expect(test.entityOf('a').edges).toEqual([
      'a:c:FIRST_NAME',
      'a:c:LAST_NAME',
      'a:c:EMAIL',
      'b:c:FIRST_NAME',
      'b:c:LAST_NAME',
      'b:c:PHONE',
    ]);
  });

  it('lets them fall apart when it goes', async () => {
    const before = test.entityOf('a').id;
    test.takeEvents();
    expect(await test.engine.disassemble(['c', 'unknown'], {})).toEqual({ triggered: true });
    expect(test.find('c')).toBeNull();
    // Of the three records, a and b keep one each, which is not more than half, so neither
    // inherits the id and the old entity ends.
    expect(test.engine.entity(before, [])).toBeNull();
    expect(test.groups('a', 'b')).toEqual([['a'], ['b']]);
    expect(test.takeEvents()).toEqual(['SPLIT: a, b < a b c']);
    expect(await test.engine.disassemble(['c', 'unknown'], {})).toEqual({ triggered: false });
  });

  it('leaves the entity to whoever is more than half of it when it goes', async () => {
    await test.send(person('a2', { email }), person('a3', { email }));
    const before = test.entityOf('a').id;
    test.takeEvents();
    await test.engine.disassemble(['c'], {});
    // a, a2 and a3 are three of the former five records, more than half, so they keep the id; b,
    // one of five, starts an entity of its own.
    expect(test.entityOf('a').id).toBe(before);
    expect(test.takeEvents()).toEqual(['CREATE: b', 'UPDATE: a a2 a3 -c']);
  });

  it('takes only itself away with a version that fits neither', async () => {
    test.takeEvents();
    await test.send(person('c', { firstName: 'Carla' }));
    expect(test.groups('a', 'b', 'c')).toEqual([['a'], ['b'], ['c']]);
    expect(test.takeEvents()).toEqual(['SPLIT: a, b, c < a b c']);
  });

  it('keeps the entity when its new version connects them as before', async () => {
    const before = test.entityOf('a').id;
    test.takeEvents();
    await test.send(person('c', { email, phone, sourceID: '7' }));
    expect(test.entityOf('c')).toMatchObject({ id: before, records: [{ id: 'a' }, { id: 'b' }, { sourceID: '7' }] });
    expect(test.takeEvents()).toEqual(['UPDATE: a b c']);
  });
});

it('tells of joins, arrivals and ends in their order', async () => {
  stopClock();
  await test.send(person('a', { email }), person('b', { phone }));
  const survivor = test.entityOf('a').id;
  await test.send(person('c', { email, phone }));
  await test.send(person('d', { email }));
  await test.engine.disassemble(['b', 'd'], {});
  await test.engine.disassemble(['a', 'c'], {});
  const timestamps = test.events.map(({ timestamp }) => timestamp);
  // The set drops repeated times and the sort puts ISO texts in the order of time, so one
  // comparison shows both that no two events share a time and that none goes back.
  expect(timestamps).toEqual([...new Set(timestamps)].sort());
  expect(test.events[1]?.data.entities[0]?.id).toBe(survivor);
  expect(test.takeEvents()).toEqual([
    'CREATE: a, b',
    'MERGE: a b c < b',
    'UPDATE: a b c d',
    'UPDATE: a c -b -d',
    'DELETE:  < a c',
  ]);
});

it('changes nothing for content that it holds already', async () => {
  await test.send(person('a', { email }));
  test.takeEvents();
  const { id, source, ...rest } = person('a', { email });
  expect((await test.submit([{ ...rest, source, id }])).recordsAdded).toBe(0);
  await test.assembled();
  expect(test.takeEvents()).toEqual([]);
});

it.each([
  ['a number of its own', { sourceID: '2' }, {}],
  ['a country', {}, { country: 'DE' }],
])('keeps all entities when a file comes again with %s for each record', async (_what, fields, place) => {
  const firstNames = ['Anna', 'Otto', 'Petra', 'Hans', 'Ruth', 'Karl', 'Ida', 'Emil'];
  const lastNames = [
    'Ostermann',
    'Lindqvist',
    'Brandhuber',
    'Kowalczyk',
    'Zimmerer',
    'Vandenberg',
    'Szymanski',
    'Oberhauser',
  ];
  // 64 people with two records each, one of them with a mere initial. Number 9, for example, is
  // Otto Lindqvist at house number 10, with the records "initial 9" for "O." and "9" for the full
  // name.
  const records = Array.from({ length: 64 }, (_, number) => {
    const firstName = firstNames[number % 8]!;
    const address = { street: 'Gartenweg', houseNumber: `${number + 1}`, postalCode: '10115', city: 'Berlin' };
    const named = { firstName, lastName: lastNames[Math.floor(number / 8)]!, address };
    return [person(`initial ${number}`, { ...named, firstName: `${firstName[0]}.` }), person(`${number}`, named)];
  }).flat();
  await test.send(...records);
  const before = records.map(({ id }) => test.entityOf(id).id);
  expect(new Set(before).size).toBe(64);
  test.takeEvents();
  // The address is spread last and from the old one, so a country is added to street and city
  // instead of replacing them.
  await test.send(...records.map((one) => ({ ...one, ...fields, address: { ...one.address, ...place } })));
  expect(records.map(({ id }) => test.entityOf(id).id)).toEqual(before);
  // Equal ids alone would not reveal an entity that was split and joined again in between; the
  // types of the events do.
  expect(new Set(test.events.map(({ type }) => type))).toEqual(new Set(['UPDATE']));
});

it('finds the joins that a removed record stood in the way of', async () => {
  // b has no date of birth and would fit both a and c by its email. Their dates contradict each
  // other, so b can be with just one of them, and c is left with d.
  await test.send(
    person('a', { email, dateOfBirth: '1980-05-04' }),
    person('b', { email }),
    person('c', { email, phone, dateOfBirth: '2005-02-03' }),
    person('d', { phone }),
  );
  expect(test.groups('a', 'b', 'c', 'd')).toEqual([
    ['a', 'b'],
    ['c', 'd'],
  ]);
  // Nobody sends b or c again: the removal itself has to make the engine compare b with those whom
  // a had kept out.
  await test.engine.disassemble(['a'], {});
  expect(test.groups('b')).toEqual([['b', 'c', 'd']]);
});

it('keeps a large entity together when the records go that all others are linked with', async () => {
  const ids = Array.from({ length: 40 }, (_, number) => `r${number}`);
  await test.send(...ids.map((id) => person(id, { email })));
  await test.engine.disassemble(ids.slice(0, 9), {});
  await test.assembled();
  expect(test.groups(...ids.slice(9))).toEqual([ids.slice(9)]);
});

describe('records that were submitted together', () => {
  beforeEach(async () => {
    // One submit for three records ties them together although their first names differ; records
    // that are merely sent, like Dora and Emil below, are not tied.
    await test.submit(['Anna', 'Bruno', 'Carla'].map((firstName) => person(firstName, { firstName })));
    await test.assembled();
  });

  it('stay together whatever the rules say', async () => {
    expect(test.entityOf('Anna').edges).toEqual(['Anna:Bruno:STATIC', 'Bruno:Carla:STATIC']);
    await test.send(person('Bruno', { firstName: 'Boris' }));
    expect(test.groups('Bruno')).toEqual([['Anna', 'Bruno', 'Carla']]);
    await test.restart();
    expect(test.entityOf('Anna').edges).toEqual(['Anna:Bruno:STATIC', 'Bruno:Carla:STATIC']);
  });

  it('stay together also when both were known and only their dates are new', async () => {
    const known = ['Dora', 'Emil'].map((firstName) => person(firstName, { firstName }));
    await test.send(...known);
    expect(test.groups('Dora', 'Emil')).toHaveLength(2);
    await test.submit(known.map((record) => ({ ...record, recordedAt: '2026-05-01T00:00:00Z' })));
    await test.assembled();
    expect(test.groups('Dora')).toEqual([['Dora', 'Emil']]);
  });

  it('hold on to each other when one between them goes', async () => {
    test.takeEvents();
    await test.engine.disassemble(['Bruno'], {});
    // Bruno was the middle of the chain; a link between his neighbours closes the gap.
    expect(test.entityOf('Anna').edges).toEqual(['Anna:Carla:STATIC']);
    expect(test.takeEvents()).toEqual(['UPDATE: Anna Carla -Bruno']);
  });
});

describe('a preview', () => {
  it('answers with the entities that hold the records once they are linked', async () => {
    await test.send(person('a', { email }));
    const entities = await test.submitWithPreview([person('b', { email })], false);
    expect(entities).toMatchObject([{ id: test.entityOf('a').id, records: [{ id: 'a' }, { id: 'b' }] }]);
  });

  it('shows a record linked that has just been submitted and still waits', async () => {
    await test.send(person('a', { email }));
    const sent = [person('b', { email })];
    // Both calls are made before either is answered, so the preview can meet b while it still
    // waits. b must be linked, and be listed once.
    const [, entities] = await Promise.all([test.submit(sent), test.submitWithPreview(sent, true)]);
    expect(entities.map(({ records }) => records.map(({ id }) => id))).toEqual([['a', 'b']]);
    await test.assembled();
    expect(test.groups('a', 'b')).toEqual([['a', 'b']]);
  });

  it.each([
    ['the records are stored, but the engine closes', false],
    ['the engine is closing', true],
  ])('is told "%s" when it waits for its turn then', async (refusal, isDryRun) => {
    await Promise.all(Array.from({ length: 500 }, (_, at) => test.submit([person(`r${at}`)])));
    // The expectation is attached before the engine closes, or the rejection could come while
    // nobody handles it.
    const preview = expect(test.submitWithPreview([person('a')], isDryRun)).rejects.toThrow(refusal);
    await new Promise(setImmediate);
    await test.engine.close();
    await preview;
  });

  it('keeps nothing of a dry run', async () => {
    await test.send(person('a', { email }), person('b', { phone }), person('c', { email, phone }));
    const before = [test.entityOf('a'), test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 10 })];
    test.takeEvents();
    // The new c has no email and another phone, so it loses what linked it with a and b. Being
    // submitted together with d ties it to d, though, and d joins a by the email: hence a, c and
    // d, without b.
    const records = [person('d', { email }), person('c', { phone: '+49 40 999999' })];
    const entities = await test.submitWithPreview(records, true);
    expect(entities.map((entity) => entity.records.map(({ id }) => id))).toEqual([['a', 'c', 'd']]);
    await test.assembled();
    expect([test.entityOf('a'), test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 10 })]).toEqual(before);
    expect(test.find('d')).toBeNull();
    expect(test.takeEvents()).toEqual([]);
    await test.restart();
    expect(test.entityOf('a')).toEqual(before[0]);
  });
});

it('lets callers wait while thousands of records do', async () => {
  const names = Array.from({ length: 5200 }, (_, number) => person(`r${number}`, { lastName: `Name ${number}` }));
  const answers = names.map((record) => test.submit([record]));
  await answers[0];
  // The first answer comes when r199 is in as well, but while the assembly still runs: callers
  // wait for the storing, not for the linking.
  expect(test.find('r199')).not.toBeNull();
  expect(test.engine.assemblyStatus().state).toBe('IN_PROGRESS');
  await Promise.all(answers);
  await test.assembled();
});

it('takes no new records beyond what all profiles may hold, but new versions of known ones', async () => {
  // With a there are 99,999 records. b and c would make 100,001 and are refused; b alone makes
  // 100,000 and fits, and a new version of a adds none.
  const full = await TestEngine.start(rules, { otherRecords: 99_998 });
  await full.send(person('a'));
  await expect(full.submit([person('a', { email }), person('b'), person('c')])).rejects.toThrow(
    /^capacity reached: .*\b1 .*\b99998\b/,
  );
  await full.send(person('b'), person('a', { email }));
  expect(full.entityOf('a').records).toMatchObject([{ email }]);
  await full.remove();
});

it('leaves nothing to read of removed records', async () => {
  const rare = Array.from({ length: 50 }, (_, n) => person(`r${n}`, { lastName: 'Oberrieder', sourceID: `${n}` }));
  await test.send(...rare);
  // Latin-1 turns any byte into one character, so the name can be found in binary files too.
  const isReadable = () =>
    readdirSync(test.dataDir).some((name) => /oberrieder/i.test(readFileSync(join(test.dataDir, name), 'latin1')));
  // Without this check, the last one would also pass if the name could not be found in the files
  // in the first place.
  expect(isReadable()).toBe(true);
  await test.engine.disassemble(
    rare.map(({ id }) => id),
    {},
  );
  await test.assembled();
  expect(isReadable()).toBe(false);
});

describe('namesakes in one house', () => {
  const address = { street: 'Ring 7', city: 'Berlin' };
  const born = (...dates: string[]) => dates.map((dateOfBirth) => person(dateOfBirth, { dateOfBirth, address }));
  const joinedWith = (id: string) => test.entityOf(id).records.length - 1;

  it('are not strung together by dates that are each nearly like the next', async () => {
    // Neighbours differ in a single part of the date: day, month, year, month. The first is joined
    // with three others, while the last stays alone although only the month sets it apart from the
    // one before.
    await test.send(...born('1950-03-14', '1950-03-17', '1950-08-17', '1980-08-17', '1980-11-17'));
    expect(joinedWith('1950-03-14')).toBe(3);
    expect(joinedWith('1980-11-17')).toBe(0);
  });

  it.each([
    [4, 2],
    [12, 0], // so many make it a house of many
  ])('are one while no two could be father and son, but stay many where many live (%i)', async (count, joined) => {
    // The years are six apart, and the day changes as well: 1930-10-11, 1936-11-12, 1942-12-13,
    // 1948-10-14. Three neighbours span twelve years and may be one; all four would span eighteen.
    const years = Array.from({ length: count }, (_, at) => `${1930 + 6 * at}-${10 + (at % 3)}-${11 + at}`);
    await test.send(...born(...years));
    expect(Math.max(...years.map(joinedWith))).toBe(joined);
  });
});
