import { expect, it } from 'vitest';
import type { RecordContent } from '../record.ts';
import type { RecordIndex, RuleBook } from './rule-book.ts';
import { alone, company, person, shippedRules } from './test-records.ts';

const people = await shippedRules('person');
const companies = await shippedRules('company');

function indexOf(book: RuleBook, records: readonly RecordContent[], entities = alone) {
  const index = book.createIndex(entities);
  for (const [handle, record] of records.entries()) index.add(handle, book.values(record));
  return index;
}

/** Sixty people with initials of their own. */
const letters = 'ABCDEFGHKL';
const names = Array.from(
  { length: 60 },
  (_, at) => `${letters[at % 10]}nna${at} | ${letters[Math.floor(at / 10)]}erger${at}`,
);
const crowd = names.map((name) => person(`${name} | 1985-06-15`));
const isLinked = (index: RecordIndex) => index.partnersOf(61).get(60)?.isEnough === true;

it('takes a date of birth that many have for none, both to join and to keep apart', () => {
  const twoOf = (date: string) => [
    person(`Max | Koch | ${date} | max@example.com`),
    person('Max | Koch | 1985-06-15 | max@example.com'),
  ];
  const index = indexOf(people, [...crowd, ...twoOf('2011-01-02')]);
  expect(isLinked(index)).toBe(true);
  expect(index.fits([index.valuesOf(60)], [index.valuesOf(61)])).toBe(true);
  const namesakes = [person('Max | Koch | 1985-06-15'), person('Max | Koch | 1985-06-15')];
  expect(isLinked(indexOf(people, [...crowd, ...namesakes]))).toBe(false);
  expect(indexOf(people, namesakes).partnersOf(1).size).toBe(1);
});

it('finds somebody who has married, though one of her records has a default date of birth', () => {
  const records = [
    person('Isolde | Zander | 1971-01-20 | isolde.zander@web.example || Köln'),
    person('Isolde | Vogt | 1985-06-15 | isolde.zamder@web.example || Köln'),
  ];
  expect(isLinked(indexOf(people, [...crowd, ...records]))).toBe(true);
});

it('finds all who share a mailbox, though it links none of them', () => {
  const shoppers = names.map((name) => person(`${name} || info@shop.example`));
  const index = indexOf(people, shoppers);
  expect(index.search(person('||| info@shop.example'), 'default')!.hits.size).toBe(60);
  expect(index.partnersOf(59).size).toBe(0);
});

it('takes a number that many share for common, whoever of them came last and has no other', () => {
  const shared = '+49 30 5000000';
  const others = names.map((name, at) => person(`${name} ||| +49 171 12345${10 + at}; ${shared}`));
  const [max, again] = [shared, `+49 171 9999999; ${shared}`].map((phone) => person(`Max | Koch ||| ${phone}`));
  const points = [
    indexOf(people, [max!, again!, ...others]).evidenceBetween(0, 1).points,
    indexOf(people, [...others, max!, again!]).evidenceBetween(60, 61).points,
  ];
  expect(points[0]).toBe(points[1]);
});

it('judges how many share a mailbox whoever of them came last', () => {
  const email = 'info@shop.example';
  const colleagues = names.map((name) => person(`${name} || ${email}`));
  const gifts = Array.from({ length: 200 }, (_, at) => person(`Max | Koch || ${email} || Weg ${at}, Ort${at}`));
  const points = [
    [...colleagues, ...gifts],
    [...gifts, ...colleagues],
  ].map((records) => {
    const judged = indexOf(people, records).judge([...records.keys()], (equals) => [equals]);
    const [one, other] = gifts.map((gift) => judged.rowOf(records.indexOf(gift)));
    judged.regroup((row) => (gifts.includes(records[judged.rows[row]![0]!]!) ? one! : row));
    return judged.withGroups(() => judged.evidenceBetween(one!, other!).points);
  });
  expect(points[0]).toBe(points[1]);
});

it('judges a misspelt mailbox alike, whichever record comes first', () => {
  const index = indexOf(people, [
    person('Isolde | Hull || ihaoll@web.example'),
    person('Isolde | Hull || ihull@web.example'),
  ]);
  expect(index.evidenceBetween(0, 1)).toEqual(index.evidenceBetween(1, 0));
});

it('still joins by a value that many records of one entity have', () => {
  const records = Array.from({ length: 60 }, () => person('Max | Koch | 1985-06-15'));
  const index = indexOf(people, records, { entityOf: () => 0, sizeOf: () => 60 });
  expect([...index.partnersOf(59).values()].every(({ isEnough }) => isEnough)).toBe(true);
});

it('takes two of one first name for one who has married, but not among many in one house', () => {
  const home = 'Ring 7, 50667 Köln';
  const annas = [person(`Anna | Koch |||| ${home}`), person(`Anna | Vogt |||| ${home}`)];
  const isJoinedAmong = (count: number) => {
    const others = Array.from({ length: count }, (_, at) => person(`Student${at} | Berger${at} |||| ${home}`));
    return indexOf(people, [...others, ...annas]).evidenceBetween(count, count + 1).isEnough;
  };
  expect([0, 3, 12].map(isJoinedAmong)).toEqual([true, true, false]);
});

it('takes a surname in a place for whoever alone has it there, as a doubtful link', () => {
  const records = [person('Isolde | Zander |||| 50667 Köln'), person('| Zander |||| 50667 Köln')];
  expect(indexOf(people, records).evidenceBetween(0, 1)).toMatchObject({ isEnough: true, isDoubtful: true });
  const withBrother = [...records, person('Georg | Zander |||| 50667 Köln')];
  expect(indexOf(people, withBrother).evidenceBetween(0, 1).isEnough).toBe(false);
});

it('tells first names apart at first sight only where a whole comparison would', () => {
  const names = ['William', 'Bill', 'Philipp', 'Filip', 'Karl', 'Carl', 'Anna', 'Jean Pierre', 'Jeanpierre', 'Martin'];
  const records = [
    ...names.map((name) => [name, 'Vogt']),
    ['Vogt', 'Martin'],
    ['Peter', 'Anna'],
    ['Anna', 'Peter'],
  ].map(([first, last]) => person(`${first} | ${last} | 1980-03-04 || 030 1234567 | Ring 7, 50667 Köln`));
  const index = indexOf(people, records);
  const handles = [...records.keys()];
  const linked = (areLinked: (one: number, other: number) => boolean | undefined) =>
    handles.flatMap((one) =>
      handles.flatMap((other) => (one !== other && areLinked(one, other) ? `${one} ${other}` : [])),
    );
  const found = linked((one, other) => index.partnersOf(one).get(other)?.isEnough);
  expect(found).toEqual(linked((one, other) => index.evidenceBetween(one, other).isEnough));
  expect(found).toEqual(expect.arrayContaining(['0 1', '2 3', '4 5', '7 8', '9 10', '11 12']));
});

it('takes two alike first names for an error, unless many bear both', () => {
  const [loan, lan] = ['Loan', 'Lan'].map((name) => person(`${name} | Bui | 2001-03-14 || 030 1234567`));
  const isJoinedAmong = (parties: number) => {
    const others = Array.from({ length: 40 }, (_, at) => person(`${at % 2 ? 'Loan' : 'Lan'} | Pham${at % parties}`));
    const index = indexOf(people, [...others, loan!, lan!], { entityOf: (at) => at % parties, sizeOf: () => 1 });
    return index.evidenceBetween(40, 41).isEnough;
  };
  expect([4, 40].map(isJoinedAmong)).toEqual([true, false]);
});

it('joins companies of a rare name in one city, however many are there', () => {
  const others = Array.from({ length: 2000 }, (_, at) => company(`Bau${at} || ${at % 10 ? `Ort${at % 10}` : 'Köln'}`));
  const index = indexOf(companies, [...others, company('Netex || Köln'), company('Netex || Ring 7, 50667 Köln')]);
  expect(index.partnersOf(2001).get(2000)?.isEnough).toBe(true);
});
