import {
  ANY_FIELD,
  type FilterChip,
  type MatchMode,
  newChipId,
  nextChipsForBucket,
  type PickedBucket,
  parseFilterExpression,
  withinNumChip,
} from '../../../shared/column-profile.ts';
import type { RichTableColumn } from './column.ts';
import type { FilterChange, QuickFilter } from './props.ts';
import type { SearchNames } from './search-setup.ts';

type Chips = readonly FilterChip[];

/** By which typed filters are read. */
export interface FilterNames extends Pick<SearchNames<never>, 'aliases' | 'fieldMatch'> {
  columns: readonly Pick<RichTableColumn<never>, 'id' | 'label' | 'match'>[];
}

/** The field that a typed name means. */
export function fieldNamed(typed: string, { aliases, columns }: FilterNames): string | undefined {
  const name = typed.trim().toLowerCase();
  return (
    aliases.get(name) ??
    columns.find(({ id }) => id.toLowerCase() === name)?.id ??
    columns.find(({ label }) => label.toLowerCase() === name)?.id
  );
}

/** Such text doesn't filter while it is typed. */
export function looksLikeExpression(text: string, names: FilterNames): boolean {
  const trimmed = text.trim();
  if (/^[a-z_]\w*\s*!?=/i.test(trimmed)) return true;
  const fieldPart = /^(.+?)\s*(?:!=|[<>]?=|[<>])/s.exec(trimmed)?.[1];
  return fieldPart !== undefined && fieldNamed(fieldPart, names) !== undefined;
}

function readExpression(text: string, names: FilterNames): FilterChip | undefined {
  const { fieldMatch, columns } = names;
  return parseFilterExpression(
    text,
    (name) => fieldNamed(name, names),
    (field) => fieldMatch.get(field) ?? columns.find(({ id }) => id === field)?.match,
  );
}

function textSearch(term: string): FilterChip {
  return { id: newChipId(), field: ANY_FIELD, op: '=', values: [term], source: 'user' };
}

const without = (chips: Chips, field: string) => chips.filter((chip) => chip.field !== field);

/** The chips after Enter in the search box; nothing when there is no text to take. */
export function withExpression(chips: Chips, text: string, names: FilterNames): Chips | undefined {
  const chip = readExpression(text, names);
  if (chip) return [...without(chips, chip.field), chip];
  const term = text.trim();
  if (term === '') return undefined;
  const isThere = chips.some(
    ({ field, op, values }) => field === ANY_FIELD && op === '=' && isSameList(values, [term]),
  );
  return isThere ? chips : [...chips, textSearch(term)];
}

export function chipsOfExpressions(expressions: readonly string[], names: FilterNames): FilterChip[] {
  return expressions
    .map((expression) => expression.trim())
    .filter((expression) => expression !== '')
    .map((expression) => readExpression(expression, names) ?? textSearch(expression));
}

/** The chip as it may be typed. */
export function chipToExpression({ field, op, values }: FilterChip): string {
  return field === ANY_FIELD ? values.join(' ') : `${field}${op}${values.join(',')}`;
}

type ChipOfQuickFilter = Pick<QuickFilter, 'field' | 'op' | 'value' | 'match'>;

function chipOfQuickFilter(chips: Chips, { field, op = '=', value }: ChipOfQuickFilter): FilterChip | undefined {
  return chips.find((chip) => chip.field === field && chip.op === op && isSameList(chip.values, [value]));
}

export function isQuickFilterOn(chips: Chips, filter: ChipOfQuickFilter): boolean {
  return chipOfQuickFilter(chips, filter) !== undefined;
}

/** The chips after a click on a quick filter: off again, or in place of all others on its field. */
export function withQuickChip(chips: Chips, filter: ChipOfQuickFilter): FilterChip[] {
  const current = chipOfQuickFilter(chips, filter);
  if (current) return chips.filter((chip) => chip !== current);
  const { field, op = '=', value, match } = filter;
  return [...without(chips, field), newChip({ field, op, values: [value], source: 'user' }, match)];
}

/** The chips after a click on a bar of a column's chart. */
export function withPickedBucket(chips: Chips, field: string, bucket: PickedBucket): Chips {
  const values = bucket.values ?? (bucket.fval === undefined ? [] : [bucket.fval]);
  const range = chips.find((chip) => chip.field === field && chip.op === '=' && chip.match === 'num');
  // The chart shows the rows of the pinned range: each of its bars lies within it and narrows it.
  const narrows =
    !bucket.other &&
    bucket.match === 'num' &&
    range !== undefined &&
    values.length > 0 &&
    !isSameList(range.values, values) &&
    withinNumChip(range, values);
  if (narrows)
    return [...without(chips, field), newChip({ field, op: '=', values: [...values], source: 'user' }, 'num')];
  return nextChipsForBucket(chips, field, bucket) ?? chips;
}

/** The chips after a filter that was set outside the table. */
export function withFilterChange(chips: Chips, change: FilterChange, names: FilterNames): Chips {
  const field = fieldNamed(change.field, names);
  const values = change.values.map(String).filter((value) => value !== '');
  if (!field || values.length === 0) return chips;
  const op = change.op === '!=' ? '!=' : '=';
  const chip = newChip({ field, op, values, source: 'auto' }, change.match ?? names.fieldMatch.get(field));
  const isSame = (other: FilterChip) =>
    other.field === field && other.op === op && other.match === chip.match && isSameList(other.values, values);
  if (change.toggle && chips.some(isSame)) return chips.filter((other) => !isSame(other));
  return change.replace ? [chip] : [...without(chips, field), chip];
}

function newChip(chip: Omit<FilterChip, 'id' | 'match'>, match: MatchMode | undefined): FilterChip {
  return match && match !== 'eq' ? { id: newChipId(), ...chip, match } : { id: newChipId(), ...chip };
}

function isSameList(a: readonly string[], b: readonly string[]): boolean {
  return a.length === b.length && a.every((value, i) => value === b[i]);
}
