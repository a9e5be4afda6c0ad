import type { z } from 'zod';
import type { filterChipSchema } from '../ipc-contracts/screening.ts';
import { domainOf, isoDay, numeric, utcDay } from './cell-values.ts';
import { isInRange } from './number-range.ts';

/** One filter of a table. Its values are alternatives, written as `match` reads them. */
export type FilterChip = z.infer<typeof filterChipSchema>;

/** How the values of a chip compare with a cell. */
export type MatchMode = NonNullable<FilterChip['match']>;

/** The texts of a row by column id. */
export type Cells = Readonly<Record<string, string | undefined>>;

type CellTest = (cell: string) => boolean;

/** The field of a chip that searches the text of every column. */
export const ANY_FIELD = '*';

export function newChipId(): string {
  const characters = Array.from({ length: 7 }, () => Math.floor(Math.random() * 36).toString(36));
  return `f_${characters.join('')}`;
}

/** Whether a row passes every chip; searches of all columns pass over those in `notSearched`. */
export function rowMatchesChips(row: Cells, chips: readonly FilterChip[], notSearched?: ReadonlySet<string>): boolean {
  return rowFilter(chips, notSearched)(row);
}

/** Whether a cell satisfies a chip, its operator included. */
export function chipPasses(chip: FilterChip, cell: string): boolean {
  return cellFilter(chip)(cell);
}

/** Whether a cell is one of the chip's values, whatever its operator. */
export function chipMatchesValue(chip: FilterChip, cell: string): boolean {
  return valueFilter(chip)(cell);
}

/** Whether a cell is greater or less than some value of the chip, by its operator. */
export function numCompare(chip: FilterChip, cell: string): boolean {
  return comparison(chip)(cell);
}

/**
 * For many rows: `rows.filter(rowFilter(chips))`. The chips are read once, not once a row, so that 100,000 rows can
 * follow each key that is typed.
 */
export function rowFilter(
  chips: readonly FilterChip[],
  notSearched: ReadonlySet<string> = new Set(),
): (row: Cells) => boolean {
  const tests = chips
    // A search looks at all cells of a row: last, so that the other chips leave it fewer rows.
    .toSorted((a, b) => Number(a.field === ANY_FIELD) - Number(b.field === ANY_FIELD))
    .map((chip) => (chip.field === ANY_FIELD ? anyCellPasses(chip, notSearched) : fieldPasses(chip)));
  return (row) => tests.every((test) => test(row));
}

function fieldPasses(chip: FilterChip): (row: Cells) => boolean {
  const passes = cellFilter(chip);
  return (row) => passes(cellOf(row, chip.field));
}

/** Columns are named by files: where a row has no "constructor", it must not give what every object has. */
export function cellOf(row: Cells, field: string): string {
  return (Object.hasOwn(row, field) && row[field]) || '';
}

function anyCellPasses({ op, values }: FilterChip, notSearched: ReadonlySet<string>): (row: Cells) => boolean {
  const term = values[0] ?? '';
  if (term === '' || (op !== '=' && op !== '!=')) return () => true;
  // A pattern that ignores case spares a lower-case copy of each cell, which takes longer than the search itself.
  const pattern = new RegExp(term.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&'), 'iu');
  const shouldHit = op === '=';
  return (row) => {
    for (const field in row) {
      if (!notSearched.has(field) && pattern.test(row[field] ?? '')) return shouldHit;
    }
    return !shouldHit;
  };
}

/** For many cells: the chip is read once. */
export function cellFilter(chip: FilterChip): CellTest {
  if (chip.op === '=') return valueFilter(chip);
  if (chip.op === '!=') {
    const matches = valueFilter(chip);
    return (cell) => !matches(cell);
  }
  return comparison(chip);
}

function valueFilter({ match = 'eq', values }: FilterChip): CellTest {
  const lowerCase = new Set(values.map((value) => value.toLowerCase()));
  switch (match) {
    case 'eq':
      return (cell) => lowerCase.has(cell.toLowerCase());
    case 'token':
      return (cell) =>
        cell
          .toLowerCase()
          .split(/\s+/)
          .some((member) => lowerCase.has(member));
    case 'domain':
      return (cell) => lowerCase.has((domainOf(cell) ?? '').toLowerCase());
    case 'prefix':
      return (cell) => values.some((value) => cell.startsWith(value));
    case 'dateprefix':
      return dayMatches(values);
    case 'num': {
      const ranges = values.map(isInRange);
      return (cell) => {
        const number = numeric(cell);
        return ranges.some((isIn) => isIn(number));
      };
    }
  }
}

/** "2024", "2024-05", and "202" for the decade: each is how the ISO form of its days begins. */
function dayMatches(prefixes: readonly string[]): CellTest {
  const known = new Map<number, boolean>();
  return (cell) => {
    const day = utcDay(cell);
    if (Number.isNaN(day)) return false;
    let matches = known.get(day);
    if (matches === undefined) {
      const text = isoDay(day);
      matches = prefixes.some((prefix) => text.startsWith(prefix));
      known.set(day, matches);
    }
    return matches;
  };
}

function comparison({ op, values }: FilterChip): CellTest {
  const limits = values.map(numeric);
  return (cell) => {
    const number = numeric(cell);
    return limits.some((limit) => {
      if (op === '>') return number > limit;
      if (op === '>=') return number >= limit;
      return op === '<' ? number < limit : op === '<=' && number <= limit;
    });
  };
}
