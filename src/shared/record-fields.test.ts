/*
 * Checks how values are read from records by dotted path, written back, and turned into text for
 * people and prompts. Reading and writing are tested on bare objects first. The later groups build
 * on them: the choice between normalised copy and delivered value, then capitals, summaries and
 * dates. The date tests change the time zone and the formatter's locale, which are shared state,
 * and put them back.
 */
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { setFormatterLocale } from './format.ts';
import {
  capitalizeName,
  formatFieldValue,
  getDisplayFieldValue,
  getFieldValue,
  getPreferredFieldValue,
  nestFields,
  normalizedColumnId,
  promptValue,
  setNestedPath,
  summarize,
} from './record-fields.ts';
import { annaCrm, annaNewsletter, annaShop } from './test-records.ts';
import { type FieldType, getUseCaseConfig, type SchemaConfig } from './use-cases.ts';

const person = getUseCaseConfig('person');

describe('getFieldValue', () => {
  // A list hands the same path step to each element, so 'ids.value' reads 'A', nothing and 'B',
  // and gives 'A, B'. For the same reason 'tags.0' finds nothing: it asks the text 'x' for a
  // member '0'.
  it.each([
    ['a nested text', { address: { city: 'Hamburg' } }, 'address.city', 'Hamburg'],
    ['a missing block', {}, 'address.city', ''],
    ['null', { email: null }, 'email', ''],
    ['blanks', { email: '  ' }, 'email', '  '],
    ['a number', { address: { lat: 52.52 } }, 'address.lat', '52.52'],
    ['zero', { count: 0 }, 'count', '0'],
    ['false', { active: false }, 'active', 'false'],
    ['a path through a text', { address: 'Main St 1' }, 'address.length', ''],
    ['a list of objects', { ids: [{ value: 'A' }, { other: 1 }, { value: 'B' }] }, 'ids.value', 'A, B'],
    ['a list of texts', { tags: ['x', '', 'y'] }, 'tags', 'x, y'],
    ['lists in lists', { tags: [['x'], [['y', null], 'z']] }, 'tags', 'x, y, z'],
    ['an empty list', { tags: [] }, 'tags', ''],
    ['a position in a list', { tags: ['x'] }, 'tags.0', ''],
    ['an object', { address: { city: 'Bonn', lat: 1 } }, 'address', '{"city":"Bonn","lat":1}'],
    ['what every object inherits', {}, 'constructor.name', ''],
  ])('reads %s', (_case, record, fieldId, text) => {
    expect(getFieldValue(record, fieldId)).toBe(text);
  });
});

describe('setNestedPath', () => {
  it.each([
    ['makes the block', {}, { address: { city: 'Bonn' } }],
    ['keeps the other members', { address: { street: 'Am Markt' } }, { address: { street: 'Am Markt', city: 'Bonn' } }],
    ['replaces a text', { address: 'Am Markt 1' }, { address: { city: 'Bonn' } }],
    ['replaces a list', { address: ['Am Markt 1'] }, { address: { city: 'Bonn' } }],
  ])('%s', (_case, target, expected) => {
    // The target is changed in place and nothing is returned.
    setNestedPath(target, 'address.city', 'Bonn');
    expect(target).toEqual(expected);
  });

  // The whole path is checked before the first write, so the third path does not even leave an
  // empty `a` behind.
  it.each(['__proto__.polluted', 'constructor.prototype.polluted', 'a.__proto__.polluted'])('skips %s', (path) => {
    const target = {};
    setNestedPath(target, path, true);
    expect(target).toEqual({});
    // A fresh object would show a property that had landed on the prototype shared by all objects.
    expect({}).not.toHaveProperty('polluted');
  });

  // `toString` is found on every plain object by inheritance. Taking only own members as existing
  // blocks makes a new block here, instead of writing `x` onto the shared function.
  it('writes into the object, not into what it inherits', () => {
    const target: { toString?: unknown } = {};
    setNestedPath(target, 'toString.x', 1);
    expect(Object.hasOwn(target, 'toString')).toBe(true);
    expect(Object.prototype.toString).not.toHaveProperty('x');
  });
});

it('nests fields that are named by their dotted ids', () => {
  // The dotted street joins the block that already holds the city. The list is written as one
  // value, so the dotted name inside it stays as it is.
  const fields = { address: { city: 'Bonn' }, 'address.street': 'Am Markt', lastName: 'Berg', tags: [{ 'a.b': 1 }] };
  expect(nestFields(fields)).toEqual({
    address: { city: 'Bonn', street: 'Am Markt' },
    lastName: 'Berg',
    tags: [{ 'a.b': 1 }],
  });
});

describe('the values of a record', () => {
  // The email field lacks the `normalized` flag, so a copy in the record is not consulted. A field
  // missing from the schema, such as 'lastName', is read by its path alone.
  const schema: SchemaConfig = {
    id: 'custom',
    label: 'Custom',
    summaryFields: [],
    fields: [{ id: 'email', label: 'Email', type: 'text' }],
  };

  it.each([
    ['the normalised copy', annaCrm, person, 'phone', '+4940123456'],
    ['the delivered value without a copy', annaShop, person, 'phone', 'n/a'],
    ['the delivered value of a field that the engine does not normalise', annaCrm, schema, 'email', annaCrm.email],
    ['the delivered value of an unknown field', annaCrm, schema, 'lastName', 'Berg'],
  ])('prefer %s', (_case, record, config, fieldId, value) => {
    expect(getPreferredFieldValue(record, config, fieldId)).toBe(value);
  });

  it('stand in the column of the copy only where there is one', () => {
    expect(normalizedColumnId(person, 'email')).toBe('normalized.email');
    expect(normalizedColumnId(schema, 'email')).toBe('email');
  });

  it('are shown with names in title case and all else as compared', () => {
    expect(getDisplayFieldValue(annaNewsletter, person, 'lastName')).toBe('Berg-Lund');
    expect(getDisplayFieldValue(annaCrm, person, 'address.city')).toBe('hamburg');
    expect(summarize(annaCrm, person)).toBe('Anna Berg anna.berg@example.com 1980-03-04');
    // Empty texts are dropped before joining, so no stray blanks remain.
    expect(summarize({}, person)).toBe('');
  });

  // Only a letter at the start or after a blank, apostrophe or hyphen is raised. In '3rd' the r
  // follows a digit and stays small, and the capitals of 'VAN' are left alone.
  it.each([
    ["anne-marie o'neil", "Anne-Marie O'Neil"],
    ['VAN der berg', 'VAN Der Berg'],
    ['mcdonald', 'Mcdonald'],
    ['élodie  øster', 'Élodie  Øster'],
    ['3rd street', '3rd Street'],
  ])('capitalise "%s" as "%s"', (name, expected) => {
    expect(capitalizeName(name)).toBe(expected);
  });
});

describe('dates', () => {
  // The expected texts need a fixed zone: midnight UTC on 1 May is 2:00 in Berlin, which is on
  // summer time.
  beforeAll(() => vi.stubEnv('TZ', 'Europe/Berlin'));
  afterAll(() => vi.unstubAllEnvs());
  // The locale outlives a test, so without this reset the German one would carry over.
  afterEach(() => setFormatterLocale('en'));

  const show = (type: FieldType, value: string | null) =>
    formatFieldValue({ id: 'f', label: 'F', type }, value).replaceAll('\u202f', ' ');

  // Only a 'datetime' field is parsed, and a text that is no date, such as 'last week', comes back
  // as it was.
  it.each([
    ['datetime', '2024-05-01T00:00:00Z', 'May 1, 2024, 2:00 AM'],
    ['datetime', 'last week', 'last week'],
    ['datetime', null, ''],
    ['date', '2024-05-01', '2024-05-01'],
    ['text', '2024-05-01T00:00:00Z', '2024-05-01T00:00:00Z'],
  ] as const)('a %s field shows %s as "%s"', (type, value, text) => {
    expect(show(type, value)).toBe(text);
  });

  it('follow the language of the page, except in a prompt', () => {
    setFormatterLocale('de');
    // Half past midnight at +02:00 is 22:30 UTC on the day before. The display shows 1 May in the
    // local zone, while the prompt cuts the day from the UTC form and gives 30 April.
    const record = { recordedAt: '2024-05-01T00:30+02:00' };
    expect(getDisplayFieldValue(record, person, 'recordedAt')).toBe('01.05.2024, 00:30');
    expect(promptValue(record, person, 'recordedAt')).toBe('2024-04-30');
    expect(promptValue({ firstName: 'anna' }, person, 'firstName')).toBe('Anna');
  });
});
