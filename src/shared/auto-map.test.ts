/*
 * Checks how `autoMap` turns headers into targets and how `templateForColumns` picks a saved
 * mapping. The use cases "person" and "company" serve as schemas, and small field lists made on
 * the spot stand for instances that name their fields differently. Whole names are looked for
 * where a test passes `fullName`, and plurals depend on the cells given as `samples`. Each call
 * stands alone, so the tests share nothing but the two schemas.
 */
import { describe, expect, it } from 'vitest';
import { autoMap, templateForColumns } from './auto-map.ts';
import type { ColumnMapping } from './ipc-contracts/common.ts';
import { getUseCaseConfig } from './use-cases.ts';

const person = getUseCaseConfig('person');
const company = getUseCaseConfig('company');

describe('autoMap', () => {
  it.each([
    ['E-Mail', 'email'],
    ['e_mail', 'email'],
    ['EMAIL', 'email'],
    [' email', ''],
    ['FirstName', 'firstName'],
    ['street', 'address.street'],
    ['address', 'address.street'],
    ['address.city', 'address.city'],
    ['House Number', 'address.houseNumber'],
    ['Name', ''],
    ['constructor', ''],
  ])('maps %j to %j', (column, target) => {
    // A space at the start counts: " email" normalises to "_email", which is no name of the field,
    // while "E-Mail" and "e_mail" both become "e_mail".
    expect(autoMap([column], person)).toEqual({ [column]: target });
  });

  it('prefers an alias of any field to the name of an earlier one', () => {
    const fields = [
      { id: 'contact', label: 'Contact', type: 'text' },
      { id: 'mail', label: 'Mail', type: 'text', csvAliases: ['contact'] },
    ] as const;
    // The aliases of all fields are tried before any id or label, so the second field wins
    // although "contact" is the id of the first.
    expect(autoMap(['contact'], { fields })).toEqual({ contact: 'mail' });
  });

  it.each([
    ['Ort', 'home.city'],
    ['Telefon', 'phone'],
    ['Vorname', 'name.given'],
    ['last_name', 'surname'],
    ['Firma', ''],
  ])('knows the fields of an instance by their usual names: %s', (column, target) => {
    const labels = { mobile: 'Mobile', phone: 'Phone', 'home.city': 'City', 'name.given': 'Given', surname: 'Surname' };
    // "name" stands first, so a lookup that gave it the aliases of a first or last name would take
    // "Vorname" from "name.given".
    const fields = Object.entries({ name: 'Name', ...labels }).map(
      ([id, label]) => ({ id, label, type: 'text' }) as const,
    );
    expect(autoMap([column], { fields })).toEqual({ [column]: target });
  });

  it('finds whole names only where it is asked to and the schema has both parts', () => {
    expect(autoMap(['Full Name'], person, { fullName: true })).toEqual({ 'Full Name': '__fullName' });
    // A company lacks the two parts, so "Name" is looked up like any other header.
    expect(autoMap(['Name'], company, { fullName: true })).toEqual({ Name: 'companyName' });
  });

  it('keeps the person to ask for out of the name of the company', () => {
    // On its own "Name" would map to `companyName`, but "Company" already holds that target.
    expect(autoMap(['Company', 'Name'], company)).toEqual({ Company: 'companyName', Name: '' });
  });

  it.each([
    ['Vorname', { Name: 'lastName', Vorname: 'firstName' }],
    ['Surname', { Name: 'firstName', Surname: 'lastName' }],
    ['Vorname,Nachname', { Name: '', Vorname: 'firstName', Nachname: 'lastName' }],
    ['Ort', { Name: '__fullName', Ort: 'address.city' }],
  ])('takes "Name" beside %s for what is missing', (others, mapping) => {
    expect(autoMap(['Name', ...others.split(',')], person, { fullName: true })).toEqual(mapping);
  });

  it('takes "Name" for the last name also where an instance calls it otherwise', () => {
    const fieldsOf = (...ids: string[]) => ids.map((id) => ({ id, label: id, type: 'text' }) as const);
    const mapped = (columns: string[], ...ids: string[]) =>
      Object.values(autoMap(columns, { fields: fieldsOf(...ids) }, { fullName: true }));
    expect(mapped(['Vorname', 'Name'], 'name.given', 'name.family')).toEqual(['name.given', 'name.family']);
    // Both parts are missing here and the ids aren't the usual ones, so "Name" can be neither a
    // part nor `__fullName`.
    expect(mapped(['Name'], 'name.given', 'name.family')).toEqual(['']);
    expect(mapped(['Full Name', 'surname'], 'name.given', 'surname', 'full_name')).toEqual(['full_name', 'surname']);
  });

  it.each([
    ['countries', ['DE', 'AT'], 'address.country'],
    ['countries', [], 'address.country'],
    ['countries', ['DE', 'DE;AT'], ''],
    ['addresses', ['Main St 1, Ulm'], ''],
    ['Emails', ['a@example.com'], 'email'],
    ['countries', undefined, ''],
    ['status', ['new'], ''],
  ])('maps the plural %j with the cells %j to %j', (column, cells, target) => {
    // An empty list of cells passes, since nothing in it packs several values; without samples the
    // plural stays unmapped.
    expect(autoMap([column], person, { samples: cells && { [column]: cells } })).toEqual({ [column]: target });
  });

  it('keeps a column of any name', () => {
    // Compared as entries, because `__proto__` in an object literal would set the prototype
    // instead of a key.
    expect(Object.entries(autoMap(['__proto__', 'email'], person))).toEqual([
      ['__proto__', ''],
      ['email', 'email'],
    ]);
  });
});

it('picks the template of exactly these columns', () => {
  const templates: { name: string; columnMapping: ColumnMapping }[] = [
    { name: 'fewer', columnMapping: { id: 'sourceID' } },
    { name: 'more', columnMapping: { id: 'sourceID', mail: 'email', town: '' } },
    { name: 'same', columnMapping: { mail: 'email', id: 'sourceID' } },
  ];
  // "id" given twice counts once, and the order of the columns doesn't matter.
  expect(templateForColumns(templates, ['id', 'mail', 'id'])?.name).toBe('same');
  expect(templateForColumns(templates, ['id', 'town'])).toBeUndefined();
});
