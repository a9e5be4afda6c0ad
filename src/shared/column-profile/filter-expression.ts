import { isoDay, writtenDay } from './cell-values.ts';
import { DATE_PREFIX, type FilterChip, type MatchMode, newChipId } from './filter-chip.ts';
import { rangeValue, span } from './number-range.ts';

/**
 * Reads what people type into a table's search box, such as `city = Berlin, "Frankfurt, Oder"` or `age >= 18`; nothing
 * when it is plain text. A value may also be written as a filter's pill shows it.
 */
export function parseFilterExpression(
  text: string,
  resolveField: (name: string) => string | null | undefined,
  matchFor: (field: string) => MatchMode | undefined = () => undefined,
  newId: () => string = newChipId,
): FilterChip | undefined {
  const [, name, op, rest] = /^(.+?)(!=|>=|<=|=|>(?!=)|<(?!=))\s*(.+)$/s.exec(text.trim()) ?? [];
  const field = name && resolveField(name.trim());
  if (!field || !rest) return undefined;
  const values = splitValues(/^\[(.*)\]$/s.exec(rest)?.[1] ?? rest);
  if (values.length === 0) return undefined;

  const match = matchFor(field);
  const typed: FilterChip = { id: newId(), field, op: op as FilterChip['op'], values, source: 'user' };
  const chip = readShownForm(match && match !== 'eq' ? { ...typed, match } : typed);
  const isComparison = chip.op !== '=' && chip.op !== '!=';
  return isComparison && chip.match !== 'num' ? undefined : chip;
}

/** Splits at commas outside quotes. A quote opens at the start of a value only: O'Neil keeps his apostrophe. */
function splitValues(body: string): string[] {
  const values = [''];
  let quote = '';
  for (const character of body) {
    const value = values.at(-1)!;
    if (character === quote) quote = '';
    else if (quote === '' && character === ',') values.push('');
    else if (quote === '' && (character === '"' || character === "'") && value.trim() === '') quote = character;
    else values[values.length - 1] = value + character;
  }
  return values.map((value) => value.trim()).filter((value) => value !== '');
}

const NUMBERS_SHOWN = /^(-?\d+(?:\.\d+)?)\s+-\s+(-?\d+(?:\.\d+)?)$/;

/** Turns values that are written as pills and cells show them ("@example.com", "+49…", "2 - 5") into what the chip stores. */
export function readShownForm(chip: FilterChip): FilterChip {
  const { match, values } = chip;
  if (values.every((value) => /^@[^\s@]+$/.test(value))) {
    return { ...chip, match: 'domain', values: values.map((value) => value.slice(1)) };
  }
  if (values.every((value) => value.length > 1 && value.endsWith('…'))) {
    return { ...chip, match: 'prefix', values: values.map((value) => value.slice(0, -1)) };
  }
  if (match === 'domain') return { ...chip, values: values.map((value) => value.replace(/^@/, '')) };
  if (match === 'dateprefix') return { ...chip, values: datesOf(values) };
  if (match !== 'num') return chip;
  return {
    ...chip,
    values: values.map((value) => {
      const [, from, to] = NUMBERS_SHOWN.exec(value) ?? [];
      return from && to ? rangeValue(Number(from), Number(to), true) : value;
    }),
  };
}

/** Dates in any form as days: "24.06.1971", and "Jul 31, 2024, 2:00 AM", whose commas don't separate values. */
function datesOf(values: readonly string[]): string[] {
  const dates: string[] = [];
  const textAt = (at: number, length: number) => values.slice(at, at + length).join(', ');
  for (let at = 0, length = 1; at < values.length; at += length) {
    length = [3, 2].find((count) => !Number.isNaN(writtenDay(textAt(at, count)))) ?? 1;
    const text = textAt(at, length);
    const day = writtenDay(text);
    dates.push(Number.isNaN(day) || DATE_PREFIX.test(text) ? text : isoDay(day));
  }
  return dates;
}

/** The values of a chip as people read them. */
export function chipValues({ match, values }: FilterChip): string[] {
  if (match !== 'num') return values;
  return values.map((value) => {
    const range = span(value);
    if (!range) return value;
    const [from, to] = range;
    return from === to ? String(from) : `${from} - ${to}`;
  });
}
