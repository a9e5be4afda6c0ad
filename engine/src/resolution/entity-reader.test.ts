/*
 * Fills one engine once and then searches it in all tests, which change nothing in it. The records
 * are chosen so that some entities hold a whole name, some just half of one, and one tells the
 * halves in two records. The searches check who is found, in which order and by what.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { allParts, person, personRules, TestEngine } from './test-engine.ts';

/**
 * The undefined fields take away the names that a person has by default, so a record has just the
 * half that is given in fields.
 */
const named = (id: string, fields: object) => person(id, { firstName: undefined, lastName: undefined, ...fields });

let test: TestEngine;
beforeAll(async () => {
  test = await TestEngine.start(await personRules());
  await test.send(
    person('elsewhere', { email: 'anna@example.com', address: { city: 'Hamburg' } }),
    person('other', { firstName: 'Bruno', address: { city: 'Berlin' } }),
    person('a', { dateOfBirth: '1980-05-04', address: { city: 'Berlin' } }),
    person('b', { dateOfBirth: '1980-05-04', phone: '+49 30 1234567' }),
    person('whole name', { firstName: 'Carla', lastName: 'Lindner', email: 'carla@example.com' }),
    person('half a name', {
      firstName: undefined,
      lastName: 'Lindner',
      email: 'carla@example.com',
      dateOfBirth: '1980-05-04',
    }),
    named('first name', { firstName: 'Isabelle', dateOfBirth: '1961-07-02', address: { country: 'GB' } }),
    named('surname', { lastName: 'Campbell' }),
    named('first name of a pair', { firstName: 'Isabelle', dateOfBirth: '1974-11-23', email: 'ic@example.com' }),
    named('surname of a pair', { lastName: 'Campbell', dateOfBirth: '1974-11-23', email: 'ic@example.com' }),
  );
});
afterAll(() => test.remove());

const search = (fields: object, { page = 1, pageSize = 20, searchRules = 'default' } = {}) =>
  test.engine.search({ source: 'test', address: {}, ...fields }, { page, pageSize, searchRules, parts: allParts });

it('finds entities by what their records agree on, the best first', () => {
  const annaInBerlin = { firstName: 'Anna', lastName: 'Berger', address: { city: 'Berlin' } };
  const { totalCount, entities } = search(annaInBerlin);
  expect(totalCount).toBe(entities.length);
  expect(entities[0]).toMatchObject({
    hitScore: 1,
    records: [{ id: 'a' }, { id: 'b' }],
    edges: ['a:b:FIRST_NAME', 'a:b:LAST_NAME', 'a:b:BIRTH'],
  });
  expect(Object.keys(entities[0]!.hits!)).toContain('a');
  // A search without any field finds nobody rather than everybody.
  expect(search({}).totalCount).toBe(0);

  // Pages neither overlap nor miss any; one past the end is empty.
  const pages = [1, 2, 3, 4].flatMap((page) => search({ firstName: 'Anna' }, { page, pageSize: 1 }).entities);
  expect(pages.map(({ id }) => id)).toEqual(search({ firstName: 'Anna' }).entities.map(({ id }) => id));
});

// Marta Lindner is not found by the surname alone, since another record of that entity says Carla;
// with email and date of birth enough else agrees. A fitting initial, or no first name at all, is
// no contradiction.
it.each([
  [{ firstName: 'Carla' }, 1],
  [{ firstName: 'C.' }, 1],
  [{}, 1],
  [{ firstName: 'Marta' }, 0],
  [{ firstName: 'Marta', email: 'carla@example.com', dateOfBirth: '1980-05-04' }, 1],
])('finds nobody by half of a name alone when another record tells the other half (%o)', (fields, count) => {
  expect(search({ lastName: 'Lindner', ...fields }).totalCount).toBe(count);
});

it.each([
  ['a whole name', { firstName: 'Isabelle', lastName: 'Campbell' }, ['first name of a pair']],
  ['a whole name in one field', { lastName: 'Campbell, Isabelle' }, ['first name of a pair']],
  [
    'a country, in which half of a name says no more',
    { firstName: 'Isabelle', lastName: 'Campbell', address: { country: 'GB' } },
    ['first name of a pair'],
  ],
  ['a date, too', { firstName: 'Isabelle', lastName: 'Campbell', dateOfBirth: '1961-07-02' }, ['first name']],
  ['the first name alone', { firstName: 'Isabelle' }, ['first name', 'first name of a pair']],
  ['the surname alone', { lastName: 'Campbell' }, ['surname', 'first name of a pair']],
])('finds by %s who has it, of those who are known by half of it', (_what, fields, expected) => {
  // An entity is named here by its first record, so the pair appears as "first name of a pair"
  // even where the surname was searched for. With the date of 1961, the pair, born in 1974, gives
  // way to the record of that date.
  expect(search(fields).entities.map(({ records }) => records[0]!.id)).toEqual(expected);
});

it('names the searches that there are when asked for another', () => {
  expect(() => search({ lastName: 'Berger' }, { searchRules: 'vague' })).toThrow(
    'input.searchRules: there is no "vague", only "default", "related"',
  );
});
