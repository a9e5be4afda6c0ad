/*
 * Builds the columns for person records, turns a typed filter into chips and checks which of the
 * shared test records pass them. Columns and search names both go into the parsing, which needs
 * the match mode of each column.
 */
import { expect, it } from 'vitest';
import { rowMatchesChips } from '../../../shared/column-profile.ts';
import { personRecords } from '../../../shared/test-records.ts';
import { getUseCaseConfig } from '../../../shared/use-cases.ts';
import { columnMatch } from './column.ts';
import { withExpression } from './filter-changes.ts';
import { buildAugColumns } from './record-table-columns.ts';
import { searchNames } from './search-setup.ts';

it('finds people by the year of their birth', () => {
  const columns = buildAugColumns(getUseCaseConfig('person'), []);
  const names = { columns: columns.map((column) => ({ ...column, match: columnMatch(column) })) };
  const chips = withExpression([], 'Date of Birth = 1979', { ...names, ...searchNames(columns, {}) })!;
  // Chips are matched against plain strings by column id, and a missing value becomes an empty
  // string.
  const cells = personRecords.map((record) =>
    Object.fromEntries(columns.map(({ id, getValue }) => [id, String(getValue(record) ?? '')])),
  );
  expect(cells.filter((row) => rowMatchesChips(row, chips)).map(({ _id }) => _id)).toEqual(['b1']);
});
