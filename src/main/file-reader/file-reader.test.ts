/*
 * Runs the calls of the reading thread against real files, written to the user data folder just
 * before they are read. Several tests overwrite the same `people.csv`, so they must run one after
 * another, and each has to write what it expects to find. Together they cover profiling, the
 * limits on rows and records, broken lines, lasting ids, and files that change or disappear
 * between two calls.
 */
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { type FilterChip, newChipId } from '../../shared/column-profile.ts';
import { fileReader } from './file-reader.ts';

/**
 * The variable must be set before this module loads, since `join` throws on undefined.
 */
const folder = process.env.VANDREL_USER_DATA!;
const people = join(folder, 'people.csv');

const chip = (field: string, ...values: string[]): FilterChip => ({ id: newChipId(), field, op: '=', values });

it('profiles a file, and again when it has changed', async () => {
  writeFileSync(people, 'name,age\nAda ,36\nBob,41\nAda,\n');
  // The filter "ada" finds "Ada " and "Ada" but not Bob, so two of three rows are left, and the
  // two names count as one distinct value. The size is still that of the whole file, 29 bytes.
  // Without the given kind, `age` would be taken for whole numbers, as the second half shows.
  expect(await fileReader.ask('profileFile', people, [chip('name', 'ada')], { age: 'string' })).toEqual({
    filePath: people,
    columns: ['name', 'age'],
    preview: [
      { name: 'Ada ', age: '36' },
      { name: 'Ada', age: '' },
    ],
    totalRows: 2,
    truncatedAt100k: false,
    sizeBytes: 29,
    profiles: {
      name: expect.objectContaining({ kind: 'string', match: 'eq', total: 2, valid: 2, distinct: 1 }),
      age: expect.objectContaining({ kind: 'string', match: 'eq', total: 2, valid: 1, empty: 1 }),
    },
  });

  writeFileSync(people, 'name,age,city\nAda,36,Bern\n');
  const { columns, profiles } = await fileReader.ask('profileFile', people);
  expect(columns).toEqual(['name', 'age', 'city']);
  expect(profiles.age).toMatchObject({ kind: 'int', match: 'num' });
});

it('profiles the first 100,000 rows, and hands over all records', async () => {
  const rows = Array.from({ length: 100_001 }, (_, n) => `${n},name ${n}`);
  writeFileSync(people, `id,name\n${rows.join('\n')}`);
  expect(await fileReader.ask('profileFile', people)).toMatchObject({ totalRows: 100_000, truncatedAt100k: true });
  // Ten rows are asked for from 99,999 on, but the preview ends with the profiled 100,000: only
  // one is left, although the file has another.
  expect(await fileReader.ask('previewRows', people, [], 99_999, 10)).toEqual({
    rows: [{ id: '99999', name: 'name 99999' }],
    totalRows: 100_000,
  });
  const { records, totalRows } = await fileReader.ask('parseRecords', people, { id: 'sourceID', name: 'firstName' });
  expect(totalRows).toBe(100_001);
  expect(records).toHaveLength(100_001);
  expect(records.at(-1)).toEqual({ sourceID: '100000', firstName: 'name 100000' });
});

it('makes records of the rows that have any mapped value, and counts the broken ones', async () => {
  const file = join(folder, 'people.jsonl');
  writeFileSync(file, '{"Name":"Li, Ada","ort":"Bern"}\n{"x":1}\n{"Name":\n{"Name":"Bob"}\n{"Na');
  expect(await fileReader.ask('parseRecords', file, { Name: '__fullName', ort: 'address.city', x: '' })).toEqual({
    records: [{ firstName: 'Ada', lastName: 'Li', address: { city: 'Bern' } }, { lastName: 'Bob' }],
    places: [1, 4],
    totalRows: 3,
    moreRecords: 0,
    brokenRows: 2,
    firstBroken: [
      { place: 3, error: expect.stringContaining('JSON') },
      { place: 5, error: expect.stringContaining('JSON') },
    ],
  });
});

it('hands over no more records than are wanted, and none of a file that has lost a mapped column', async () => {
  writeFileSync(people, 'name,city\nAda,Bern\nBob,Basel\nCleo,Zug\n');
  const mapping = { name: 'firstName', city: 'city' };
  const { records, moreRecords } = await fileReader.ask('parseRecords', people, mapping, 2);
  // Cleo is the third record where two are wanted, so she is counted but not handed over.
  expect([records.length, moreRecords]).toEqual([2, 1]);
  writeFileSync(people, 'name,town\nAda,Bern\n');
  await expect(fileReader.ask('parseRecords', people, mapping)).rejects.toThrow('lacks "city" now');
});

it('gives rows without an id the same one again for the same file, whatever it is called, and others for another', async () => {
  const idsOf = async (name: string, text: string) => {
    const file = join(folder, name);
    writeFileSync(file, text);
    const mapping = { key: 'id', name: 'firstName' };
    return (await fileReader.ask('parseIdentifiedRecords', file, mapping)).records.map(({ id }) => id);
  };
  const first = await idsOf('export.csv', 'key,name\nk1,Ada\n,Bob\n,Bob\n');
  // The 5 and the [89ab] are the version and variant digits of a name-based UUID. Comparing
  // `first[2]` with itself accepts whatever is there; that it differs from the other Bob's id is
  // left to the set below.
  expect(first).toEqual([
    'k1',
    expect.stringMatching(/^[\da-f]{8}-[\da-f]{4}-5[\da-f]{3}-[89ab][\da-f]{3}-/),
    first[2],
  ]);
  expect(new Set(first).size).toBe(3);
  expect(await idsOf('copy.csv', 'key,name\nk1,Ada\n,Bob\n,Bob\n')).toEqual(first);
  const next = await idsOf('export.csv', 'key,name\nk1,Ada\n,Bob\n,Cy\n');
  // Only the last row has changed, yet Bob's unchanged row gets a new id as well: the ids depend
  // on the whole content. The first id is left out because the file itself gives it.
  expect(next.slice(1).filter((id) => first.includes(id))).toEqual([]);
});

it('goes on showing a file that has disappeared, but imports nothing of it', async () => {
  writeFileSync(people, 'name\nAda\n');
  // Profiling before the removal matters: the thread can only go on showing what it has already
  // read.
  await fileReader.ask('profileFile', people);
  rmSync(people);
  expect(await fileReader.ask('profileFile', people)).toMatchObject({ totalRows: 1, sizeBytes: 0 });
  await expect(fileReader.forPage('parseRecords', people, { name: 'firstName' })).rejects.toThrow(
    '"people.csv" isn\'t there.',
  );
});
