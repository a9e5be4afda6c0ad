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
  const { read, matches } = comparison(chip);
  return matches(read(cell));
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
function cellOf(row: Cells, field: string): string {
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
  const { read, matches } = comparison(chip);
  return (cell) => matches(read(cell));
}

/** What a chip asks of a cell's number or day. */
export interface NumberTest {
  /** Gives NaN for a cell that is none. */
  read: (cell: string) => number;
  matches: (number: number) => boolean;
}

/** For a chip that compares numbers or days: reading the cells takes the longest, and a table has often done so before. */
export function numberFilter(chip: FilterChip): NumberTest | undefined {
  if (chip.op !== '=' && chip.op !== '!=') return comparison(chip);
  const test = numberValues(chip);
  if (!test || chip.op === '=') return test;
  return { read: test.read, matches: (number) => !test.matches(number) };
}

function valueFilter(chip: FilterChip): CellTest {
  const test = numberValues(chip);
  if (test) return (cell) => test.matches(test.read(cell));
  const { match, values } = chip;
  const lowerCase = new Set(values.map((value) => value.toLowerCase()));
  switch (match) {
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
    default:
      return (cell) => lowerCase.has(cell.toLowerCase());
  }
}

function numberValues({ match, values }: FilterChip): NumberTest | undefined {
  if (match === 'dateprefix') return { read: utcDay, matches: dayMatches(values) };
  if (match !== 'num') return undefined;
  const ranges = values.map(isInRange);
  return { read: numeric, matches: (number) => ranges.some((isIn) => isIn(number)) };
}

/** "2024", "2024-05", and "202" for the decade: each is how the ISO form of its days begins. */
function dayMatches(prefixes: readonly string[]): (day: number) => boolean {
  const spans = prefixes.map((prefix) => [firstDayFrom(prefix), firstDayFrom(`${prefix}~`)] as const);
  return (day) => spans.some(([from, to]) => day >= from && day < to);
}

// 0000-01-01 and 9999-12-31: between them the ISO forms are sorted like the days.
const [FIRST_DAY, LAST_DAY] = [-719_528, 2_932_896];

/** The first day whose ISO form doesn't come before the text. */
function firstDayFrom(text: string): number {
  let [from, to] = [FIRST_DAY, LAST_DAY + 1];
  while (from < to) {
    const middle = Math.floor((from + to) / 2);
    if (isoDay(middle) < text) from = middle + 1;
    else to = middle;
  }
  return from;
}

function comparison({ op, values }: FilterChip): NumberTest {
  const limits = values.map(numeric);
  const isBeyond = (number: number, limit: number) => {
    if (op === '>') return number > limit;
    if (op === '>=') return number >= limit;
    return op === '<' ? number < limit : op === '<=' && number <= limit;
  };
  return { read: numeric, matches: (number) => limits.some((limit) => isBeyond(number, limit)) };
}
