import { expect, it } from 'vitest';
import { person, personRules, TestEngine } from './test-engine.ts';

const rules = { merge: await personRules('merge'), defer: await personRules('defer') };
const home = { street: 'Hauptstraße', houseNumber: '5', city: 'Berlin' };

/** Which of several who share a whole name and a home are one, and whether a reviewer is asked. */
async function judged(strategy: 'merge' | 'defer', dates: readonly string[], neighbours = '') {
  const test = await TestEngine.start(rules[strategy]);
  const ids = dates.map((_date, at) => `${at}`);
  const tenants = (neighbours.match(/\S+/g) ?? []).map((lastName) =>
    person(lastName, { firstName: undefined, lastName, address: home }),
  );
  await test.send(...tenants, ...dates.map((dateOfBirth, at) => person(ids[at]!, { dateOfBirth, address: home })));
  const groups = test.groups(...ids).map((group) => group.toSorted().join(''));
  const { openCount } = test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 10 });
  await test.remove();
  return { groups, isAsked: openCount > 0 };
}

it.each([
  ['one whose date is wrong', ['1980-03-14', '1986-11-02'], ['01'], true],
  ['one of whom two records agree', ['1980-03-14', '1980-03-14', '1986-11-02'], ['012'], true],
  ['one whose year nobody knows for sure', ['1980', '1986'], ['01'], true],
  ['mother and daughter', ['1960-03-14', '1980-11-02'], ['0', '1'], false],
  ['one whose date has a wrong digit', ['1980-03-14', '1980-03-15'], ['01'], false],
])('takes those of one whole name and home for %s', async (_what, dates, groups, isAsked) => {
  expect(await judged('merge', dates)).toEqual({ groups, isAsked });
});

it('asks before it joins two dates that are quite different, where joins wait for a reviewer', async () => {
  expect(await judged('defer', ['1980-03-14', '1986-11-02'])).toEqual({ groups: ['0', '1'], isAsked: true });
  expect(await judged('defer', ['1980-03-14', '1980-03-15'])).toEqual({ groups: ['01'], isAsked: false });
});

it('takes María for a sister of María Isabel where their dates differ', async () => {
  const test = await TestEngine.start(rules.merge);
  const maria = (id: string, firstName: string, dateOfBirth: string) =>
    person(id, { firstName, dateOfBirth, address: home });
  await test.send(
    maria('1', 'María', '1980-03-14'),
    maria('2', 'María', '1980-03-14'),
    maria('3', 'María Isabel', '1986-11-02'),
  );
  expect(test.groups('1', '3')).toEqual([['1', '2'], ['3']]);
  await test.remove();
});

it('asks whether he is one with somebody of another date who has many records', async () => {
  const test = await TestEngine.start(rules.defer);
  const anna = { address: home, email: 'anna@example.com' };
  const phones = Array.from({ length: 9 }, (_, at) => `+49 171 123456${at}`);
  await test.send(...phones.map((phone) => person(phone, { ...anna, phone, dateOfBirth: '1980-03-14' })));
  await test.send(person('other', { ...anna, dateOfBirth: '1986-11-02' }));
  expect(test.groups('other', phones[0]!)).toEqual([['other'], phones]);
  expect(test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 10 }).openCount).toBe(1);
  await test.remove();
});

it('keeps two ages of one name apart in a house where many live', async () => {
  const neighbours = 'Achterberg Czerny Dornfeld Estermann Gruber Holtkamp Ivanova Kovacs Lindqvist';
  const two = ['1980-03-14', '1986-11-02'];
  expect(await judged('merge', two, neighbours)).toEqual({ groups: ['0', '1'], isAsked: false });
});
