/*
 * Measures how fast golden records are computed for the person use case. The rows, the entities
 * and the configuration are all made before the yield, so that run holds nothing but one
 * computeGoldenRecord call for each entity.
 */
import type { Benchmarks } from '../scripts/bench.ts';
import { computeGoldenRecord } from '../src/shared/golden-record.ts';
import type { Record } from '../src/shared/record-fields.ts';
import { getUseCaseConfig } from '../src/shared/use-cases.ts';
import { peopleRows } from './people-rows.ts';

const ENTITIES = 10_000;
const RECORDS_EACH = 5;

export const benchmarks: Benchmarks = function* () {
  const config = getUseCaseConfig('person');
  const records = peopleRows(ENTITIES * RECORDS_EACH).map(toRecord);
  // Cuts the flat list into neighbours of five: entity 0 gets records 0 to 4, entity 1 gets 5 to
  // 9.
  const entities = Array.from({ length: ENTITIES }, (_, at) =>
    records.slice(at * RECORDS_EACH, (at + 1) * RECORDS_EACH),
  );
  yield {
    name: 'golden records of 10,000 entities of 5 records',
    limitMs: 300,
    run: () => entities.map((entity) => computeGoldenRecord(entity, config)),
  };
};

function toRecord(row: { [column: string]: string }, at: number): Record {
  const { firstName, lastName, dateOfBirth, email, phone, street, city, postalCode, country, recordedAt } = row;
  const address = { street, houseNumber: null, city, postalCode, country, lat: null, lng: null };
  const values = { firstName, lastName, dateOfBirth, email, phone, address };
  // The reviver turns strings to lower case, also those within the address. Null and the address
  // object have no toLowerCase, so the ?? hands them on as they are.
  const normalized = JSON.parse(JSON.stringify(values), (_member, value) => value?.toLowerCase?.() ?? value);
  return { id: `record-${at}`, source: `source-${at % 3}`, sourceID: row.customer, recordedAt, ...values, normalized };
}
