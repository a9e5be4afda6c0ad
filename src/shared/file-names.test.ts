/*
 * Checks that a path from either system loses its folder and last extension only, and that the
 * stem then becomes a readable title.
 */
import { expect, it } from 'vitest';
import { fileStem, humanizeName } from './file-names.ts';

it.each([
  ['/data/watch_list-2024.csv', 'watch_list-2024', 'Watch List 2024'],
  ['C:\\lists\\EU__sanctions--old.v2.xlsx', 'EU__sanctions--old.v2', 'EU Sanctions Old.v2'],
  ['éire_ärzte', 'éire_ärzte', 'Éire Ärzte'],
])('names %s', (path, stem, name) => {
  expect(fileStem(path)).toBe(stem);
  expect(humanizeName(fileStem(path))).toBe(name);
});
