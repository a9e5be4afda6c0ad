/*
 * Checks how a row of a file becomes a record that an instance accepts. The row is converted with
 * a schema derived from a schema text, and the result is then held against the RecordInput type of
 * that same text, so GraphQL's own validation backs up the expected values. Dates need an earlier
 * step: their order is worked out from all rows together, and each row is rewritten with its year
 * first before it is converted.
 */
import { buildSchema, type GraphQLInputObjectType, printSchema, validateInputValue } from 'graphql';
import { describe, expect, it } from 'vitest';
import { schemaOf } from '../../engine/src/server/schema.ts';
import { dateOrdersOf, withYearsFirst } from './date-orders.ts';
import { toInstanceRecord } from './external-record.ts';
import { derive } from './external-schema/test-instance.ts';

/** What an instance has to say against a record. */
function refusals(schemaText: string, record: object): string[] {
  const type = buildSchema(schemaText).getType('RecordInput') as GraphQLInputObjectType;
  const messages: string[] = [];
  // Each error goes to the callback and isn't thrown, so an empty list means that the record was
  // accepted.
  validateInputValue(record, type, (error) => messages.push(error.message));
  return messages;
}

/**
 * The required members drive the expected records: place and its geo must be there even if the row
 * has neither, while home may be absent but needs a street once it is given. The member onlyRead
 * is in Record but not in RecordInput.
 */
const OLDER = `
  scalar Time
  scalar Date
  type Query { record: Record }
  type Record { id: ID! data_source: String recorded: Time vip: Boolean age: Int born: Date tags: [String] onlyRead: Int place: Place }
  enum Gender { FEMALE NOT_KNOWN }
  type Place { city: String }
  input RecordInput { id: ID! data_source: String! recorded: Time vip: Boolean age: Int born: Date tags: [String!]! gender: Gender roles: [Gender!] place: PlaceInput! }
  input PlaceInput { city: String geo: GeoInput! home: HomeInput }
  input GeoInput { lat: Float }
  input HomeInput { street: StreetInput! }
  input StreetInput { name: String }
`;

describe('a row of a file', () => {
  const older = derive(OLDER, { source: 'data_source', recordedAt: 'recorded' });

  it('is written as the instance declares its members', () => {
    const row = {
      id: 'a:1',
      vip: 'Yes',
      age: '41',
      born: 'Feb 1, 1980',
      tags: 'new',
      gender: 'not known',
      roles: ['Female', 'FEMALE'],
      recordedAt: '2024-05-01T10:30Z',
    };
    // The row has no source, so the name passed here fills data_source. In the next test the row's
    // own "crm" wins over it.
    const record = toInstanceRecord(row, 'people', older);
    expect(record).toEqual({
      id: 'a%3A1',
      data_source: 'people',
      vip: true,
      age: 41,
      born: '1980-02-01',
      tags: ['new'],
      gender: 'NOT_KNOWN',
      roles: ['FEMALE', 'FEMALE'],
      recorded: '2024-05-01T10:30:00.000Z',
      place: { geo: {} },
    });
    expect(refusals(OLDER, record)).toEqual([]);
  });

  it('keeps what can’t be expressed, for the instance to name it, but no unreadable time', () => {
    const row = { age: 'forty', vip: 'maybe', recordedAt: 'lately', source: 'crm', place: { home: {} } };
    const record = toInstanceRecord(row, 'people', older);
    expect(record).toMatchObject({ age: 'forty', vip: 'maybe', data_source: 'crm', place: { home: { street: {} } } });
    expect(record).not.toHaveProperty('recorded');
    // Nothing else is refused: recorded may be absent, and the required tags, geo and street were
    // filled in.
    expect(refusals(OLDER, record)).toEqual([expect.stringContaining('"maybe"'), expect.stringContaining('"forty"')]);
  });

  // One date can settle a whole column: 13/02/1990 has no month 13, so 3/2/1990 beside it is 3
  // February. Where 13/02 and 02/13 contradict each other, each is still read in the one way it
  // can be, but 03/02/1990 stays as written.
  it.each([
    ['day first', ['13/02/1990', '3/2/1990 10:30', '1.2.1990'], ['1990-02-13', '1990-02-03', '1990-02-01']],
    ['month first', ['02-13-1990', '03-02-1990'], ['1990-02-13', '1990-03-02']],
    ['by no rule', ['13/02/1990', '02/13/1990', '03/02/1990'], ['1990-02-13', '1990-02-13', '03/02/1990']],
    ['in a way that may be either', ['03/02/1990', '31/31/1990', ''], ['03/02/1990', '31/31/1990', '']],
  ])('has dates that its column writes %s', async (_order, written, expected) => {
    const rows = written.map((born) => ({ born }));
    // The orders have to be known before the first row is converted, since a row with 03/02/1990
    // alone can't tell its own.
    const orders = await dateOrdersOf(rows, older.input);
    expect(rows.map((row) => toInstanceRecord(withYearsFirst(row, orders), 'people', older).born)).toEqual(expected);
  });

  it('can bring what the instance takes, and nothing that it only shows', () => {
    const ids = older.input.fields.map(({ id }) => id);
    expect(ids).toContain('place.home.street.name');
    // The source goes by this id although the instance calls the member data_source, as the roles
    // given to derive map one to the other.
    expect(ids).toContain('source');
    expect(ids).not.toContain('onlyRead');
  });

  it('needs no address for an engine of ours that runs elsewhere', () => {
    const person = printSchema(schemaOf('person'));
    expect(refusals(person, toInstanceRecord({ lastName: 'Berg' }, undefined, derive(person)))).toEqual([]);
  });
});
