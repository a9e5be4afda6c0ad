import type { ProfileBucket } from './column-profile.ts';
import { type FilterChip, newChipId } from './filter-chip.ts';
import { rangeValue, span } from './number-range.ts';

export interface PickedBucket extends Pick<ProfileBucket, 'fval' | 'match' | 'other'> {
  /** In place of `fval`, for a bar that stands for several. */
  values?: readonly string[];
}

/**
 * The filter after a click on a bar of a column's chart, or nothing when the bar can't filter. The same bar again takes
 * the filter back; a second bar of a number column widens it to all that lies between the two.
 */
export function nextChipsForBucket(
  chips: readonly FilterChip[],
  field: string,
  { fval, values = fval === undefined ? [] : [fval], match = 'eq', other }: PickedBucket,
  newId: () => string = newChipId,
): FilterChip[] | undefined {
  if (other || values.length === 0) return undefined;
  const rest = chips.filter((chip) => chip.field !== field);
  const current = chips.find((chip) => chip.field === field && chip.op === '=' && (chip.match ?? 'eq') === match);
  if (current?.values.length === values.length && current.values.every((value, i) => value === values[i])) return rest;

  const hull = match === 'num' && current ? hullOf([...current.values, ...values]) : undefined;
  const chip: FilterChip = {
    id: newId(),
    field,
    op: '=',
    values: hull ? [rangeValue(...hull, true)] : [...values],
    source: 'user',
  };
  return [...rest, match === 'eq' ? chip : { ...chip, match }];
}

/** Whether all values lie in the range that a number chip covers, its ends included. */
export function withinNumChip(chip: FilterChip, values: readonly string[]): boolean {
  const outer = hullOf(chip.values);
  if (!outer) return false;
  return values.every((value) => {
    const inner = span(value);
    return inner !== undefined && inner[0] >= outer[0] && inner[1] <= outer[1];
  });
}

/** From the smallest to the largest of all ends; nothing when a value is no number or range. */
function hullOf(values: readonly string[]): [from: number, to: number] | undefined {
  const ends: number[] = [];
  for (const value of values) {
    const range = span(value);
    if (!range) return undefined;
    ends.push(...range);
  }
  return ends.length === 0 ? undefined : [Math.min(...ends), Math.max(...ends)];
}
