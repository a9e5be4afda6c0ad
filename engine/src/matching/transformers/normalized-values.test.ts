/*
 * Checks what the shipped rules make of raw field texts, in two views: normalized gives the copy
 * that users read, values the lists of texts that matching compares. Records are built from a
 * small base plus the fields under test, while both rule sets are loaded once and shared. Dates
 * are also read directly through readingsOfDate, which can show several readings.
 */
import { expect, it } from 'vitest';
import type { Address, NormalizedContent } from '../../record.ts';
import { shippedRules } from '../test-records.ts';
import { readingsOfDate } from './date.ts';

const people = await shippedRules('person');
const companies = await shippedRules('company');
const source = { id: 'a', source: 'test' };

// The words of a name are joined again with one blank and put in lower case, but keep accents and
// hyphens. Where a column holds nothing but titles, as in Frau Dr., its key is missing from the
// copy.
it.each<[firstName: string, lastName: string, copy: NormalizedContent]>([
  ['  Anna  Maria ', 'BERGER', { firstName: 'anna maria', lastName: 'berger' }],
  ['Dr. Jörg', 'Müller-Lüdenscheidt', { firstName: 'jörg', lastName: 'müller-lüdenscheidt' }],
  ['Prof. Dr. phil. Phil', 'Berger', { firstName: 'phil', lastName: 'berger' }],
  ['Dott.ssa Maria', 'Rossi, Ph.D.', { firstName: 'maria', lastName: 'rossi' }],
  ['Frau Dr.', 'Berger', { lastName: 'berger' }],
  ['Reverend', 'Berger', { lastName: 'berger' }],
  ['Md', 'Rahman', { firstName: 'md', lastName: 'rahman' }],
  ['Mr.', 'Smith, John', { firstName: 'john', lastName: 'smith' }],
  ['', 'John Smith, Jr.', { firstName: 'john', lastName: 'smith' }],
  ['', 'Berger, Anna', { firstName: 'anna', lastName: 'berger' }],
  ['Anna van den Berg', '', { firstName: 'anna', lastName: 'van den berg' }],
  ['', 'von der Heide', { lastName: 'von der heide' }],
  ['', 'García López', { lastName: 'garcía lópez' }],
  ['', 'M. Robert', { firstName: 'm.', lastName: 'robert' }],
  ['BERGER Anna', '', { firstName: 'anna', lastName: 'berger' }],
  ['', 'Berger Anna', { firstName: 'anna', lastName: 'berger' }],
  ['n/a', 'Unknown', {}],
])('shows the name "%s" "%s" in lower case, without titles', (firstName, lastName, copy) => {
  expect(people.normalized({ ...source, firstName, lastName })).toEqual(copy);
});

// Dr is Drive at the end of 100 Plaza Dr but stays as it is in rue du Dr Roux. A country that
// isn't known, such as Atlantis, is kept as written, and lat passes through beside the street.
it.each<[written: Address, copy: Address]>([
  [
    { street: 'HAUPTSTR. 12a', city: 'FRANKFURT AM MAIN' },
    { street: 'Hauptstraße', houseNumber: '12a', city: 'Frankfurt am Main' },
  ],
  [
    { street: '12 rue de la Paix', country: 'France' },
    { street: 'Rue de la Paix', houseNumber: '12', country: 'FR' },
  ],
  [
    { street: '350 5th Ave Apt 7', postalCode: '10118-0110' },
    { street: '5th Avenue', houseNumber: '350', postalCode: '10118-0110' },
  ],
  [
    { street: '3rd Floor, 350 3rd Ave', city: 'D-50667 Köln' },
    { street: '3rd Avenue', houseNumber: '350', postalCode: '50667', city: 'Köln' },
  ],
  [
    { street: 'C/ Mayor, nº 12, 3º B, 28013 Madrid' },
    { street: 'Calle Mayor', houseNumber: '12', postalCode: '28013', city: 'Madrid' },
  ],
  [{ street: 'No. 22, Dalin Rd.,' }, { street: 'Dalin Road', houseNumber: '22' }],
  [{ street: 'Dr.-Karl-Renner-Ring 3' }, { street: 'Dr.-Karl-Renner-Ring', houseNumber: '3' }],
  [{ street: '12 rue du Dr Roux' }, { street: 'Rue du Dr Roux', houseNumber: '12' }],
  [{ street: '100 Plaza Dr' }, { street: 'Plaza Drive', houseNumber: '100' }],
  [
    { street: 'Am Markt', houseNumber: '3', lat: 52.5 },
    { street: 'Am Markt', houseNumber: '3', lat: 52.5 },
  ],
  [{ country: 'Atlantis' }, { country: 'Atlantis' }],
])('writes out the address %o', (address, copy) => {
  expect(people.normalized({ ...source, address })).toEqual({ address: copy });
});

// What has no single reading stays as written: 14.3.1980 has one, 03/04/1980 two. A leading 0049
// becomes a plus sign and is parsed, whereas 030 1234567 has neither country nor prefix, so
// parsePhone gives up and the text remains.
it.each<[field: string, written: string, copy: string]>([
  ['dateOfBirth', '14.3.1980', '1980-03-14'],
  ['dateOfBirth', '03/04/1980', '03/04/1980'],
  ['dateOfBirth', 'spring 1980', 'spring 1980'],
  ['email', 'Anna <ANNA@Example.com>', 'anna@example.com'],
  ['phone', '0049 (0)30 1234567', '+49301234567'],
  ['phone', '030 1234567', '030 1234567'],
])('shows the %s "%s" as "%s"', (field, written, copy) => {
  expect(people.normalized({ ...source, [field]: written })).toEqual({ [field]: copy });
});

// 4.91711E+11 holds both a letter and digits, so leastOf alone doesn't rule it out as a name or
// street. 00 has no digit but zero and fails there.
it.each(['NaN', '(blank)', '#REF!', '#NV', '4.91711E+11', '0', '00', 'xxxxx', 'sin nombre', 'неизвестно', '未知'])(
  'takes "%s" for no value',
  (text) => {
    const address = { street: text, houseNumber: text, postalCode: text, city: text };
    const person = { ...source, firstName: text, lastName: text, phone: text, email: text, address };
    expect(Object.values(people.values(person)).flat()).toEqual([]);
    expect(companies.normalized({ ...source, companyName: text })).toEqual({});
  },
);

it('takes an ID with a hash for one', () => {
  expect(people.values({ ...source, sourceID: '#AB12' }).sourceRecordID).toEqual(['#AB12']);
});

// Nan differs from NaN only in its case, and Blank has no brackets, so a placeholder test that
// ignored such differences would lose names.
it.each(['Na', 'Nan', 'Blank', 'Wu', 'X.', 'Ø', 'Privat'])('takes "%s" for a name', (text) => {
  expect(people.normalized({ ...source, firstName: text })).toEqual({ firstName: text.toLowerCase() });
});

it('knows houses without a number', () => {
  const numbersOf = (houseNumber: string) => people.values({ ...source, address: { houseNumber } }).houseNumber;
  expect(['s/n', 'S.N.C.', 'bb', 'B', '12'].map(numbersOf)).toEqual([[], [], [], ['b'], ['12']]);
});

// SARL counts as a legal form in front of a name, AG in AG Weser doesn't; a bare A stays in the
// name, A.E. leaves it.
it.each([
  ['Berg Bau G.m.b.H. & Co. KG', 'berg bau', 'gmbh & co. kg'],
  ['SARL Dupont et Fils', 'dupont et fils', 'sarl'],
  ['Kowalski Spółka z o.o.', 'kowalski', 'sp zoo'],
  ['Acme, Inc.', 'acme', 'inc'],
  ['AG Weser', 'ag weser', undefined],
  ['Terra A', 'terra a', undefined],
  ['Terra A.E.', 'terra', 'ae'],
  ['Alpina GmbH (formerly Berg AG)', 'alpina gmbh (formerly berg ag)', 'gmbh'],
])('tells name and legal form of "%s" apart', (companyName, name, legalForm) => {
  expect(companies.normalized({ ...source, companyName })).toEqual({
    companyName: name,
    ...(legalForm && { legalForm }),
  });
});

// Matching cuts the same text further: comparable finds HRB followed by digits and gives HRB12345.
it('shows a registration number without blanks and signs, but with all letters', () => {
  const registrationNumber = 'Amtsgericht Köln, HRB 12 345';
  expect(companies.normalized({ ...source, registrationNumber })).toEqual({
    registrationNumber: 'AMTSGERICHTKÖLNHRB12345',
  });
});

// 03/04/1980 gives both readings, the one with the day first in front. 14 can't be a month, so
// 03/14/1980 has one; an impossible day or a bare year has none.
it.each([
  ['1980-03-14T00:00:00Z', ['1980-03-14']],
  ['19800314', ['1980-03-14']],
  ['14. März 1980', ['1980-03-14']],
  ['Mar 14, 1980', ['1980-03-14']],
  ['03/14/1980', ['1980-03-14']],
  ['03/04/1980', ['1980-04-03', '1980-03-04']],
  ['14.3.80', ['1980-03-14']],
  ['30.02.1980', []],
  ['1980', []],
])('reads the date "%s" as %j', (text, dates) => {
  expect(readingsOfDate(text)).toEqual(dates);
});

it('takes a few values from a cell that holds thousands', () => {
  const names = Array.from({ length: 2000 }, (_, number) => `name${number}`);
  const textsOf = (firstName: string) =>
    Object.values(people.values({ ...source, firstName, lastName: 'Berger' })).flat();
  // The three first names share the one last name, and pairs sorts the two words, so berger comes
  // before name2.
  expect(textsOf(names.slice(0, 3).join('; '))).toContain('berger name2');
  expect(textsOf(names.join('; ')).length).toBeLessThan(100);
  // Without a separator valuesOfCell can't cut the cell to 16 values, so the limit of eight words
  // in the name transformer has to hold.
  expect(textsOf(names.join(' ')).length).toBeLessThan(100);
});
