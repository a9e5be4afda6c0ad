/*
 * Fixes how a whole name is cut into first and last name, and when that cut is left to the engine
 * instead. The engine reads whole names only if its configuration has a suitable normalizer wired
 * to the last name, and the mapping has no separate name part beside the whole name.
 */
import { describe, expect, it } from 'vitest';
import { engineReadsWholeName, fullNameMode, splitFullName, supportsFullName } from './full-name.ts';

// The first comma divides, unless nothing stands before it: `, Anna Berg` is cut at its last word
// and keeps the comma. A single word is a last name. Capitals mark a surname only where other
// words are not in capitals, so `ANNA BERG` falls back to the last word. A particle joins the
// surname only after a first name, hence `Van Wal` gives `Van` and `Wal`.
it.each([
  [' \t ', '', ''],
  ['Berg, Anna', 'Anna', 'Berg'],
  ['Berg,', '', 'Berg'],
  ['Berg, Anna, Dr.', 'Anna, Dr.', 'Berg'],
  [', Anna Berg', ', Anna', 'Berg'],
  ['Berg', '', 'Berg'],
  ['BERG', '', 'BERG'],
  ['Anna \t Maria  Berg', 'Anna Maria', 'Berg'],
  // a surname in capitals
  ['Anna Maria BERG', 'Anna Maria', 'BERG'],
  ['BERG Anna', 'Anna', 'BERG'],
  ['Anna DE LA CRUZ Ortiz', 'Anna Ortiz', 'DE LA CRUZ'],
  ['ANNA BERG', 'ANNA', 'BERG'],
  ['Anna B BERG', 'Anna B', 'BERG'],
  ['Anna J. BERG', 'Anna J.', 'BERG'],
  // initials are no surname
  ['Anna J. Berg', 'Anna J.', 'Berg'],
  ['A. B. Berg', 'A. B.', 'Berg'],
  ['A.B. Berg', 'A.B.', 'Berg'],
  // neither is what follows one
  ['John Berg III', 'John', 'Berg III'],
  ['John BERG Jr. Ph.D.', 'John', 'BERG Jr. Ph.D.'],
  ['JOHN BERG SR', 'JOHN', 'BERG SR'],
  ['Jr', '', 'Jr'],
  // particles
  ['Jan van der Wal', 'Jan', 'van der Wal'],
  ['Anna St. Clair', 'Anna', 'St. Clair'],
  ['Van Wal', 'Van', 'Wal'],
])('splits %j into %j and %j', (name, firstName, lastName) => {
  expect(splitFullName(name)).toEqual({ firstName, lastName });
});

it('offers whole names only to schemas with both parts', () => {
  expect(supportsFullName(['lastName', 'email', 'firstName'])).toBe(true);
  expect(supportsFullName(['lastName', 'companyName'])).toBe(false);
});

describe('whole names read by the engine', () => {
  const lastName = { id: 'last', type: 'field', attributes: { path: 'lastName' } };
  // It shares its id with `lastName`, so a normalizer finds either one and only the path tells
  // them apart.
  const company = { id: 'last', type: 'field', attributes: { path: 'companyName' } };
  const normalizer = (version: unknown, sourceID = 'last') => ({
    id: 'name',
    type: 'normalizename',
    meta: { version },
    inputPins: { lastName: { sourceID } },
  });

  // The normalizer stands before the field that it refers to, so the link goes by id and not by
  // order. Of two transformers with the same id the later one counts, and the version has to be a
  // number: `'2'` is not accepted.
  it.each([
    ['reads the last name', { transformers: [normalizer(2), lastName] }, true],
    ['older normalizer', { transformers: [normalizer(1), lastName] }, false],
    ['version as text', { transformers: [normalizer('2'), lastName] }, false],
    ['reads something else', { transformers: [normalizer(2), company] }, false],
    ['reads nothing known', { transformers: [normalizer(2, 'gone'), lastName] }, false],
    ['replaced by a later one of the same id', { transformers: [normalizer(2), lastName, normalizer(1)] }, false],
    ['no list', { transformers: { name: normalizer(2) } }, false],
    ['no configuration', null, false],
  ])('%s', (_case, configuration, reads) => {
    expect(engineReadsWholeName(configuration)).toBe(reads);
  });

  // The mapping leads from a column of the file to a field id. One `firstName` beside `__fullName`
  // is enough to have the name split.
  it.each([
    ['a lone whole name', { Name: '__fullName', Town: 'address.city' }, 'engine'],
    ['no whole name', { Name: 'lastName' }, 'split'],
    ['a name part beside it', { Name: '__fullName', Given: 'firstName' }, 'split'],
  ])('mode of %s', (_case, mapping, mode) => {
    expect(fullNameMode({ transformers: [normalizer(2), lastName] }, mapping)).toBe(mode);
    // Without a configuration nothing shows that the engine can read whole names, so even a lone
    // one is split.
    expect(fullNameMode(undefined, mapping)).toBe('split');
  });
});
