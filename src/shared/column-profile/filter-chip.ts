import type { z } from 'zod';
import type { filterChipSchema } from '../ipc-contracts/screening.ts';
import { comparable, domainOf, isoDay, numeric, writtenDay } from './cell-values.ts';
import { isInRange, span } from './number-range.ts';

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
  const term = comparable(values[0] ?? '');
  if (term === '' || (op !== '=' && op !== '!=')) return () => true;
  const shouldHit = op === '=';
  return (row) => {
    for (const field in row) {
      if (!notSearched.has(field) && comparable(row[field] ?? '').includes(term)) return shouldHit;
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

/** For a chip that asks for numbers or days alone: reading the cells takes the longest, and a table has often done so before. */
export function numberFilter(chip: FilterChip): NumberTest | undefined {
  if (chip.op !== '=' && chip.op !== '!=') return comparison(chip);
  const { test, texts } = readNumbers(chip);
  if (!test || texts.length > 0) return undefined;
  return chip.op === '=' ? test : { read: test.read, matches: (number) => !test.matches(number) };
}

function valueFilter(chip: FilterChip): CellTest {
  const { match, values } = chip;
  const { test, texts } = readNumbers(chip);
  // Typed as a cell shows it, "Frankfurt, Oder" comes as two values.
  const wanted = new Set([...texts, texts.join(', ')].map(comparable));
  // Whatever else a column compares, all that a cell holds finds it.
  const isWhole = (cell: string) => wanted.has(comparable(cell));
  if (test) return (cell) => test.matches(test.read(cell)) || (texts.length > 0 && isWhole(cell));
  switch (match) {
    case 'token':
      return (cell) =>
        isWhole(cell) ||
        comparable(cell)
          .split(' ')
          .some((member) => wanted.has(member));
    case 'domain':
      return (cell) => isWhole(cell) || wanted.has(comparable(domainOf(cell) ?? ''));
    case 'prefix':
      return (cell) => isWhole(cell) || values.some((value) => cell.trimStart().startsWith(value));
    default:
      return isWhole;
  }
}

/** A decade, a year, a month or a day, the last two perhaps cut short. */
export const DATE_PREFIX = /^\d{3}$|^\d{4}(?:-\d{0,2}(?:-\d{0,2})?)?$/;

/** Of a chip on numbers or dates the values that are some; `texts` are all others. */
function readNumbers({ match, values }: FilterChip): { test?: NumberTest; texts: string[] } {
  if (match !== 'num' && match !== 'dateprefix') return { texts: values };
  const isRead = (value: string) => (match === 'num' ? span(value) !== undefined : DATE_PREFIX.test(value));
  const read = values.filter(isRead);
  const texts = values.filter((value) => !isRead(value));
  if (match === 'dateprefix') return { test: { read: writtenDay, matches: dayMatches(read) }, texts };
  const ranges = read.map(isInRange);
  return { test: { read: numeric, matches: (number) => ranges.some((isIn) => isIn(number)) }, texts };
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
