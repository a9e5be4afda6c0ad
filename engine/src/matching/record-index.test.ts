import { describe, expect, it } from 'vitest';
import type { RecordContent, SearchParameters } from '../record.ts';
import type { RuleBook } from './rule-book.ts';
import { company, person, shippedRules } from './test-records.ts';

const people = await shippedRules('person');
const companies = await shippedRules('company');

function indexOf(book: RuleBook, records: readonly RecordContent[], entityOf = (handle: number) => handle) {
  const index = book.createIndex(entityOf);
  for (const [handle, record] of records.entries()) index.add(handle, book.values(record));
  return index;
}

describe('a search', () => {
  const town = indexOf(people, [
    person('Robert | Berger | 1980-03-14 | bob@example.com | 030 1234567 | Hauptstr. 5, 10115 Berlin'),
    person('Robert | Berger |||| Ring 7, 50667 Köln'),
    person('Anna | Bergmann | 1980-03-14'),
    person('Jan | van der Meer'),
    person('Nerea | García López'),
    person('Eva-Maria | Kellner'),
    person('Eva Sophie | Kellner'),
    person('伟 | 王'),
  ]);
  const found = (text: string, rules = 'default') => {
    const hits = town.search(person(text) as SearchParameters, rules)!;
    return Object.fromEntries(
      Array.from(hits.rulesByRecord.keys(), (handle) => [
        handle,
        Number(hits.scoreOf([handle], [handle]).hitScore.toFixed(2)),
      ]),
    );
  };

  it.each([
    ['a surname', '| Berger', { 0: 1, 1: 1 }],
    ['a surname with a typing error', '| Bergre', { 0: 0.8, 1: 0.8 }],
    ['a nickname', 'Bob | Berger', { 0: 0.92, 1: 0.92 }],
    ['an initial', 'R | Berger', { 0: 0.92, 1: 0.92 }],
    ['a surname of several words', '| van der Meer', { 3: 1 }],
    ['two surnames', '| García López', { 4: 1 }],
    ['a whole name in one field', '| Robert Berger', { 0: 1, 1: 1 }],
    ['one of two first names', 'Eva | Kellner', { 5: 0.92, 6: 1 }],
    ['names in each other’s fields', 'Berger | Robert', { 0: 0.8, 1: 0.8 }],
    ['the sound of a Chinese name', 'Wei | Wang', { 7: 0.92 }],
    ['a name and a city', 'Robert | Berger |||| Köln', { 1: 1 }],
    ['a value that only one record has', '| Berger | 1980-03-14', { 0: 1, 1: 0.67 }],
    ['another e-mail address', '| Berger || other@example.com', { 1: 0.67 }],
    ['a telling pair, although the city differs', 'Robert | Berger | 1980-03-14 ||| Bonn', { 0: 0.89 }],
    ['a date with a wrong digit', 'Robert | Berger | 1980-03-15', { 0: 0.85, 1: 0.77 }],
    ['names in each other’s fields', 'Berger | Robert', { 0: 0.8, 1: 0.8 }],
    ['a misspelt street', 'Robert | Berger |||| Hautpstr. 5, 10115 Berlin', { 0: 0.98 }],
    ['nothing but a source', '', {}],
    ['a city alone', '|||||Berlin', { 0: 1 }],
  ])('finds by %s what nothing contradicts', (_what, text, expected) => {
    expect(found(text)).toEqual(expected);
  });

  it('puts the person first who also has the second of the names', () => {
    const hits = town.search(person('Eva Maria | Kellner') as SearchParameters, 'default')!;
    expect(hits.scoreOf([5], [5]).score).toBeGreaterThan(hits.scoreOf([6], [6]).score);
  });

  it('names the rules that hold, in the order of the set', () => {
    const search = person('Robert | Berger | 1980-03-14 | bob@example.com') as SearchParameters;
    expect(town.search(search, 'default')!.rulesByRecord.get(0)).toEqual([
      'NAME_BIRTH',
      'NAME_EMAIL',
      'FIRST_BIRTH_CONTACT',
      'EMAIL',
      'ALL_GIVEN',
      'SIMILAR_NAME',
    ]);
  });

  it('finds what resembles an entity by the softer set', () => {
    expect(Object.keys(found('Anna | Berger | 1980-03-14', 'related'))).toEqual(['0', '2']);
    expect(town.search({ source: 'test' }, 'unknown')).toBeNull();
  });

  it.each([
    ['a name without its legal form', 'Berg Maschinenbau', ['a', 'b']],
    ['one misspelt word of a name', 'Telecom', ['c']],
    ['a former name', 'Nordfunk', ['c']],
    ['a number without its register', '| 58461237', ['b']],
    ['a name and city, whatever the street', 'Berg Maschinenbau GmbH || Ring 9, Köln', ['b']],
    ['a misspelt street', 'Alpina || Hautpstr. 5, Bonn', ['d']],
    ['words that all of them have', 'GmbH', []],
  ])('finds companies by %s', (_what, text, expected) => {
    const companyIndex = indexOf(companies, [
      company('Berg Maschinenbau Nord GmbH || Ring 9, Bonn'),
      company('Berg Maschinenbau GmbH | CVR 58461237 | Am Markt 1, Köln'),
      company('Deutsche Telekom AG (vormals Nordfunk)'),
      company('Alpina AG || Hauptstr. 5, Bonn'),
    ]);
    const hits = companyIndex.search(company(text) as SearchParameters, 'default')!.rulesByRecord;
    expect([...hits.keys()].map((handle) => 'abcd'[handle]).sort()).toEqual(expected);
  });

  it('finds companies by a part of their name, and never one that is gone', () => {
    const index = indexOf(companies, [
      company('Berg Maschinenbau Nord GmbH'),
      company('Berg Maschinenbau GmbH'),
      company('Alpina AG'),
    ]);
    const hits = () => [
      ...index.search({ source: 'test', companyName: 'Berg Maschinenbau' }, 'default')!.rulesByRecord.keys(),
    ];
    expect(hits()).toEqual([0, 1]);
    index.remove(0);
    expect(hits()).toEqual([1]);
  });

  it('puts the company first whose number was given, whatever its name is by now', () => {
    const index = indexOf(companies, ['Alpina Druck GmbH', 'Berg Bau GmbH | HRB 9981'].map(company));
    const hits = index.search(company('Alpina | HRB 9981') as SearchParameters, 'default')!;
    expect(hits.scoreOf([1], [1]).hitScore).toBeGreaterThan(hits.scoreOf([0], [0]).hitScore);
  });

  it('prefers the legal form that was given, and takes another for a fault, but none for none', () => {
    const names = ['Berg Bau GmbH & Co. KG', 'Berg Bau GmbH', 'Berg Bau'];
    const index = indexOf(companies, names.map(company));
    const hits = index.search({ source: 'test', companyName: 'Berg Bau G.m.b.H.' }, 'default')!;
    const scores = names.map((_name, handle) => hits.scoreOf([handle], [handle]));
    expect(scores).toEqual([
      { score: 4, hitScore: 0.8 },
      { score: 5, hitScore: 1 },
      { score: 4, hitScore: 1 },
    ]);
  });
});

describe('linking', () => {
  const crowd = Array.from({ length: 60 }, (_, number) => person(`Anna${number} | Berger${number} | 1985-06-15`));

  it('leaves out a date of birth that too many entities have, both to join and to keep apart', () => {
    const twoOf = (date: string) => [
      person(`Max | Koch | ${date} | max@example.com`),
      person('Max | Koch | 1985-06-15 | max@example.com'),
    ];
    const index = indexOf(people, [...crowd, ...twoOf('1970-01-02')]);
    expect(index.partnersOf(61).get(60)).toContain('NAME_EMAIL');
    expect(index.consistency.fits([index.valuesOf(60)], [index.valuesOf(61)])).toBe(true);
    const namesakes = [person('Max | Koch | 1985-06-15'), person('Max | Koch | 1985-06-15')];
    expect(indexOf(people, [...crowd, ...namesakes]).partnersOf(61).size).toBe(0);
    expect(indexOf(people, namesakes).partnersOf(1).size).toBe(1);
  });

  it('still joins by a value that many records of one entity have', () => {
    const records = Array.from({ length: 60 }, () => person('Max | Koch | 1985-06-15'));
    expect(indexOf(people, records, () => 0).partnersOf(59).size).toBe(59);
  });
});
