/*
 * Checks that the text a cell shows, typed back as a search or as a column filter, finds its row
 * again. Each case indexes its values, takes the readers for English and for German formatters,
 * and looks up one value after the other. A search only has to include the row, since other rows
 * may contain the same text, but a filter must give that row alone.
 */
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { type ColumnKind, TableIndex } from '../../../shared/column-profile.ts';
import { formattersOf } from '../../../shared/format.ts';
import type { ColumnDisplay } from './column.ts';
import { columnMatch } from './column.ts';
import { withExpression } from './filter-changes.ts';
import { searchNames } from './search-setup.ts';
import { columnReaders, shownText } from './shown-value.ts';

describe('what a cell shows finds its row', () => {
  // Times are shown by the local clock, so the zone is fixed: 2024-07-31T22:30:00Z is 00:30 on 1
  // August in Berlin, a different day from the stored one.
  beforeAll(() => vi.stubEnv('TZ', 'Europe/Berlin'));
  afterAll(() => vi.unstubAllEnvs());

  it.each<[string, { kind: ColumnKind; display?: ColumnDisplay; decimals?: number }, string[]]>([
    ['times', { kind: 'date', display: 'datetime' }, ['2024-07-31T22:30:00Z', '2024-12-31T09:05:00Z', 'unknown']],
    ['days', { kind: 'date', display: 'date' }, ['1971-06-24', '2024-01-01']],
    ['dates as they were delivered', { kind: 'date' }, ['24.06.1971', '2024-05-01 00:30:00', '1971-06-25', 'unknown']],
    ['whole addresses', { kind: 'email' }, ['anna@x.org', 'ben@x.org', 'n/a', 'x']],
    ['phone numbers', { kind: 'phone' }, ['+49 30 123', ' 0301', 'N/A']],
    ['scores', { kind: 'float', decimals: 2 }, ['0.9283', '0.5', '1']],
    ['names with odd blanks', { kind: 'string' }, [' Anna\u00a0 Berg', 'Ben', "Sean O'Neil"]],
    ['places with a comma', { kind: 'string' }, ['Frankfurt, Oder', 'Berlin']],
  ])('%s', (_case, column, cells) => {
    const index = new TableIndex(cells);
    const columns = [{ ...column, id: 'f', label: 'F', match: columnMatch(column), getValue: (cell: string) => cell }];
    for (const formatters of [formattersOf('en'), formattersOf('de')]) {
      const { compared, searched } = columnReaders(columns[0]!, formatters);
      const found = (filter: { chips?: Parameters<typeof withExpression>[0]; term?: string }) => {
        const passes = index.passing({
          chips: [],
          term: '',
          ...filter,
          fields: [{ id: 'f', getValue: compared }],
          searched,
        })!;
        // The index gives one flag for each row, in the order of the cells.
        return cells.filter((_, at) => passes[at] === 1);
      };
      for (const cell of cells) {
        // As people read and type it, whatever blanks there are.
        const shown = shownText(cell, column, formatters).replace(/\s+/g, ' ').trim();
        expect(found({ term: shown }), shown).toContain(cell);
        // A comma separates the values of a filter, so numbers have a point in every language.
        const typed = `F=${column.decimals ? shown.replace(',', '.') : shown}`;
        // With two decimals, 0.9283 is shown as 0,93 in German and typed as F=0.93, which equals
        // the rounded value that the compared reader gives.
        const chips = withExpression([], typed, { columns, ...searchNames(columns, {}) })!;
        expect(found({ chips }), typed).toEqual([cell]);
      }
    }
  });
});
