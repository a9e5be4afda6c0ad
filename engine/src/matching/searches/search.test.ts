/*
 * Searches small indexes by the shipped rules for people and companies, and checks who is found,
 * who isn't, and in which order. A record is known by its place in the list of texts, so expected
 * numbers are such places. Tests of spelling build an index of their own for each pair of names,
 * while several others share one small town of people that none of them may change.
 */
import { expect, it } from 'vitest';
import type { SearchParameters, UseCase } from '../../record.ts';
import { alone, company, person, shippedRules } from '../test-records.ts';

/**
 * Loaded once for all tests; what differs from test to test is the index that `searching` creates.
 */
const rules = { person: await shippedRules('person'), company: await shippedRules('company') };

/** Finds the places of those of the records that a search lists, with their scores, the best first. */
function searching(useCase: UseCase, ...texts: string[]) {
  const index = rules[useCase].createIndex(alone);
  const read = useCase === 'person' ? person : company;
  for (const [handle, text] of texts.entries()) index.add(handle, rules[useCase].values(read(text)));
  // An unknown set gives null, which the `!` hides: for that case, ask the index itself.
  const search = (text: string, set = 'default') => index.search(read(text) as SearchParameters, set)!;
  const scores = (text: string, set?: string) => {
    const { hits, scoreOf } = search(text, set);
    // Scores each hit as if no other record of its entity had been hit. Rounding comes before
    // sorting, so 0.801 and 0.799 are equal, and equal ones stay in the order of `hits`.
    return [...hits]
      .map((handle): [number, number] => [handle, Number(scoreOf([handle]).hitScore.toFixed(2))])
      .toSorted(([, a], [, b]) => b - a);
  };
  return { index, search, scores };
}

/**
 * The columns are given name, surname, birth date, e-mail, phone and address. Some records overlap
 * on purpose: 0 and 2 have one birth date, 0 and 6 one postal code, 4 and 5 a surname and half of
 * a first name. Another record here may change what the tests below expect.
 */
const town = searching(
  'person',
  'Robert | Berger | 1980-03-14 | bob@example.com | 030 1234567 | Hauptstr. 5, 10115 Berlin',
  'Robert | Berger |||| Ring 7, 50667 Köln',
  'Anna | Bergmann | 1980-03-14',
  'Jan | van der Meer',
  'Eva-Maria | Kellner',
  'Eva Sophie | Kellner',
  'Georg | Steinfeld | 1961-07-02 || 030 7654321 | Ring 9, 10115 Berlin',
);

// The order of the expected places counts, the best first. What is missing in a record is forgiven
// sooner than what contradicts: another e-mail address drops record 0 but leaves record 1, which
// has none. An empty list means that the person isn't listed at all, not that the score is low.
it.each([
  ['a surname', '| Berger', [0, 1]],
  ['a surname with a typing error', '| Bergre', [0, 1]],
  ['a nickname', 'Bob | Berger', [0, 1]],
  ['an initial', 'R | Berger', [0, 1]],
  ['a title', 'Herr | Berger', [0, 1]],
  ['that of others', 'Frau | Berger', []],
  ['a surname of several words', '| van der Meer', [3]],
  ['a whole name in one field', '| Robert Berger', [0, 1]],
  ['both of two first names', 'Eva Maria | Kellner', [4]],
  ['one of them', 'Eva | Kellner', [4, 5]],
  ['names in each other’s fields', 'Berger | Robert', [0, 1]],
  ['a name and a city', 'Robert | Berger |||| Köln', [1]],
  ['a value that only one record has', '| Berger | 1980-03-14', [0, 1]],
  ['another e-mail address, where none is known', '| Berger || other@example.com', [1]],
  ['enough for a link, although all else differs', 'Robert | Berger | 1980-03-14 | x@y.example || Ring 9, Bonn', [0]],
  ['a name that has changed, and enough else', 'Robert | Koch | 1980-03-14 | bob@example.com', [0]],
  ['a date with a wrong digit', 'Robert | Berger | 1980-03-15', [0, 1]],
  ['a misspelt street', 'Robert | Berger |||| Hautpstr. 5, 10115 Berlin', [0]],
  ['a city alone', '|||||Berlin', [0, 6]],
  ['nothing but a source', '', []],
  ['a first name of somebody else', 'Marta | Steinfeld', []],
  ['that of a relative, too', 'Marta | Steinfeld |||030 7654321 | Ring 9, 10115 Berlin', []],
  ['the same day of another year', 'Georg | Steinfeld | 1974-07-02', []],
])('finds people by %s', (_what, text, expected) => {
  expect(town.scores(text).map(([handle]) => handle)).toEqual(expected);
});

it('scores the less, the more doubts there are', () => {
  // Each text keeps the doubts of the one before and adds one: the surname, an initial, a digit of
  // the date, the street. If one of them found nobody, `[0]!` would throw.
  const scores = [
    'Georg | Steinfeld | 1961-07-02 ||| Ring 9, 10115 Berlin',
    'Georg | Steinfeldt | 1961-07-02 ||| Ring 9, 10115 Berlin',
    'G. | Steinfeldt | 1961-07-02 ||| Ring 9, 10115 Berlin',
    'G. | Steinfeldt | 1961-07-03 ||| Ring 9, 10115 Berlin',
    'G. | Steinfeldt | 1961-07-03 ||| Am Markt 1, 10115 Berlin',
  ].map((text) => town.scores(text)[0]![1]);
  expect(scores[0]).toBe(1);
  // The set drops equal scores, and a shorter list fails the comparison: the scores have to fall
  // at every step, by at least 0.01 after rounding.
  expect(scores).toEqual([...new Set(scores)].toSorted((a, b) => b - a));
});

// Both names stand whole in the surname field, so nothing tells which word is the given name.
it.each([
  ['GeorgSteinfeld', 'Georg Steinfeld'],
  ['georgsteinfeld', 'Georg Steinfeld'],
  ['STEINFELD, Dr. phil. Georg', 'Georg Steinfeld'],
  ['Georg Johann Steinfeld', 'Georg Steinfeld'],
  ['Ge0rg Ste1nfeld', 'Georg Steinfeld'],
  ['J.-C. Marchand', 'Jean-Claude Marchand'],
  ['McDonald', 'Ron Mcdonald'],
  ['O Connor', 'Sinéad O’Connor'],
  ['Sergejs Melnikovs', 'Sergey Melnikov'],
  ['Սերժ Պետրոսյան', 'Serzh Petrosyan'],
  ['მიხეილ ბერიძე', 'Mikheil Beridze'],
  ['マルタ・シュタインフェルト', 'Marta Steinfeld'],
  ['たなか ひろし', 'Hiroshi Tanaka'],
  ['김정민', 'Kim Jeong-min'],
  ['박지영', 'Park Ji-young'],
  ['ហេង សំរិន', 'Heng Samrin'],
  ['Сергей Щербаков', 'Sergei Shcherbakov'],
  ['Γιώργος Ευαγγέλου', 'Giorgos Evangelou'],
  ['محمد الحسن', 'Mohammed Al-Hassan'],
  ['عبد الرحمن القحطاني', 'Abdul Rahman Al Qahtani'],
  ['Владимир Жуковский', 'Wladimir Schukowski'],
  ['王小明', 'Wang Xiaoming'],
  ['玛丽亚·安娜', 'Maria Anna'],
])('finds %s by %s, and the other way round', (...names) => {
  // What is stored and what is searched for are prepared in different ways, so one direction
  // proves nothing about the other.
  for (const [stored, searched] of [names, names.toReversed()]) {
    // The other three, in three scripts, must stay out of the result. Marta Lindqvist even shares
    // her first name with one of the rows.
    const { scores } = searching('person', `| ${stored}`, '| Marta Lindqvist', '| Ивана Новак', '| 이수진');
    expect(scores(`| ${searched}`).map(([handle]) => handle)).toEqual([0]);
  }
});

it.each([
  ['지훈 | 이', 'Ji-hoon | Lee', 'Mina | Lee'],
  ['علي | حسن', 'Ali | Hassan', 'Li | Wang'],
])('finds %s by %s, also where the surname is common', (stored, searched, other) => {
  // Sixty is more than FEW_RECORDS (50) and MANY_RECORDS (8) of the name index, so what they share
  // counts as common there.
  const others = Array.from({ length: 60 }, () => other);
  // The array has to match in length as well, so none of the sixty may be found; the score itself
  // is left open.
  expect(searching('person', stored, ...others).scores(searched)).toMatchObject([[0, expect.any(Number)]]);
});

// These pairs come close in something: a surname, a first syllable, an initial or a sound. Only
// this one direction is checked.
it.each([
  ['Heinz | Müller', 'Hans | Müller'],
  ['김민지', '김민수'],
  ['Kim Min-ji', '김민수'],
  ['Phil Steinfeld', 'Georg Steinfeld'],
  ['Hans O. Friedrich', 'Hans Joachim Friedrich'],
  ['Martin | Albrecht', 'Jack | Ma'],
  ['Ali', 'Anna Lena | Ivanova'],
  ['Yan | Şahin', 'Emma | Jansen'],
  ['Phoenix | Müller', 'Jones | Müller'],
])('tells %s from %s', (searched, stored) => {
  // With a single record in the index, nobody better can push it out: an empty list means that it
  // was turned down by itself.
  expect(searching('person', stored).scores(searched)).toEqual([]);
});

// Record 1 has exactly the name "Berg Maschinenbau", record 0 a word more, hence 1 before 0. A
// word that a record lacks weighs heavier: "Alpina Druck" doesn't find Alpina AG.
it.each([
  ['a name without its legal form', 'Berg Maschinenbau', [1, 0]],
  ['one misspelt word of a name', 'Telecom', [2]],
  ['a former name', 'Nordfunk', [2]],
  ['a number without its register', '| 58461237', [1]],
  ['a number, whatever the name is by now', 'Alpina | CVR 58461237', [1, 3]],
  ['a name and city, whatever the street', 'Berg Maschinenbau GmbH || Ring 9, Köln', [1, 0]],
  ['a misspelt street', 'Alpina || Hautpstr. 5, Bonn', [3]],
  ['a name written together with its legal form', 'AlpinaAG', [3]],
  ['a word too many', 'Alpina Druck', []],
  ['words that all of them have', 'GmbH', []],
])('finds companies by %s', (_what, text, expected) => {
  const { scores } = searching(
    'company',
    'Berg Maschinenbau Nord GmbH || Ring 9, Bonn',
    'Berg Maschinenbau GmbH | CVR 58461237 | Am Markt 1, Köln',
    'Deutsche Telekom AG (vormals Nordfunk)',
    'Alpina AG || Hauptstr. 5, Bonn',
  );
  expect(scores(text).map(([handle]) => handle)).toEqual(expected);
});

// Legal forms, numbers as words, abbreviations, spacing and scripts may differ without making
// another company of it.
it.each([
  ['JSC Nordwerk', 'Nordwerk Aktiengesellschaft'],
  ['Gazstroy OAO', 'Открытое акционерное общество Газстрой'],
  ['Open Joint Stock Company Nordwerk', 'OAO Nordwerk'],
  ['Nordwerk Schweiz AG', 'Nordwerk AG'],
  ['First Harbour Bank', '1st Harbour Bank'],
  ['Brigade Forty-Four', 'Brigade 44'],
  ['Vierzehn Elf Verlag', '14 11 Verlag'],
  ['Einundzwanzig Grad', '21 Grad'],
  ['A.B.C. Trading', 'ABC Trading'],
  ['Good Will Foods', 'Goodwill Foods'],
  ['eBay', 'Ebay Deutschland GmbH'],
  ['7Seas Foods', 'Seven Seas Foods'],
  ['Müller & Söhne', 'Mueller und Soehne'],
  ['株式会社タナカ', 'Tanaka KK'],
  ['HLA', 'Harbour Liberation Army'],
  ['Harbour Services Group (HSG)', 'Harbour Services Group'],
  ['AB Nordwerk', 'Nordwerk'],
  ['NordaTech', 'Nordatech'],
  ['Norda Tech Marine', 'NordaTech Marine'],
  ['Norda Comm.', 'Norda Communications'],
  ['Norda Industrie', 'Norda Industries'],
])('finds the company %s by %s, and the other way round', (...names) => {
  for (const [stored, searched] of [names, names.toReversed()]) {
    // Exactly one hit is allowed, so the library must not turn up.
    expect(searching('company', stored!, 'Fenmore Library').scores(searched!)).toMatchObject([[0, expect.any(Number)]]);
  }
});

// Initials, short abbreviations or one ordinary word in common are too little to be listed.
it.each([
  ['Harbour Pilots', 'HP International'],
  ['IIT', 'ETH'],
  ['BT Service', 'KK Service'],
])('tells the company %s from %s', (searched, stored) => {
  expect(searching('company', stored).scores(searched)).toEqual([]);
});

it('prefers the order in which the words were given', () => {
  const { scores } = searching('company', 'Air Alpina', 'Alpina Air');
  // Both are found, since they have the same words; the one in the order asked for is stored
  // second, and still has to come first.
  expect(scores('Alpina Air').map(([handle]) => handle)).toEqual([1, 0]);
});

it('prefers the legal form that was given, and none to another', () => {
  const { scores } = searching('company', 'Berg Bau GmbH & Co. KG', 'Berg Bau GmbH', 'Berg Bau');
  // The same form, then none, then a different one: a missing form is no contradiction.
  expect(scores('Berg Bau G.m.b.H.').map(([handle]) => handle)).toEqual([1, 2, 0]);
});

it('names the rules that hold, in the order of the fields', () => {
  const { search } = town;
  // The last digit of the date is wrong, so the rule for similar dates is expected.
  expect(search('Robert | Berger | 1980-03-15 | bob@example.com').rulesOf(0)).toEqual(['WORDS', 'BIRTH_LIKE', 'EMAIL']);
});

it('finds what resembles an entity by the softer set', () => {
  const related = town.scores('Anna | Steinfeld | 1980-03-14 || 030 1234567', 'related');
  // Record 0 shares the date and the phone number, record 2 the first name and the date. Record 6
  // has just the surname, and isn't found. Sorted by place, since the ranking doesn't matter here.
  expect(related.map(([handle]) => handle).toSorted()).toEqual([0, 2]);
  expect(town.index.search({ source: 'test' }, 'unknown')).toBeNull();
});

it('never finds a record that is gone', () => {
  const { index, scores } = searching('company', 'Berg Maschinenbau Nord GmbH', 'Berg Maschinenbau GmbH');
  // Removes the better match of the two, which would come first if anything of it were left. This
  // changes the index, so the test has its own and not `town`.
  index.remove(1);
  expect(scores('Berg Maschinenbau').map(([handle]) => handle)).toEqual([0]);
});
