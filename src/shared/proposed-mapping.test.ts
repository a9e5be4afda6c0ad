/*
 * Checks which field each column of a small file is proposed for, in import and in search mode.
 * The id cases pair a short preview with a profile of the whole column, because an import accepts
 * an id only when both agree.
 */
import { describe, expect, it } from 'vitest';
import { buildProfileFromValues } from './column-profile.ts';
import { type MappingMode, proposedMapping } from './proposed-mapping.ts';
import { getUseCaseConfig, type SchemaConfig } from './use-cases.ts';

const person = getUseCaseConfig('person');
/**
 * The person fields bring no id of their own, so without this one a column named ID would have no
 * target.
 */
const deployment: Pick<SchemaConfig, 'fields'> = {
  fields: [{ id: 'id', label: 'ID', type: 'text' }, ...person.fields],
};

/** A file of one column, of which the window has seen the first cells. */
function fileOf(column: string, cells: readonly string[], seen = cells.length) {
  // The preview stops after `seen` cells, but the profile counts them all.
  return {
    columns: [column],
    preview: cells.slice(0, seen).map((cell) => ({ [column]: cell })),
    profiles: { [column]: { ...buildProfileFromValues(cells, 'string', 'eq'), kind: 'string', match: 'eq' } as const },
  };
}

it.each(['import', 'search'] as const)('takes whole names apart, and no cell that packs several values: %s', (mode) => {
  const file = {
    columns: ['Name', 'emails'],
    preview: [{ Name: 'Ada Lund', emails: 'a@x.example; b@x.example' }],
  };
  expect(proposedMapping(file, person, mode)).toEqual({ Name: '__fullName', emails: '' });
});

describe('the id of a file', () => {
  const ada = '0f0e4c6a-1a56-4a35-8a4e-0b8f2f1f7a11';
  const emre = 'C37D9C0E-5B8A-4C39-9C55-2D6E0B4E9F02';

  // In the third case the two previewed cells are different UUIDs and would pass. Only the profile
  // of all three cells shows the repeat, with fewer distinct values than valid ones.
  it.each<[string, readonly string[], MappingMode, string]>([
    ['is the records’ own where nobody else has given it', [ada, '', emre], 'import', 'id'],
    ['is not where the next list counts from 1, too', ['1', '2', '3'], 'import', ''],
    ['is not where it comes again further down', [ada, emre, ada], 'import', ''],
    ['is not where there is none', ['', ''], 'import', ''],
    ['is searched for whatever it is', ['1', '2', '3'], 'search', 'id'],
  ])('%s', (_case, ids, mode, field) => {
    expect(proposedMapping(fileOf('ID', ids, 2), deployment, mode)).toEqual({ ID: field });
  });
});
