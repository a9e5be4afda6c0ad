/*
 * Pins down what the record reader keeps, drops and refuses, and the exact words of its refusals.
 * Most cases change one member of a record that is otherwise valid, so that a message can come
 * only from that member.
 */
import { describe, expect, it } from 'vitest';
import { EngineError } from '../engine.ts';
import { checkRecordIDs, type RecordInput, recordReader } from './record-input.ts';

/**
 * "n/a" is the one placeholder known to this reader.
 */
const people = recordReader('person', (text) => text === 'n/a');
const record = (given: object): RecordInput => ({ id: 'a', source: 'crm', address: {}, ...given });

it('keeps what was given and leaves out what is blank', () => {
  // Blanks around a name stay, whereas a text of blanks only, null and an empty time drop out.
  const given = { id: 'a', source: 'crm', firstName: ' Ann ', lastName: ' ', email: null, recordedAt: '' };
  // The latitude is a text with a decimal comma and becomes the number 50.7.
  const address = { city: 'Bonn', street: '', lat: '50,7', lng: 7.1 };
  expect(people.records([record({ ...given, address })])).toEqual([
    { id: 'a', source: 'crm', firstName: ' Ann ', address: { city: 'Bonn', lat: 50.7, lng: 7.1 } },
  ]);
  // A placeholder and a blank count as no coordinate, not as a wrong one.
  expect(people.records([record({ address: { lat: 'n/a', lng: ' ' } })])[0]?.address).toEqual({});
  // A company without an address gets none; a person would get an empty one.
  expect(recordReader('company', () => false).records([{ id: 'a', source: 'crm' }])).toEqual([
    { id: 'a', source: 'crm' },
  ]);
});

describe('refuses', () => {
  it.each<[string, object]>([
    ['input.records[0].id: is blank', { id: ' ' }],
    ['input.records[0].id: is longer than 200 characters', { id: 'x'.repeat(201) }],
    ['input.records[0].id: "a:1" has a colon', { id: 'a:1' }],
    ['input.records[0].id: "a\\n" has a control character', { id: 'a\n' }],
    ['input.records[0].source: is blank', { source: ' ' }],
    ['input.records[0].lastName: is longer than 10,000 characters', { lastName: 'x'.repeat(10_001) }],
    ['input.records[0].address.city: is longer than 10,000 characters', { address: { city: 'x'.repeat(10_001) } }],
    ['input.records[0].address.lat: "abc" is no number from -90 to 90', { address: { lat: 'abc' } }],
    ['input.records[0].address.lat: 90.1 is no number from -90 to 90', { address: { lat: 90.1 } }],
    ['input.records[0].address.lng: "0x10" is no number from -180 to 180', { address: { lng: '0x10' } }],
    ['input.records[0].address.lng: true is no number from -180 to 180', { address: { lng: true } }],
    [
      'input.records[0].recordedAt: "2026-02-30T10:00:00Z" is no time like 2026-12-30T04:29:04Z',
      { recordedAt: '2026-02-30T10:00:00Z' },
    ],
    ['input.records[0].recordedAt: "2026-02-03" is no time like 2026-12-30T04:29:04Z', { recordedAt: '2026-02-03' }],
  ])('%s', (message, given) => {
    // An error object is compared by its whole message, a text given to `toThrow` only as a part
    // of it.
    expect(() => people.records([record(given)])).toThrow(new EngineError(message));
  });

  it('too few, too many and repeated records', () => {
    // One more than a request may hold.
    const ids = Array.from({ length: 1_001 }, (_, index) => `r${index}`);
    expect(() => people.records([])).toThrow('input.records: 0 given, 1 to 1,000 are accepted');
    expect(() => people.records(ids.map((id) => record({ id })))).toThrow('input.records: 1,001 given');
    expect(() => people.records([record({}), record({})])).toThrow(
      'input.records[1].id: "a" stands twice in the request',
    );
    expect(() => checkRecordIDs(['b', 'b'], 'input.recordIDs')).toThrow('input.recordIDs[1]: "b" stands twice');
  });
});

// Lower-case "t", fractions, an offset and a leap second are accepted, and the text comes back
// unchanged.
it.each(['2026-12-30T04:29:04Z', '2026-12-30t04:29:04.123456+05:30', '1990-12-31T23:59:60Z'])(
  'knows %s as a time',
  (recordedAt) => {
    expect(people.records([record({ recordedAt })])[0]?.recordedAt).toBe(recordedAt);
  },
);
