/*
 * Pins how the records of one entity are joined into one: plain fields are elected by votes,
 * `recordedAt` by the latest time, and an address as a block from a single record. Small partial
 * objects go through `golden`, which casts them to records. Where one record would do, an empty
 * `{}` often stands beside it, since a lone record is returned as it is, without any election. The
 * last test follows the result into the JSON that people see.
 */
import { describe, expect, it } from 'vitest';
import { computeGoldenRecord, entitySources, goldenRecordJson } from './golden-record.ts';
import type { Record } from './record-fields.ts';
import { annaCrm, annaNewsletter, annaShop } from './test-records.ts';
import { getUseCaseConfig, type SchemaConfig } from './use-cases.ts';

const person = getUseCaseConfig('person');
const anna = [annaCrm, annaShop, annaNewsletter];
const golden = (records: object[], config: SchemaConfig = person) => computeGoldenRecord(records as Record[], config);

it('joins the records of a person', () => {
  // `source` is elected like other plain fields: three sources with one vote each, so the first
  // record's `crm` wins. The address still comes from the shop record, so `source` doesn't tell
  // where a block is from.
  expect(computeGoldenRecord(anna, person)).toEqual({
    firstName: 'Anna',
    lastName: 'Berg',
    dateOfBirth: '1980-03-04',
    email: 'Anna.Berg@example.com',
    phone: '040 123456',
    source: 'crm',
    sourceID: '1001',
    recordedAt: '2024-05-01T10:00:00Z',
    address: annaShop.address,
    normalized: {
      firstName: 'anna',
      lastName: 'berg',
      dateOfBirth: '1980-03-04',
      email: 'anna.berg@example.com',
      phone: '+4940123456',
      address: { postalCode: '10115', city: 'berlin' },
    },
  });
});

it('is empty for no records and the record itself for one', () => {
  expect([computeGoldenRecord([], person), computeGoldenRecord(undefined, person)]).toEqual([{}, {}]);
  // `toBe`, not `toEqual`: the caller gets the very object it passed in, so changing the result
  // would change the record.
  expect(computeGoldenRecord([annaCrm], person)).toBe(annaCrm);
});

describe('a value', () => {
  const name = (value: string, copy?: string) => ({ firstName: value, normalized: { firstName: copy } });
  // The `lat` must not bring an address into the result, since text fields alone decide whether a
  // record has one.
  const placeholder = { firstName: 'n/a', normalized: { firstName: null, address: { lat: 50.7 } } };

  // Votes are counted on trimmed text, but the first record of the winning value gives its text
  // untouched: B, " A ", A makes two votes for A and yields " A ". Placeholders get no vote in the
  // first round, so one "Anna" beats two "n/a"; the second round, which counts them, runs only if
  // the first elects nobody.
  it.each([
    ['wins by votes', [name('A'), name('B'), name('B')], { firstName: 'B' }],
    ['wins by place when the votes are equal', [name('A'), name('B')], { firstName: 'A' }],
    ['keeps the blanks that did not count', [name('B'), name(' A '), name('A')], { firstName: ' A ' }],
    ['is left out when no record has one', [name(''), name('  ')], {}],
    ['may be known by its copy alone', [name('', 'anna'), name('')], { normalized: { firstName: 'anna' } }],
    [
      'is never a placeholder that the engine left out while a record has a real one',
      [placeholder, placeholder, name('Anna', 'anna')],
      { firstName: 'Anna', normalized: { firstName: 'anna' } },
    ],
    ['is a placeholder when no record knows better', [placeholder, { lastName: '' }], { firstName: 'n/a' }],
  ])('%s', (_case, records, expected) => {
    expect(golden(records)).toEqual(expected);
  });
});

// If 31 February rolled over into March, it would beat 15 February, so it must count as
// unreadable. 01:00+01:00 and 00:00Z are the same instant, and the stable sort keeps the first.
it.each([
  ['the newest readable time', ['2024-01-01', 'yesterday', undefined, '2024-03-01', '2024-02-01'], '2024-03-01'],
  ['the first text of equal times', ['2024-01-01T01:00+01:00', '2024-01-01T00:00Z'], '2024-01-01T01:00+01:00'],
  ['the real calendar', ['2024-02-15', '2024-02-31'], '2024-02-15'],
  ['nothing when no text is a date', ['01/02/2024', ''], undefined],
])('was recorded at %s', (_case, texts, expected) => {
  expect(golden(texts.map((recordedAt) => ({ recordedAt }))).recordedAt).toBe(expected);
});

describe('an address comes whole from', () => {
  const full = { street: 'Am Markt', houseNumber: '1', postalCode: '53111', city: 'Bonn', country: 'DE' };
  const bonn = { city: 'Bonn', lat: 50.7, lng: 7.1 };
  const ulm = { city: 'Ulm' };
  const cleaned = (address: object, city: string | null, recordedAt: string) => ({
    address,
    recordedAt,
    normalized: { firstName: 'anna', address: { city } },
  });
  const unknown = cleaned({ street: 'n/a', city: 'n/a' }, null, '2021');

  // Any dated candidate beats the undated ones. Coordinates don't count towards fullness, so
  // `bonn` has one text against five in `full` and loses despite its two votes. A placeholder city
  // is deleted, never filled with Ulm from the other record, as that would mix two addresses.
  it.each([
    ['a dated record before a fuller one', [{ address: full }, { address: ulm, recordedAt: '2020' }], ulm],
    [
      'the newest record',
      [
        { address: full, recordedAt: '2020' },
        { address: ulm, recordedAt: '2021' },
      ],
      ulm,
    ],
    [
      'the fuller of two records of one time',
      [
        { address: ulm, recordedAt: '2020' },
        { address: full, recordedAt: '2020' },
      ],
      full,
    ],
    ['the fullest undated record', [{ address: bonn }, { address: bonn }, { address: full }], full],
    ['the first of the commonest', [{ address: ulm }, { address: bonn }, { address: { city: ' BONN' } }], bonn],
    ['an older record when the newest has placeholders only', [cleaned(ulm, 'ulm', '2020'), unknown], ulm],
    [
      'the newest record, without a placeholder in it that others know better',
      [
        cleaned(ulm, 'ulm', '2020'),
        {
          ...unknown,
          address: { ...full, city: 'n/a' },
          normalized: { address: { street: 'Am Markt', houseNumber: '1', postalCode: '53111', country: 'DE' } },
        },
      ],
      { street: 'Am Markt', houseNumber: '1', postalCode: '53111', country: 'DE' },
    ],
    ['a record of placeholders when there is no other', [unknown, {}], unknown.address],
    ['no record that has only coordinates', [{ address: { lat: 1, lng: 2 }, recordedAt: '2020' }, {}], undefined],
  ])('%s', (_case, records, address) => {
    expect(golden(records).address).toEqual(address);
  });

  it('its record as a copy', () => {
    // Placeholders are deleted from the elected block, which would damage the source record if the
    // block were shared.
    expect(golden([{ address: ulm }, {}]).address).not.toBe(ulm);
  });
});

it('takes the lists of a foreign schema as text where they are a field and whole where they are a block', () => {
  const schema: SchemaConfig = {
    id: 'custom',
    label: 'Custom',
    summaryFields: [],
    fields: [
      { id: 'tags', label: 'Tags', type: 'text', list: true },
      { id: 'ids.value', label: 'Value', type: 'text' },
    ],
  };
  const ids = [{ value: 'A' }, { value: 'B' }];
  expect(golden([{ tags: ['x', 'y'], ids }, {}], schema)).toEqual({ tags: 'x, y', ids });
});

it('is shown as one nested object of its fields and sources', () => {
  expect(entitySources([...anna, annaCrm, { ...annaCrm, source: '' }])).toEqual(['crm', 'shop', 'newsletter']);
  // Comparing strings also pins the order of the keys, which `toEqual` would ignore.
  expect(JSON.stringify(goldenRecordJson(computeGoldenRecord(anna, person), person, ['crm', 'shop']))).toBe(
    JSON.stringify({
      firstName: 'Anna',
      lastName: 'Berg',
      dateOfBirth: '1980-03-04',
      email: 'anna.berg@example.com',
      phone: '+4940123456',
      address: { postalCode: '10115', city: 'berlin' },
      sources: ['crm', 'shop'],
    }),
  );
  expect(goldenRecordJson({}, person, [])).toEqual({});
});
