/*
 * Pins down what the shipped rule books for people and companies decide about pairs of records:
 * joined, kept apart or shown to reviewers. Short texts become records, a book turns these into
 * comparable values, and an index that files them under numeric handles gives the evidence between
 * two handles, or says whether two groups of records fit together. Evidence depends on what else
 * the index holds at the moment of asking, so some tests add a crowd first, ask again and remove
 * it. The two books are shared by all tests, while each index is made for one question or one
 * test, so that no crowd weighs on another test.
 */
import { expect, it } from 'vitest';
import type { RecordContent } from '../record.ts';
import type { RuleBook } from './rule-book.ts';
import { alone, company, person, shippedRules } from './test-records.ts';

/**
 * Both books are loaded before the tests are registered, since the tables below need no more than
 * these two. Tests only derive values and create indexes from them; anything that is counted lives
 * in an index.
 */
const people = await shippedRules('person');
const companies = await shippedRules('company');

/** Whether the second record, coming after the first, joins its entity. */
function isJoined(book: RuleBook, a: RecordContent, b: RecordContent): boolean {
  // An empty index for each pair: the two are judged as if nobody else were known, so that no name
  // is common here. Tests about common names fill an index of their own.
  const index = book.createIndex(alone);
  index.add(0, book.values(a));
  index.add(1, book.values(b));
  // The search starts from the second record, as for one that has just come in. No entry for
  // handle 0 means that the index does not even propose the first record, and that alone keeps the
  // two apart.
  const evidence = index.partnersOf(1).get(0);
  // Evidence is not the last word: the two must also fit as groups, here of one record each. The
  // tests with merge below ask the same of larger groups, where a vague record could otherwise tie
  // two parties together.
  return evidence !== undefined && index.fits([index.valuesOf(0)], [index.valuesOf(1)], evidence);
}

/**
 * The address of all who live or work at one place. Rows that need a second place mostly take one
 * in Köln, so that street, postal code and city differ at once.
 */
const home = 'Hauptstraße 5, 10115 Berlin';

// A person is written as first name, last name, date of birth, mailbox, phone number and address,
// with bars between them. Bars in a row leave fields empty: "Anna | Berger |||| " and an address
// lacks date, mailbox and number. Keep a new row as bare as its title says, since one more shared
// field could join the two for another reason and hide that the rule in question fails.
it.each([
  ['a name and a date', 'Anna | Berger | 1980-03-14', 'ANNA | BERGER | 14.03.1980'],
  ['a name and a mailbox', 'Anna | Berger | | anna@example.com', 'Anna | Berger | | ANNA+shop@example.com'],
  ['a misspelt provider', 'Anna | Berger || anna.berger@gmial.com', 'Anna | Berger || anna.berger@gmail.com'],
  [
    'a phone number with and without its country',
    'Anna | Berger | | | +49 30 1234567',
    'Anna | Berger | | | 030/1234567',
  ],
  ['an address in another form', `Anna | Berger |||| ${home}`, 'Anna | Berger |||| Hauptstr. 5, Berlin'],
  [
    'a lane that one abbreviates',
    'Anna | Berger |||| Neubaug. 5, 1070 Wien',
    'Anna | Berger |||| Neubaugasse 5, 1070 Wien',
  ],
  ['an address with a typing error', `Anna | Berger |||| ${home}`, 'Anna | Berger |||| Hautpstraße 5, 10115 Berlin'],
  ['a nickname', 'Robert | Smith | 1980-03-14', 'Bob | Smith | 1980-03-14'],
  ['a name of one origin, and one date of birth', 'John | Berger | 1980-03-14', 'Ian | Berger | 1980-03-14'],
  ['a typing error in each name', 'Michael | Schmidt | 1980-03-14', 'Mcihael | Schmdit | 14.3.1980'],
  ['a name in wide letters', 'Felix | Tauber | 1980-03-14', 'Ｆｅｌｉｘ | Ｔａｕｂｅｒ | 1980-03-14'],
  ['two spellings of an umlaut', 'Jörg | Müller | 1980-03-14', 'Joerg | Muller | 1980-03-14'],
  ['names in each other’s fields', 'Anna | Berger | 1980-03-14', 'Berger | Anna | 1980-03-14'],
  ['a man’s title', 'Sr. Manuel | Rochas | 1980-03-14', 'Manuel | Rochas | 1980-03-14'],
  ['a whole name in one field', 'Anna | Berger | 1980-03-14', ' | Berger, Anna | 1980-03-14'],
  ['the parts of a name in other fields', 'Van Anh | Nguyen | 1980-03-14', ' | Nguyễn Văn Anh | 1980-03-14'],
  ['a name whose first letter one gives', 'Văn Hùng | Nguyễn || h@example.com', 'V. | Nguyen || h@example.com'],
  ['a middle name, and a misspelt surname', 'Văn Hùng | Nguyễn | 1980-03-14', 'Van Hung | Nguyne | 1980-03-14'],
  ['a whole name with the father’s', 'Ivan | Petrov | 1980-03-14', ' | Петров Иван Сергеевич | 1980-03-14'],
  ['a whole name in syllables', 'Xiaoming | Wang | 1980-03-14', ' | Wang Xiao Ming | 1980-03-14'],
  ['a first name that looks like no value', 'Na | Li | 1980-03-14', '娜 | 李 | 1980-03-14'],
  [
    'an initial at one home and number',
    `Rosa | Brandt ||| 030 1234567 | ${home}`,
    `R. | Brandt ||| 030 1234567 | ${home}`,
  ],
  ['initials without a blank', 'Jean-Pierre | Martin | 1980-03-14', 'J.-P. | Martin | 1980-03-14'],
  ['a whole name with an initial', 'Mark | Perez | 1980-03-14', ' | Mark J. Perez | 1980-03-14'],
  ['a whole name in capitals with an initial', 'Rosalind | Lewis | 1980-03-14', ' | ROSALIND A. LEWIS | 1980-03-14'],
  ['a nickname in the wrong column', 'Elizabeth | Perez | 1980-03-14', 'Perez | Liz | 1980-03-14'],
  ['an initial in the wrong column', 'Mark | Perez | 1980-03-14', 'Perez | M. | 1980-03-14'],
  [
    'a surname with a particle in the wrong column',
    'Yasmina | Le Goff || y@example.com',
    'Le Goff | Yasmina || y@example.com',
  ],
  ['half of a double name', 'Anna | Berger-Koch | 1980-03-14', 'Anna | Koch | 1980-03-14'],
  ['an abbreviated first name', 'Anna | Berger | 1980-03-14', 'A. | Berger | 1980-03-14'],
  [
    'a half of a double first name',
    `Hans-Peter | Berger | 1950-03-14 ||| ${home}`,
    `Peter | Berger | 1950-03-14 ||| ${home}`,
  ],
  ['one of two first names', 'Eva-Maria | Kellner || eva@example.com', 'Eva | Kellner || eva@example.com'],
  ['a first name that begins surnames, too', 'Ben Luca | Müller | 1980-03-14', ' | Ben Müller | 1980-03-14'],
  ['the second of two first names', 'Francisco Javier | Pérez | 1980-03-14', 'Javier | Pérez | 1980-03-14'],
  ['a surname that has changed', `Anna | Berger | 1980-03-14 ||| ${home}`, `Anna | Hartmann | 1980-03-14 ||| ${home}`],
  [
    'a number and a date, the first name misspelt and the surname changed',
    'Christa | Berger | 1980-03-14 || 030 1234567',
    'Crhista | Hartmann | 1980-03-14 || 030 1234567',
  ],
  [
    'the earlier surname in the mailbox',
    'Anna | Berger | 1980-03-14',
    'Anna | Koch | 1980-03-14 | anna.berger7@example.com',
  ],
  ['a wrong day', 'Anna | Berger | 1980-03-14 | a@example.com', 'Anna | Berger | 1980-03-15 | a@example.com'],
  ['a date whose day and month changed places', 'Dora | Pohl | 1959-10-02', 'Dora | Pohl | 1959-02-10'],
  [
    'a mailbox that tells the first name which one lacks',
    'William | Berger || bill.berger@example.com',
    ' | Berger || bill.berger@example.com',
  ],
  ['a name and all but a digit of the date', 'Dora | Pohl | 1959-01-24', 'Dora | Pohl | 1959-01-25'],
  ['a name and a date, each with an error', 'Dora | Pohl | 1959-01-24', 'Doran | Pohl | 1959-71-24'],
  [
    'a date and a home, one without a first name',
    'Rosa | Harlow | 1987-09-19 ||| Fenmore Road 36, 3149 Carlow',
    ' | Harlow | 1987-09-19 ||| Fenmoer Road Rose Lodge 36, 3194 Carlow',
  ],
  [
    'a date, with errors in every other field',
    'Sophie | Nicholls | 1931-09-03 ||| Garland Street 3, 2747 Bellmoor',
    'Sophi | Ncholis | 1931-09-03 ||| Garlands Treet 3, 2774 Belmoor',
  ],
  [
    'a home, with a blank and the parts of the street in the wrong place',
    'Hayden | Garrity |||| Macklin Place Willow Wood 41, 3011 Forestville',
    'Hayd en | Garrity | 1912-11-30 ||| Willow Wood Macklinplace 41, 3011 Forestville',
  ],
  [
    'names in each other’s fields, one misspelt',
    'Amber | Kessel | 1990-05-12 ||| Ring 4, 50667 Köln',
    'Kexsel | Amber | 1990-05-12 ||| Ring 4, 50667 Köln',
  ],
  [
    'names in each other’s fields, both misspelt',
    `Vanessa | Reid | 1946-09-05 ||| ${home}`,
    `Rwid | Vanesda | 1946-09-05 ||| ${home}`,
  ],
  ['a place and a year with an error', 'Karla | Barford | 1998 ||| Luton', 'Krla | Barford | 1988 ||| Luton'],
  ['a nickname in a whole name', ' | Torfer Uschi || t@example.com', ' | Torfer Ursula || t@example.com'],
  ['initials that are particles elsewhere', 'David Jonas | Berger | 1980-03-14', 'D. J. | Berger | 1980-03-14'],
  ['a particle in either column', 'Tjibbe | de Vries | 1980-03-14', 'Tjibbe de | Vries | 1980-03-14'],
  ['a whole name cut in two places', 'José Garrido | Pérez || j@example.com', 'José | Garrido || j@example.com'],
  ['a name behind an initial', 'M. Agustina | Kellner | 1980-03-14', 'Agustina | Kellner | 1980-03-14'],
  ['a name as two languages write it', 'Catarina | Berger | 1980-03-14', 'Katharina | Berger | 1980-03-14'],
  ['a whole name behind the surname', `Trine Signe | Lundmark |||| ${home}`, ` | Lundmark Trine Signe |||| ${home}`],
  ['a mailbox, the name in two languages', 'Margret | Berger || m@example.com', 'Margaret | Berger || m@example.com'],
  ['two spellings of a first name', `Sofie | Berger | 1980-03-14`, `Sophie | Berger | 1980-03-14`],
  ['a spelling and the short form of a name', 'Philipp | Berger | 1980-03-14', 'Phil | Berger | 1980-03-14'],
  ['a short form and the name', 'Frank | Berger | 1980-03-14', 'Francis | Berger | 1980-03-14'],
  ['a name that is another one elsewhere', `Paolo | Berger |||| ${home}`, `Paul | Berger |||| ${home}`],
  ['a first letter that makes nobody’s name', 'Rhomas | Berger | 1980-03-14', 'Thomas | Berger | 1980-03-14'],
  ['a title in place of a first name', 'Dr. | Berger || b@example.com', 'Otto | Berger || b@example.com'],
  ['a title that fits the first name', 'Frau | Berger | 1980-03-14', 'Mette | Berger | 1980-03-14'],
  ['the same in one house, where nothing else is known', `Frau | Berger |||| ${home}`, `Mette | Berger |||| ${home}`],
  ['a title and a name of men and women', 'Herr | Berger | 1980-03-14', 'Andrea | Berger | 1980-03-14'],
  [
    'a first name in two pieces, without a surname',
    `Madeline | Mason | 1976-12-31 ||| ${home}`,
    `Madel ine || 1976-12-31 ||| ${home}`,
  ],
  [
    'a mailbox, of which one file knows nothing else',
    'Anna | Berger | 1980-03-14 | a@example.com',
    '||| a@example.com',
  ],
  ['a mailbox of which nobody knows more', '||| a@example.com', '||| a@example.com'],
])('joins people who share %s', (_what, a, b) => {
  // Both orders are asked because isJoined searches from the later record only. A nickname or an
  // initial that is understood from one side alone would pass one of these lines and fail the
  // other.
  expect(isJoined(people, person(a), person(b))).toBe(true);
  expect(isJoined(people, person(b), person(a))).toBe(true);
});

// These pairs agree in much, and one difference has to outweigh it. Tim and Tom Berger share
// surname, date, number and address, and a single letter keeps them two, while Rhomas and Thomas
// are joined above on surname and date, because nobody is called Rhomas. Loosening a rule for
// typing errors shows here first.
it.each([
  [
    'namesakes across the country',
    'Anna | Berger |||| Hauptstraße 5, 10115 Berlin',
    'Anna | Berger |||| Hauptstraße 5, 50667 Köln',
  ],
  [
    'brothers whose names have one origin',
    `John | Berger | 1980-03-14 ||| ${home}`,
    `Ian | Berger | 1982-07-02 ||| ${home}`,
  ],
  ['twins', `Leo | Berger | 1980-03-14 ||| ${home}`, `Lenny | Berger | 1980-03-14 ||| ${home}`],
  ['brothers of whom one has no date', `John | Berger | 1980-03-14 ||| ${home}`, `Ian | Berger |||| ${home}`],
  ['namesakes in a street of two cities', 'Anna | Berger |||| Ring 7, Köln', 'Anna | Berger |||| Ring 7, Bonn'],
  [
    'namesakes in a street that a city has twice',
    'Anna | Berger |||| Hauptstr. 5, 10115 Berlin',
    'Anna | Berger |||| Hauptstr. 5, 12159 Berlin',
  ],
  [
    'a household',
    `Anna | Berger || family@example.com | 030 1234567 | ${home}`,
    `Bernd | Berger || family@example.com | 030 1234567 | ${home}`,
  ],
  [
    'twins whose names differ in a letter',
    `Tim | Berger | 2001-03-14 || 030 1234567 | ${home}`,
    `Tom | Berger | 2001-03-14 || 030 1234567 | ${home}`,
  ],
  [
    'twins of a name in both forms',
    `Świętosław | Nowak | 2001-03-14 | x@example.com`,
    `Świętosława | Nowak | 2001-03-14 | x@example.com`,
  ],
  [
    'twins, one known by her address alone',
    'Maria | Berger | 2001-03-14',
    ' | Berger | 2001-03-14 | anna.berger@example.com',
  ],
  [
    'brother and sister at her mailbox, where her first name is missing',
    'Max | Berger || anna.berger@example.com',
    ' | Berger || anna.berger@example.com',
  ],
  ['a couple and one of the two', 'Mr & Mrs | Berger || family@example.com', 'John | Berger || family@example.com'],
  ['a man and a woman known by her title alone', 'Otto | Vogt | 1980-03-14', 'Frau | Vogt | 1980-03-14'],
  ['the same with one mailbox', 'Otto | Vogt || family@example.com', 'Frau | Vogt || family@example.com'],
  ['the same in one house', `Otto | Vogt |||| ${home}`, `Frau | Vogt |||| ${home}`],
  ['initials that look like a title', 'MR | Kumar | 1980-03-14', 'Anil | Kumar | 1980-03-14'],
  ['a couple known by titles alone', 'Herr | Berger || family@example.com', ' | Frau Dr. Berger || family@example.com'],
  [
    'a household whose file swapped the names',
    'Berger | Anna || family@example.com',
    'Berger | Bernd || family@example.com',
  ],
  [
    'a household whose surname is a first name, too, and stands first',
    ` | Walter Sonja ||| 030 1234567 | ${home}`,
    ` | Walter Mark ||| 030 1234567 | ${home}`,
  ],
  [
    'brothers of such a surname with the mailbox of one',
    ' | Martin Andreas || andreas.martin@example.com',
    ' | Martin Henrik || andreas.martin@example.com',
  ],
  [
    'a household whose surname is a rare first name',
    ` | Harlow Beatrix ||| 030 1234567 | ${home}`,
    ` | Harlow Alena ||| 030 1234567 | ${home}`,
  ],
  ['a household with two surnames', ` | Torrero Vargas Oriol |||| ${home}`, ` | Torrero Vargas Laura |||| ${home}`],
  [
    'a household whose file has whole names',
    ` | Torfer Wenke || family@example.com || ${home}`,
    ` | Torfer Hugo || family@example.com || ${home}`,
  ],
  ['strangers who share an initial and half of a date', 'T. | Berger | 1961-04-12', 'Thea | Berger | 1961-11-12'],
  ['strangers of one day who share an initial', ' | Sarvan Muldini | 1980-03-14', 'S. | Osterholt | 1980-03-14'],
  [
    'namesakes whose files hold only their years of birth',
    'Ottilie | Zander | 1951 ||| Berlin',
    'Ottilie | Zander | 1983 ||| Berlin',
  ],
  ['father and son of one name', `Hans | Berger | 1950-03-14 ||| ${home}`, `Hans | Berger | 1978-11-02 ||| ${home}`],
  ['father and son with a suffix', `John | Smith Sr. |||| ${home}`, `John | Smith, Jr. |||| ${home}`],
  [
    'sisters who share the first of two names',
    `María José | García |||| ${home}`,
    `María Carmen | García |||| ${home}`,
  ],
  [
    'sisters who share the first of two names, in each other’s fields',
    `María José | García |||| ${home}`,
    `García | María Carmen |||| ${home}`,
  ],
  [
    'a brother and a sister whom only the middle name tells apart',
    `Nguyễn Văn | Anh | 2001-03-14 ||| ${home}`,
    `Thi Anh | Nguyen | 2001-03-14 ||| ${home}`,
  ],
  ['a sister whose name looks like a middle one', 'Vân | Nguyễn | 2001-03-14', 'Văn Hùng | Nguyễn | 2001-03-14'],
  [
    'brothers who share the second of two names',
    'Anil Kumar | Sharma || s@example.com',
    'Ajay Kumar | Sharma || s@example.com',
  ],
  ['brothers whose names are short for a third one', `Leo | Berger |||| ${home}`, `Lenny | Berger |||| ${home}`],
  ['brothers with similar names', 'Harpreet | Gill || gill@example.com', 'Harjeet | Gill || gill@example.com'],
  ['sisters with two names', `Thị Hồng Nhung | Lê |||| ${home}`, `Thị Hồng Ngọc | Lê |||| ${home}`],
  ['people whose names differ in the letter of a syllable', 'Wei | Wang | 1980-03-14', 'Wen | Wang | 1980-03-14'],
  [
    'colleagues of whom one has a first name like the surname of the other',
    `Dr. | Berger ||| 030 1234567 | ${home}`,
    `Werner | Beck ||| 030 1234567 | ${home}`,
  ],
  ['a man and a woman whose names sound alike', `Jean | Martin |||| ${home}`, `Jeanne | Martin |||| ${home}`],
  [
    'one who is called by half of a name that stands in the wrong column',
    `Antonio | Blanco |||| ${home}`,
    `Blanco | José Antonio |||| ${home}`,
  ],
  [
    'strangers who share one of two surnames',
    'José Luis | Lasarte Mendoza | 1980-03-14',
    'José Luis | Marañón Mendoza | 1980-03-14',
  ],
  ['brothers whose surname looks like a first name', '| Li Jian Guo | 1980-03-14', '| Li Jian Jun | 1980-03-14'],
  ['brothers who share a syllable', `| Wang Xiao Ming |||| ${home}`, `| Wang Xiao Hong |||| ${home}`],
  ['strangers who share two first names', ' | Hans Peter Müller | 1950-03-14', ' | Hans Peter Schmidt | 1950-03-14'],
  ['brothers with a double name', `Jean-Pierre | Martin |||| ${home}`, `Jean-Paul | Martin |||| ${home}`],
  ['colleagues at one mailbox', 'Michael | Berger || info@example.com', 'Michael | Koch || info@example.com'],
  [
    'people who gave no value',
    'Anna | Berger | 1900-01-01 | noreply@example.com | 000000',
    'Anna | Berger | 1900-01-01 | noreply@example.com | 000000',
  ],
  ['namesakes of whom only the year of birth is known', 'Anna | Berger | 1980-01-01', 'Anna | Berger | 1986-01-01'],
  ['namesakes at two providers', 'Anna | Berger || anna.berger@gmail.com', 'Anna | Berger || anna.berger@hotmail.com'],
  ['namesakes at two with short names', 'Anna | Berger || anna.berger@gmx.de', 'Anna | Berger || anna.berger@web.de'],
  ['namesakes at one provider', 'Anna | Berger || anna.berger@web.example', 'Anna | Berger || anna_berger@web.example'],
  [
    'addresses that are alike as the names are',
    'Sylvie | Berger || sylvie.berger@web.example',
    'Szilvia | Berger || szilvia.berger@web.example',
  ],
])('keeps apart %s', (_what, a, b) => {
  // Asked in one order only, unlike the joins above. A pair that would be joined just when its
  // second record comes first is not noticed here, so write such a row in the order that matters.
  expect(isJoined(people, person(a), person(b))).toBe(false);
});

// A company is written as name, registration number, address and country. Two bars behind the name
// leave out the number, so that such a row has to be joined by name and place.
it.each([
  ['a name and a number', 'Berg Bau GmbH | HRB 1234', 'BERG BAU | HRB1234'],
  ['a legal form in words', `Berg Bau GmbH || ${home}`, `Berg Bau Gesellschaft mit beschränkter Haftung || ${home}`],
  ['a company that moved', `Berg Bau GmbH | HRB 1234 | ${home}`, 'Berg Bau GmbH | HRB 1234 | Ring 7, 50667 Köln'],
  ['a company with a new name', `Berg Bau GmbH | HRB 1234 | ${home}`, `Alpina GmbH | HRB 1234 | ${home}`],
  ['a number in words', `Brigade Forty-Four || ${home}`, `Brigade 44 || ${home}`],
  ['a name with its initials', `Berg Maschinen Union (BMU) GmbH || ${home}`, `Berg Maschinen Union GmbH || ${home}`],
  ['a short "and"', `Müller & Söhne GmbH & Co. KG || ${home}`, `Müller u. Söhne GmbH u. Co. KG || ${home}`],
  ['a typing error', `Berg Maschinenbau GmbH || ${home}`, `Berg Mashcinenbau GmbH || ${home}`],
  [
    'an address, with an error in each field',
    'Berg Spedition GmbH || Lindenallee 5, 20095 Hamburg',
    'Berg Speditoin GmbH || Lindenaleee 5, 20059 Hamburg',
  ],
  ['a first name that one abbreviates', `Karl Mertens Bau KG || ${home}`, `K. Mertens Bau KG || ${home}`],
  ['a short word', `Sté Dupont SARL || ${home}`, `Société Dupont SARL || ${home}`],
  ['a short word with an apostrophe', `Berg Int'l GmbH || ${home}`, `Berg International GmbH || ${home}`],
  ['a word that looks like a legal form', `Alpina Spa || ${home}`, `Alpina Spa GmbH || ${home}`],
  ['a misspelt word that looks short', `Pharm aHandel AG || ${home}`, `Pharma Handel AG || ${home}`],
  ['a number that lost its zero', 'Smith & Sons Ltd | 01274563', 'Smith and Sons Limited | 1274563'],
  ['a number without its section', 'Berg Bau GmbH | Amtsgericht Köln HRB 1234', 'Berg Bau GmbH | 1234'],
  ['a tax number with its country', 'Muebles García S.L. | ESB58461237', 'MUEBLES GARCIA SL | B-58461237'],
  ['a number under its name', 'Hansen A/S | CVR-nr. 58461237', 'A/S Hansen | DK58461237'],
  ['the number of a branch', 'Dupont SARL | 552 100 554 00013', 'S.à r.l. Dupont | RCS Paris B 552 100 554'],
  ['a legal form around the name', `Oy Berg Ab || ${home}`, `Berg Oy || ${home}`],
  ['a legal form in a compound', `Berg Baugesellschaft mbH || ${home}`, `Berg Bau GmbH || ${home}`],
  ['a legal form in front', `Gesellschaft mit beschränkter Haftung Berg || ${home}`, `Berg GmbH || ${home}`],
  ['a legal form in two languages', `Berg Aktiengesellschaft || ${home}`, `Berg SA || ${home}`],
  ['a translated legal form', `ПАО Газнефть || ${home}`, `JSC Gazneft || ${home}`],
  ['a legal form translated twice', `Berg Denki Inc. || ${home}`, `Berg Denki Co., Ltd. || ${home}`],
  ['a looser legal form', `Berg Foods Pty Ltd || ${home}`, `Berg Foods Ltd || ${home}`],
  ['a Turkish name, in full or not', `Yıldız San. ve Tic. A.Ş. || ${home}`, `Yıldız Anonim Şirketi || ${home}`],
  ['a department', `Berg Bau GmbH, Einkauf || ${home}`, `Berg Bau GmbH || ${home}`],
  ['a branch', `Berg Bau AG Filiale Berlin || ${home}`, `Berg Bau AG || ${home}`],
  ['a trading name', `Berg Foods Ltd t/a The Corner Shop || ${home}`, `Corner Shop || ${home}`],
  ['a former name', `Alpina GmbH (vormals Berg Bau AG) || ${home}`, `Berg Bau AG || ${home}`],
  [
    'a short street',
    'Rossi Srl || V.le G. Verdi 12/A, 20121 Milano',
    'Rossi Srl || Viale Giuseppe Verdi 12a, 20121 Milano',
  ],
  ['a name without blanks', `株式会社田中 || ${home}`, `田中(株) || ${home}`],
  ['a house, whatever its postal code', 'Berg Bau || Ring 7, 50667 Köln', 'Berg Bau || Ring 7, 12345 Köln'],
  ['a postal code, in full or not', 'Berg Tech || 22 Dalin Rd, 330 Taoyuan', 'Berg Tech || 22 Dalin Rd, 33067 Guishan'],
  ['a city in another language', 'Berg Bau GmbH || Ring 7, Munich', 'Berg Bau GmbH || Ring 7, München'],
  ['a place, one by its post-office box', 'Berg Bau || P.O. Box 12, Hull', 'Berg Bau || Ring Road 7, Hull'],
  ['a city in one word or two', 'Berg Bau GmbH || La Grange', 'Berg Bau GmbH || LaGrange'],
  ['a city with its district', 'Berg Bau GmbH || Praha 4', 'Berg Bau GmbH || Prague'],
  ['a short city', 'Berg Bau GmbH || Ring 7, Bad Homburg v.d.H.', 'Berg Bau GmbH || Ring 7, Bad Homburg vor der Höhe'],
  ['words that mean no more', `Firma Berg Bros. Company Ltd || ${home}`, `Berg Brothers Company Limited || ${home}`],
  [
    'a place that each list names in its own way',
    'Larkfield Garden I/T || N. Home Av. 7, Chester',
    'Friends of Larkfield – Garden School || N Home Avenue 7, Chester',
  ],
  ['a name of which nobody knows more', 'Berg Antriebstechnik AG', 'Berg Antriebstechnik AG'],
])('joins companies that share %s', (_what, a, b) => {
  expect(isJoined(companies, company(a), company(b))).toBe(true);
  expect(isJoined(companies, company(b), company(a))).toBe(true);
});

// Rows here answer rows above. HRB 1234 joins Berg Bau with Alpina at one address, and Berg Bau
// with itself after a move, but not Berg Bau in Berlin with Alpina in Köln: a number needs the
// name or the place beside it. In the same way a legal form in other words is one company, and
// GmbH beside GmbH & Co. KG is two.
it.each([
  ['sisters at one address', `Berg Bau GmbH || ${home}`, `Berg Holding GmbH || ${home}`],
  ['sisters without legal forms', `Berg und Vogt Bau || ${home}`, `Berg und Vogt Gartenbau || ${home}`],
  ['a holding and its company', `Berg Maschinenbau || ${home}`, `Berg Maschinenbau Holding || ${home}`],
  ['neighbours with similar words', `Larkfield Men's Shelter || ${home}`, `Larkfield Women's Shelter || ${home}`],
  ['churches counted in words', `First Baptist Church Day Care || ${home}`, `Second Baptist Church || ${home}`],
  ['companies that differ in a Chinese letter', `山田商事株式会社 || ${home}`, `山田商店株式会社 || ${home}`],
  [
    'departments whose names share the city',
    'School of Economics, University of Norwich || Ring 7, Norwich',
    'University of Norwich Students Union || Ring 7, Norwich',
  ],
  ['two who trade under one name', `Alpha Foods Ltd t/a Corner || ${home}`, `Beta Foods Ltd t/a Corner || ${home}`],
  ['doctors in one house', `Dr. med. Paula Reiter || ${home}`, `Dr. med. Jens Renz || ${home}`],
  ['strangers in one house', `Larkfield Library || ${home}`, `Fenmore Library and Archive || ${home}`],
  ['neighbours, one of a first name like a legal form', `Ike's Diner || ${home}`, `Joe's Diner || ${home}`],
  ['numbered companies', `Berg Beteiligung 12 GmbH || ${home}`, `Berg Beteiligung 13 GmbH || ${home}`],
  ['companies with Roman numbers', `Berg Fonds II GmbH || ${home}`, `Berg Fonds III GmbH || ${home}`],
  ['groups numbered behind a short legal form', `Berg e.V. Abt. 1 || ${home}`, `Berg e.V. Abt. 2 || ${home}`],
  ['companies numbered behind their legal form', `Berg GmbH 1 || ${home}`, `Berg GmbH 2 || ${home}`],
  ['sisters with a word in their legal form', `Berg GmbH & Co. Bau KG || ${home}`, `Berg GmbH & Co. KG || ${home}`],
  ['clubs whose first letters look like a legal form', 'SC Berg || Berlin', 'AG Berg || Berlin'],
  ['companies known by their names alone', 'Berg Antriebstechnik AG', 'Berg Antriebe AG'],
  [
    'companies of one name in two villages that share a postal code and a name of a street',
    'Bäckerei Martin || Kirchstraße 5, 79100 Au',
    'Bäckerei Martin || Kirchstraße 18, 79100 Sölden',
  ],
  ['a company from a name that others may have, too', `Berg Antriebe AG || ${home}`, 'Berg Antriebe AG'],
  ['two legal forms of such a name', 'Berg Antriebstechnik AG', 'Berg Antriebstechnik GmbH'],
  ['two legal forms of a name', `Berg Bau GmbH || ${home}`, `Berg Bau GmbH & Co. KG || ${home}`],
  ['two numbers of a register', `Berg Bau | HRB 1234 | ${home}`, `Berg Bau | HRA 777 | ${home}`],
  ['one number of two courts', `Berg Bau GmbH | HRB 1234 | ${home}`, 'Alpina GmbH | HRB 1234 | Ring 7, 50667 Köln'],
  ['branches in two streets of one name', 'Berg Bau || Ring 7, 50667 Köln', 'Berg Bau || Ring 9, 51149 Köln'],
  ['branches in two towns with such a street', 'Berg Bau || Ring 7, 50667 Köln', 'Berg Bau || Ring 7, 10115 Berlin'],
  ['two countries', `Berg Bau | HRB 1234 | ${home} | DE`, `Berg Bau | HRB 1234 | ${home} | Austria`],
])('keeps apart %s', (_what, a, b) => {
  expect(isJoined(companies, company(a), company(b))).toBe(false);
});

/** Whether two records are one person, and whether reviewers are asked about it. */
function verdictOn(a: string, b: string): 'one' | 'asked' | 'two' {
  const [one, other] = [person(a), person(b)];
  // Whether two are joined comes first: doubt counts only for a pair that would be joined at all.
  // A pair that is not proposed, or does not fit, is "two" whatever its evidence says about doubt.
  if (!isJoined(people, one, other)) return 'two';
  const index = people.createIndex(alone);
  // The handles are the places in the array, 0 and 1, and the question below relies on that. The
  // index is a new one because isJoined keeps its own to itself.
  for (const [handle, record] of [one, other].entries()) index.add(handle, people.values(record));
  return index.evidenceBetween(0, 1).isDoubtful ? 'asked' : 'one';
}

// The third column is the verdict where the two share what a household shares, the fourth where
// they share a date of birth instead. Samir and Samer are asked about at one address, where they
// may be brothers, and are one person on one birthday. Tonja and Sonja are two either way, since
// both are names of their own.
it.each([
  ['Rhomas', 'Thomas', 'asked', 'one'],
  ['Tonja', 'Sonja', 'two', 'two'],
  ['Kamesh', 'Ramesh', 'two', 'two'],
  ['Samir', 'Samer', 'asked', 'one'],
  ['Hein', 'Heike', 'asked', 'asked'],
  ['Elanor', 'Eleanor', 'one', 'one'],
])('takes %s and %s of one family for %s, and with one date of birth for %s', (first, second, athome, onOneDay) => {
  // An address, a number, or a mailbox with an address: each is shared within a family, so all
  // three must give the same verdict. The bars in front count the fields that are left out,
  // beginning with the date of birth.
  for (const rest of [`|||| ${home}`, '||| 030 1234567', `|| berger@example.com || ${home}`]) {
    expect(verdictOn(`${first} | Berger ${rest}`, `${second} | Berger ${rest}`)).toBe(athome);
    // Nothing of the household is given here. Relatives share an address or a number, but, twins
    // aside, hardly a birthday, and so a similar first name weighs more beside a date.
    expect(verdictOn(`${first} | Berger | 1980-03-14`, `${second} | Berger | 1980-03-14`)).toBe(onOneDay);
  }
});

it('asks about an initial at the address of one who may be meant', () => {
  // Karl has a date, a number and an address, so that each record below can agree with him in the
  // address and contradict him in one of the others.
  const karl = `Karl | Rehbein | 1949-09-14 || 089 1234567 | ${home}`;
  // The initial fits, the address is his, and nothing speaks against him because nothing else is
  // given. That is enough to join the two, but not without asking.
  expect(verdictOn(`K. | Rehbein |||| ${home}`, karl)).toBe('asked');
  // An initial that does not begin the name is a difference, not a gap: A. is another member of
  // the household.
  expect(verdictOn(`A. | Rehbein |||| ${home}`, karl)).toBe('two');
  // His sister Klara
  expect(verdictOn(`K. | Rehbein ||| 0171 7654321 | ${home}`, karl)).toBe('two');
  // Here the date contradicts: 1952-09-17 is not 1949-09-14. Initial, surname and address together
  // do not outweigh that, and reviewers are not even asked.
  expect(verdictOn(`K. | Rehbein | 1952-09-17 ||| ${home}`, karl)).toBe('two');
});

it('leaves an initial alone that every eighth has', () => {
  const index = people.createIndex(alone);
  const add = (handle: number, text: string) => index.add(handle, people.values(person(text)));
  add(0, `María | Rehbein |||| ${home}`);
  add(1, `M. | Rehbein |||| ${home}`);
  // With two records in the index nobody else is an M. Rehbein, so the initial at this address is
  // taken for María.
  expect(index.evidenceBetween(0, 1).isEnough).toBe(true);
  // Eighteen more records of M. Rehbein, under the handles 2 to 19, each at another number of
  // another street. Now 19 of 20 records have the initial, and it says next to nothing about who
  // is meant.
  for (let at = 2; at < 20; at++) add(at, `M. | Rehbein |||| Ring ${at}, 10115 Berlin`);
  // The two records are the same as before and were not added again. Evidence is weighed when it
  // is asked for, so what comes into the index later changes it.
  expect(index.evidenceBetween(0, 1).isEnough).toBe(false);
});

it('takes a name for as common as it is where two files have it in each other’s columns', () => {
  const index = people.createIndex(alone);
  const add = (handle: number, text: string) => index.add(handle, people.values(person(text)));
  add(0, 'Schneider | Thomas |||| Berlin');
  add(1, 'Schneider | Thomas |||| Berlin');
  // The points are read before the crowd comes, as the measure for the comparison at the end. Both
  // records have the surname in the column of first names.
  const { points } = index.evidenceBetween(0, 1);
  // 398 people of the same name, under the handles 2 to 399, with the names in their proper
  // columns and each at another address in another city.
  for (let at = 2; at < 400; at++) add(at, `Thomas | Schneider |||| Ring ${at}, Bonn`);
  // If names were counted for each column by itself, Schneider as a first name would still be rare
  // and the points would hardly move. The margin of one point makes sure that the crowd is
  // counted, and not just that some rounding has changed.
  expect(index.evidenceBetween(0, 1).points).toBeLessThan(points - 1);
});

it('asks about two who have each their own number and mailbox, where little else is the same', () => {
  // Jan has a value in every field. The records below then differ from him by what they contradict
  // and by what they leave out, and these two weigh differently.
  const jan = `Jan | Becker | 2003-02-02 | jan.becker@example.com | 0151 1234567 | ${home}`;
  // Name and address agree, while date, mailbox and number are all others. Father and son could
  // look like this, and so could one man with new accounts.
  expect(verdictOn(jan, `Jan | Becker | 2004-06-02 | jb4@example.org | 0171 7654321 | ${home}`)).toBe('asked');
  // The date is as wrong as in the line before, but the mailbox is his, and the number is missing
  // instead of being another one. That settles it without a question.
  expect(verdictOn(jan, `Jan | Becker | 2004-06-02 | jan.becker@example.com || ${home}`)).toBe('one');
  const birgit = 'Birgit | Wachsmuth || birgit71@example.com | 030 1234567 | Marktplatz 9, 21423 Winsen';
  // Marktplatz 9 and Am Markt 9 lie in one town with one postal code and may be two ways to write
  // one house. Another number stands against that, and so the pair is asked about.
  expect(verdictOn(birgit, 'Birgit | Wachsmuth ||| 0171 7654321 | Am Markt 9, 21423 Winsen')).toBe('asked');
  const thomas = `Thomas | Wolf || t.wolf@example.com | 030 1234567 | ${home}`;
  // First name, number and address agree, surname and mailbox do not: he may have married, or two
  // of one first name may share a home.
  expect(verdictOn(thomas, `Thomas | Braun || t.braun@example.com | 030 1234567 | ${home}`)).toBe('asked');
  expect(verdictOn(thomas, `Thomas | Braun ||| 0171 7654321 | ${home}`)).toBe('asked');
  // Without any number or mailbox there is nothing against the two but the surname. The verdict is
  // the same as with different numbers, so it does not hang on the contradiction alone.
  expect(verdictOn(`Thomas | Wolf |||| ${home}`, `Thomas | Braun |||| ${home}`)).toBe('asked');
  // Only the street differs: first name, surname, house number, postal code and city are the same.
  // The two are joined as somebody who may have moved within the town, but with a question.
  const [rose, tulip] = ['Rosenweg', 'Tulpenweg'].map((street) => `Anna | Schmidt |||| ${street} 5, 50667 Köln`);
  expect(verdictOn(rose!, tulip!)).toBe('asked');
  const rene = `René | Barbier || rene.barbier@example.com | 030 1234567 | ${home}`;
  // René and Renée differ by one letter that makes a man’s name a woman’s, and their mailboxes
  // differ in the same way. Each has a number of their own, so the shared home joins them only
  // with a question.
  expect(verdictOn(rene, `Renée | Barbier || renee.barbier@example.com | 0171 7654321 | ${home}`)).toBe('asked');
});

it('takes Frau Schmidt and Frau Klein for two, whatever their office shares', () => {
  // Mailbox and number stand together as they follow each other in a person. Behind two bars the
  // date of birth is missing; behind a date and one bar it is given.
  const office = 'info@example.com | 030 1234567';
  // A title is no first name that the two have in common. If it counted as one, every two women of
  // an office would agree in first name, mailbox and number.
  expect(verdictOn(`Frau | Schmidt || ${office}`, `Frau | Klein || ${office}`)).toBe('two');
  expect(verdictOn(`| Schmidt || ${office}`, `| Klein || ${office}`)).toBe('two');
  // The office does not give its people one birthday. With the date added, the same two surnames
  // are taken for those of one person who has changed hers.
  expect(verdictOn(`| Schmidt | 1980-03-14 | ${office}`, `| Klein | 1980-03-14 | ${office}`)).toBe('one');
  expect(verdictOn(`Frau | Schmidt || ${office}`, `Anna | Klein || ${office}`)).toBe('two');
  // Mayr and Meier are spellings of one name, so here the surname agrees and the title has nothing
  // to contradict.
  expect(verdictOn(`Frau | Mayr || ${office}`, `Frau | Meier || ${office}`)).toBe('one');
  // James is the surname of one and the first name of the other. Mrs James may be James Kelly with
  // the name in the wrong column, or a colleague, and only a reviewer can tell.
  expect(verdictOn(`Mrs | James || ${office}`, `James | Kelly || ${office}`)).toBe('asked');
  expect(verdictOn(`Sra. | Ortiz Moreno || ${office}`, `Ana | Ortiz || ${office}`)).toBe('one');
  // All that can be shared beside a name: date, mailbox, number and address.
  const known = `1980-03-14 | ${office} | ${home}`;
  expect(verdictOn(`Shukriya | Ali | ${known}`, `Shukriya | Schmidt | ${known}`)).toBe('one');
  // The names have nothing in common, and each record has just one, in the column of first names.
  // Where date, mailbox, number and address all agree, they are still one: the one word may be her
  // first name here and her surname there.
  expect(verdictOn(`Charlotte || ${known}`, `Brookbourne || ${known}`)).toBe('one');
});

it.each([
  ['Anna', 'Peter'],
  ['Saah', 'Josef'],
])('takes %s and %s for two also where a whole file has the surnames in front', (...names) => {
  // The index has to hold the whole file before the question is asked: from the first two records
  // alone it cannot be seen which column has the surnames.
  const index = people.createIndex(alone);
  for (const [handle, name] of names.entries())
    index.add(handle, people.values(person(`Tiedtke | ${name} |||| ${home}`)));
  // Ten more records in the same order, from Berg2 to Berg11 in front and with Laura behind. They
  // show what the columns of this file hold: many different words in front, and a first name
  // behind.
  for (let at = 2; at < 12; at++) index.add(at, people.values(person(`Berg${at} | Laura |||| Ring ${at}, Bonn`)));
  // Read by their columns, the two would be one first name, Tiedtke, with two surnames at one
  // address, like Thomas Wolf and Thomas Braun, who are joined with a question. Read rightly, they
  // are two members of one family.
  expect(index.evidenceBetween(0, 1).isEnough).toBe(false);
});

it('is less sure of a short form at home where each has a number', () => {
  const isGuess = (phone: string) => {
    const index = people.createIndex(alone);
    index.add(0, people.values(person(`Elisabeth | Wachsmuth ||| 030 1234567 | ${home}`)));
    index.add(1, people.values(person(`Lisa | Wachsmuth ||| ${phone} | ${home}`)));
    // Only the guess is looked at here, not whether the two are joined. It tells how a short form
    // was understood, and a result that is enough may still be a guess.
    return index.evidenceBetween(0, 1).isGuess;
  };
  // Lisa is short for Elisabeth, but in one household it may also be the name of another woman. A
  // number of her own makes that likelier than a missing one does.
  expect(isGuess('0171 7654321')).toBe(true);
  expect(isGuess('')).toBe(false);
});

it('asks whether somebody is a child of the family who has the name as a second one', () => {
  const sabine = 'Sabine | Quast ||| 030 1234567';
  // Sabine is the second of this girl’s names, and her date is that of a child. She may be the
  // daughter named after the mother, whose number she has, so the pair is joined only with a
  // question.
  expect(verdictOn(sabine, `Lena Sabine | Quast | 2011-02-03 || 030 1234567 | ${home}`)).toBe('asked');
  // Here Sabine comes first in the double name and no date hints at a child, so it is her own name
  // written in full.
  expect(verdictOn(sabine, `Sabine-Lena | Quast ||| 030 1234567 | ${home}`)).toBe('one');
});

it('never lets a record without a street bring two branches together', () => {
  // One city for all three, two streets, and a third record that knows only the city. By itself
  // the vague one contradicts neither of the other two.
  const [one, other, vague] = ['Ring 7, Köln', 'Am Markt 9, Köln', 'Köln'].map((place) => company(`Berg || ${place}`));
  // The index stays empty, since fits and merge get the values handed over and need no handles.
  // They are also called without the index in front, so they must not depend on "this".
  const { merge, fits } = companies.createIndex(alone);
  // A group is a list of the values of its records, and a single record is a list of one.
  const marks = (record: RecordContent) => [companies.values(record)];
  // The vague record does belong to the first branch. Without this line the next one could hold
  // just because such a record joins nobody.
  expect(isJoined(companies, one!, vague!)).toBe(true);
  // The merged group still knows Ring 7 from its first member, and Am Markt 9 contradicts that.
  // Merging must not let the missing street of one record cover the street of another.
  expect(fits(merge(marks(one!), marks(vague!)), marks(other!))).toBe(false);
  // The counterpart: with one register number on both sides, two streets are a company that has
  // moved, and the groups fit.
  const moved = marks(company('Berg | HRB 1234 | Am Markt 9, Köln'));
  expect(fits(marks(company('Berg | HRB 1234 | Ring 7, Köln')), moved)).toBe(true);
});

it('never brings two sisters together because both go by the name of their group', () => {
  const { merge, fits } = companies.createIndex(alone);
  // Builds a group from several names of one company at one address, starting from an empty group.
  // The address is the same throughout, so that only the names can decide.
  const marks = (...names: string[]) =>
    merge(
      [],
      names.map((name) => companies.values(company(`${name} || ${home}`))),
    );
  // Both groups contain the very same name at the same place, and by that alone they would fit.
  // Bau and Service must still be compared, although a likelier pair of names is at hand.
  expect(fits(marks('Berg Bau GmbH', 'Berg'), marks('Berg Service GmbH', 'Berg'))).toBe(false);
  // The same shape of groups, but with one name of their own. It shows that the refusal above
  // comes from the two different names, and not from the short one.
  expect(fits(marks('Berg Bau GmbH', 'Berg'), marks('Berg Bau GmbH', 'Berg'))).toBe(true);
});

it.each(['Self-employed', 'Privat', 'GmbH'])('takes the company name "%s" for none', (name) => {
  // The record is compared with its own copy, so nothing can differ. The two stay apart only
  // because such a word counts as no name, and an address without a name is not enough.
  expect(isJoined(companies, company(`${name} || ${home}`), company(`${name} || ${home}`))).toBe(false);
});

it.each(['0', '12', '00000', '123456', 'DE123456789', 'pending', 'in Gründung', 'HRB'])(
  'takes the registration number "%s" for none',
  (filler) => {
    // One name and one number at two addresses. With HRB 1234 this is the company that moved,
    // which is joined above; with a filler it must stay two branches. If the filler passed for a
    // number, the pair would be joined.
    const records = [home, 'Ring 7, 50667 Köln'].map((place) => company(`Berg Bau GmbH | ${filler} | ${place}`));
    expect(isJoined(companies, records[0]!, records[1]!)).toBe(false);
  },
);

it.each([
  ['phone', { phone: '123456' }],
  ['phone', { phone: '+49 123456' }],
  ['email', { email: 'test@test.de' }],
  ['email', { email: 'kein@mail.de' }],
  ['email', { email: 'n/a@n/a.com' }],
  ['dateOfBirth', { dateOfBirth: '2999-05-17' }],
  ['dateOfBirth', { dateOfBirth: '1900' }],
])('takes the %s of %o for none', (_field, filler) => {
  // The filler goes over the empty field of the person, who has nothing else but a name. The
  // record is then compared with itself, so that a filler taken for a real value would count as
  // agreeing in full.
  const record = { ...person('Anna | Berger'), ...filler };
  // A name with a real date or mailbox is joined in the first table, and a bare name is not
  // enough. So this fails as soon as the filler is taken at its word.
  expect(isJoined(people, record, record)).toBe(false);
});

it('never lets one vague record bring two people together', () => {
  const family = [
    `María Carmen | García | 2001-03-14 ||| ${home}`,
    `María Ángeles | García | 2001-03-14 ||| ${home}`,
    `Christian | Berger ||| 030 1234567`,
    `Christina | Berger ||| 030 1234567`,
  ].map(person);
  // All four are known to the index before groups are compared. The comparisons themselves get
  // values and not handles, so a record such as M. García takes part without ever being added.
  const index = people.createIndex(alone);
  for (const [handle, record] of family.entries()) index.add(handle, people.values(record));
  const { merge, fits } = index;
  const marks = (record: RecordContent) => [people.values(record)];
  // M. may be either sister. Once it is merged with María Carmen the group has her full name, and
  // the initial must not open it for María Ángeles, who shares date and address.
  const withM = merge(marks(family[0]!), marks(person(`M. | García | 2001-03-14 ||| ${home}`)));
  expect(fits(withM, marks(family[1]!))).toBe(false);
  // Two records of one number become one man, Max. The initial alone would also suit Monika, but
  // the full name in the group rules her out.
  const withMax = merge(marks(person('M. | Berger ||| 030 1234567')), marks(person('Max | Berger ||| 030 1234567')));
  expect(fits(withMax, marks(person('Monika | Berger ||| 030 1234567')))).toBe(false);
  // Chris is short for Christian and for Christina. Merged with one of them it stands for that
  // one, or brother and sister would end up as one person through a name that both are called by.
  const withChris = merge(marks(family[2]!), marks(person('Chris | Berger ||| 030 1234567')));
  expect(fits(withChris, marks(family[3]!))).toBe(false);
});

it.each([
  ['Theo', 'Thea'],
  ['Anja', 'Anna'],
  ['Frank', 'Franz'],
  ['Michael', 'Michaela'],
  ['Elias', 'Elisa'],
  ['Jayden', 'Jaylen'],
  ['Kaisen', 'Jaisen'],
  ['Juno', 'Jano'],
  ['伟', '伟强'],
  ['지우', '지훈'],
  ['Minji', 'Minju'],
  ['محمد', 'محمود'],
  ['Hassan', 'Hussain'],
  ['محمد', 'Mahmoud'],
  ['أحمد', 'Hamid'],
  ['أمين', 'Amina'],
  ['Marie-Claire', 'Marie-Claude'],
  ['Anna-Lena', 'Anna-Lina'],
  ['राम', 'श्याम'],
])('keeps apart the twins %s and %s', (...names) => {
  // Surname, date, number and address are the same for both, so only the first names are left to
  // keep them apart. This is the hardest case for names that are alike: a typing error would look
  // just the same.
  const [one, other] = names.map((name) => person(`${name} | Berger | 2001-03-14 || 030 1234567 | ${home}`));
  // The rows go through several scripts, and two of them set Arabic beside Latin letters, where
  // vowels are missing and much sounds alike. A looser comparison of sounds has to leave these
  // twins two.
  expect(isJoined(people, one!, other!)).toBe(false);
});

it.each([
  ['Дмитрий | Щербаков', 'Dmitry | Shcherbakov'],
  ['Γιώργος | Ευαγγέλου', 'Giorgos | Evangelou'],
  ['محمد | الحسن', 'Mohammed | Al-Hassan'],
  ['علي | الحسن', 'Ali | Hassan'],
  ['محمود | الحسن', 'M. | Al-Hassan'],
  ['سلوى | حداد', 'Salwa | Haddad'],
  ['伟 | 曾', 'Wei | Zeng'],
  ['伟 | 曾', 'W. | Zeng'],
  ['| 王小明', 'Xiao Ming | Wang'],
])('reads %s as %s', (...names) => {
  // The texts of the rows hold first and last name, and date and mailbox are added behind them. A
  // name in one field, as in the last row, keeps the bar in front, so that the fields do not move.
  const [one, other] = names.map((name) => person(`${name} | 1980-03-14 | m7@example.com`));
  expect(isJoined(people, one!, other!)).toBe(true);
  // The check on the line above: a stranger with the same date and mailbox stays out. So it is the
  // name, read across the scripts, that joins the first two, and not what stands behind it.
  expect(isJoined(people, one!, person('Ahmed | Khalil | 1980-03-14 | m7@example.com'))).toBe(false);
});

it('knows a name in another script also where many have it', () => {
  const index = people.createIndex(alone);
  const names = ['محمد | حداد', 'Mohammed | Haddad'];
  // Sixty others, thirty for each way of writing the name. Each has a year of birth and a number
  // of its own, so that they make the name common without being one person.
  for (let at = 0; at < 60; at++) {
    const others = `${names[at % 2]} | ${1930 + at}-12-10 || 030 55${1000 + at}`;
    // The handles start at 2, because 0 and 1 are kept for the pair that is asked about.
    index.add(at + 2, people.values(person(others)));
  }
  for (const [handle, name] of names.entries())
    index.add(handle, people.values(person(`${name} | 1975-03-04 || 030 1234567 | ${home}`)));
  // The pair shares date, number and address. Its names count for less now that thirty others have
  // each form, and being written in two scripts must not take away what is left.
  expect(index.evidenceBetween(0, 1).isEnough).toBe(true);
});

it('is the surer of a date with a wrong digit the fewer people bear the name', () => {
  const pointsAmong = (namesakes: number) => {
    const index = people.createIndex(alone);
    const add = (handle: number, date: string) => index.add(handle, people.values(person(`Dora | Pohl | ${date}`)));
    // December dates from 1930 to 1989 on the days 10 to 18: handle 0 gets 1930-12-10 and handle
    // 61 gets 1931-12-17. None is near January 1999, so the namesakes make the name commoner but
    // come close to neither date below.
    for (let handle = 0; handle < namesakes; handle++) add(handle, `${1930 + (handle % 60)}-12-${10 + (handle % 9)}`);
    // The pair takes the two handles behind the crowd. Its dates differ in the last digit only,
    // which may be a slip, or two people of one name born a day apart.
    add(namesakes, '1999-01-24');
    add(namesakes + 1, '1999-01-25');
    return index.evidenceBetween(namesakes, namesakes + 1);
  };
  // Nobody else or forty others leave the slip the likelier reading. Among four hundred, two born
  // within days of each other are no surprise, and the same dates are no longer enough.
  expect([0, 40, 400].map((namesakes) => pointsAmong(namesakes).isEnough)).toEqual([true, true, false]);
  // The verdict is the same for both of these, so the points are compared as well: certainty has
  // to sink with the crowd, and not only drop at some limit.
  expect(pointsAmong(40).points).toBeLessThan(pointsAmong(0).points);
});

it.each([
  ['Mueller', 'Muller', true],
  ['Hansen', 'Jansen', false],
])('knows that of many called %s and %s, two may be one: %s', (surname, other, mayBeOne) => {
  const index = people.createIndex(alone);
  // Twenty people for each surname, each with a first name and a year of their own, 1930 to 1969.
  // Both surnames are thereby well known, and neither looks like a slip for the other.
  const names = Array.from(
    { length: 40 },
    (_, at) => `Name${at} | ${at % 2 === 0 ? surname : other} | 19${at + 30}-12-10`,
  );
  // The pair stands in front of the crowd and so gets the handles 0 and 1. It has one first name
  // and one date, and only the surname is in question.
  const records = [`Dora | ${surname} | 1980-03-14`, `Dora | ${other} | 1980-03-14`, ...names].map(person);
  for (const [handle, record] of records.entries()) index.add(handle, people.values(record));
  // Mueller and Muller are two ways to write one umlaut, however many use each. Hansen and Jansen
  // are a letter apart, but where both are common they are two names.
  expect(index.evidenceBetween(0, 1).isEnough).toBe(mayBeOne);
});

it('takes a whole name for as common as it is, although few share each of its parts', () => {
  // The dates decide whether the ten further records are ten people or one person ten times;
  // everything else about them is the same in both runs.
  const areLinkedAmong = (birthOf: (at: number) => string) => {
    const index = people.createIndex(alone);
    const add = (handle: number, rest: string) =>
      index.add(handle, people.values(person(`Nikos | Oikonomou | ${rest}`)));
    for (let handle = 0; handle < 10; handle++) add(handle, birthOf(handle));
    // This record and the next share the name and the town. One of them has a mailbox, to which
    // the other has nothing to compare, so all depends on how rare the whole name is.
    add(10, '||| Ulm');
    add(11, '| n.oik@example.com || Ulm');
    return index.evidenceBetween(10, 11).isEnough;
  };
  // Dates from 1940 to 1985 in steps of five years make ten bearers of the name. Few have either
  // part of it without the other, so only counting first and last name together shows how common
  // it is.
  expect(areLinkedAmong((at) => `${1940 + 5 * at}-03-14`)).toBe(false);
  // They are one, whom nothing has joined yet.
  expect(areLinkedAmong(() => '1940-03-14')).toBe(true);
});

it('takes one name at two numbers of a street for namesakes, unless hardly anybody bears it', () => {
  const evidenceAmong = (namesakes: number) => {
    const index = people.createIndex(alone);
    const add = (handle: number, address: string) =>
      index.add(handle, people.values(person(`Dora | Pohl |||| ${address}`)));
    // Each namesake lives in a town of their own, with postal codes from 50000 upwards, and so
    // shares nothing with the pair but the name.
    for (let handle = 0; handle < namesakes; handle++)
      add(handle, `Ring ${handle + 1}, ${50_000 + handle} Ort ${handle}`);
    add(namesakes, 'Hauptstraße 5, 10115 Berlin');
    // Number 15 instead of 5 may be a slip of one digit, or a house further down the street.
    add(namesakes + 1, 'Hauptstraße 15, 10115 Berlin');
    return index.evidenceBetween(namesakes, namesakes + 1);
  };
  // With nobody else of that name the two are joined, but reviewers are asked. Other parts of the
  // evidence are not compared here.
  expect(evidenceAmong(0)).toMatchObject({ isEnough: true, isDoubtful: true });
  // With four hundred namesakes, two of them in one street are as likely as a wrong house number,
  // and the evidence no longer suffices.
  expect(evidenceAmong(400).isEnough).toBe(false);
});

it('takes the number that three colleagues share for no one’s own', () => {
  const colleagues = ['Anna | Berger', 'Bernd | Vogt', 'Clara | Jung', 'Anna | Koch'];
  const index = people.createIndex(alone);
  // Four records with one number. The first and the last also share the first name, so that they
  // could pass for one Anna whose surname has changed.
  for (const [handle, name] of colleagues.entries()) index.add(handle, people.values(person(`${name} ||| 089 50000`)));
  // Not only is the evidence too weak: no partner is proposed at all. A number that several
  // different people have belongs to the office.
  expect(index.partnersOf(3).size).toBe(0);
});

it('takes names for no commoner because their bearers order often, until they are gone', () => {
  const index = people.createIndex(alone);
  // Four first names with three surnames make twelve whole names. Sixty customers go through them
  // in turn, so that each name has five bearers.
  const names = ['Anna', 'Jan', 'Eva', 'Tim'].flatMap((first) => ['Koch', 'Wolf', 'Lang'].map((last) => [first, last]));
  // The customer decides name and phone number, and the order gives each record a source ID of its
  // own. Two orders of one customer thus agree in all that tells who it is.
  const orderOf = (customer: number, number: number) => {
    const [firstName, lastName] = names[customer % names.length]!;
    const { id, ...rest } = person(`${firstName} | ${lastName} ||| 030 55${1000 + customer}`);
    return people.values({ ...rest, id, sourceID: `order ${number}` });
  };
  const add = (from: number, count: number) => {
    // The handle is also the number of the order, and its remainder by 60 is the customer: handle
    // 60 is the second order of customer 0.
    for (let at = from; at < from + count; at++) index.add(at, orderOf(at % 60, at));
  };
  add(0, 60);
  // Customers 0 and 12 are both Anna Koch, as 12 leaves no remainder by twelve names, but their
  // numbers are 551000 and 551012. Their points tell how common the index takes the name to be.
  const { points } = index.evidenceBetween(0, 12);
  // Fifty more orders for each of the sixty customers. There are many more records now, and not
  // one more person.
  add(60, 3000);
  // Two orders of customer 0, with the same name and number, are still found to be one.
  expect(index.evidenceBetween(0, 60).isEnough).toBe(true);
  // Exactly the same points as before: names are counted by their bearers and not by their
  // records.
  expect(index.evidenceBetween(0, 12).points).toBe(points);
  // Takes away all but the last sixty orders, one for each customer. This is how it stood after
  // the first sixty, only with other handles.
  for (let at = 0; at < 3000; at++) index.remove(at);
  // 3000 and 3012 are again the customers 0 and 12. Equal points show that removing takes back
  // just what adding has counted, also for bearers of whom a record remains.
  expect(index.evidenceBetween(3000, 3012).points).toBe(points);
});

it('takes what somebody says in dozens of letters for little commoner, until they are gone', () => {
  const index = people.createIndex(alone);
  const add = (handle: number, text: string) => index.add(handle, people.values(person(text)));
  // One Anna Berg who writes from a new address each time but keeps her number. With the pair
  // below she shares only the first name, so she can change its points only by making Anna
  // commoner.
  const letter = (at: number) => add(at + 2, `Anna | Berg ||| 089 50000 | Weg ${at}, Ulm`);
  add(0, 'Anna | Koch || koch@example.com');
  add(1, 'Anna | Koch || koch@example.com || Kiel');
  const pointsBetween = () => index.evidenceBetween(0, 1).points;
  const before = pointsBetween();
  for (let at = 0; at < 8; at++) letter(at);
  // Eight letters are the measure, and not none: a few may count a little, and only the hundreds
  // after them should add next to nothing.
  const few = pointsBetween();
  for (let at = 8; at < 400; at++) letter(at);
  // Within 0.05 of what it was with eight letters, although there are now fifty times as many.
  expect(pointsBetween()).toBeCloseTo(few, 1);
  // Twice over, since a count that is not quite taken back may go unnoticed after one round and
  // adds up in the next.
  for (const _time of [1, 2]) {
    for (let at = 0; at < 400; at++) index.remove(at + 2);
    // Exactly as before the first letter, while the comparison with letters allows for a small
    // difference. Nothing of somebody who is gone may be left in the counts.
    expect(pointsBetween()).toBe(before);
    for (let at = 0; at < 400; at++) letter(at);
    expect(pointsBetween()).toBeCloseTo(few, 1);
  }
});

it('finds by a rare name alone the one company that has it, once many are known', () => {
  const index = companies.createIndex(alone);
  const records = [
    'Zwerbach Antriebe AG',
    'Zwerbach Antriebe AG || Ring 7, 50667 Köln',
    'Zwerbach Antriebe AG || Weg 2, Ulm',
  ];
  const add = (handle: number, text: string) => index.add(handle, companies.values(company(text)));
  add(0, records[0]!);
  add(1, records[1]!);
  // Only two records are known, and so nothing shows that the name is rare. One has an address and
  // the other has none, which leaves the name as all they share.
  expect(index.evidenceBetween(0, 1).isEnough).toBe(false);
  // Almost three thousand shops, none of them with a word of the name in question. Handle 2 is
  // left free for the second company below.
  for (let at = 3; at < 3000; at++) add(at, `Laden ${at} GmbH || Gasse ${at}, Bremen`);
  // The same two records now suffice, because among so many companies nobody else has the name.
  expect(index.evidenceBetween(0, 1).isEnough).toBe(true);
  add(2, records[2]!);
  // Another address under the same name, and the record without one may mean either. It is then
  // joined by its name with neither, although the name is hardly less rare than before.
  expect(index.evidenceBetween(0, 1).isEnough).toBe(false);
});
