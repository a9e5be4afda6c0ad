/*
 * Turns records into the rows of a timeline, one for each value of a field that has at least one
 * record with a readable time. `buildTimeline` groups the records, reads and sorts their times,
 * has the groups ranked and coloured, then orders the rows and marks overlaps on them in place.
 * Records without a time still count towards their row's size and, in total, as missing.
 */
import { parseDateTime } from '../../../../shared/date-time.ts';
import type { Record as EntityRecord } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { groupRecords, NO_VALUE, type RecordGroup } from '../../../lib/entity-graph.ts';
import { rankedGroups } from '../records/ranked-groups.ts';

export interface Observation {
  recordId: string;
  /** In milliseconds since 1970, as all times here. */
  time: number;
}

/** When one value of an attribute was seen. */
export interface TimelineRow {
  id: string;
  label: string;
  color: string;
  /** Those that tell no time have the value too. */
  recordCount: number;
  /** Oldest first. */
  observations: Observation[];
  /**
   * Times of the first and last observation, both inclusive; equal where there is just one.
   */
  from: number;
  to: number;
  /** With another row's time. */
  overlaps: boolean;
}

export interface Timeline {
  rows: TimelineRow[];
  start: number;
  /**
   * At least 1 ms after `start`, so that a scale can divide by the span.
   */
  end: number;
  /** Of records that don't tell when they were recorded. */
  missing: number;
  overlappingPairs: number;
}

export function parseRecordedAt({ recordedAt }: { readonly recordedAt?: unknown }): number | undefined {
  if (typeof recordedAt === 'string') return parseDateTime(recordedAt);
  const time = recordedAt instanceof Date ? recordedAt.getTime() : recordedAt;
  // Turns away an invalid `Date`, whose time is NaN, as well as null and infinite numbers.
  return typeof time === 'number' && Number.isFinite(time) ? time : undefined;
}

export function buildTimeline(
  records: readonly EntityRecord[],
  groupBy: string,
  config: SchemaConfig,
  unknownLabel: string,
): Timeline {
  const groups = groupRecords(records, groupBy, config)
    .map((group) => ({ group, observations: observationsOf(group) }))
    .filter(({ observations }) => observations.length > 0);
  // The ranking is given the groups without their observations, so these are joined again by id.
  const observationsById = new Map(groups.map(({ group, observations }) => [group.id, observations]));
  const colored = rankedGroups(
    groups.map(({ group }) => group),
    unknownLabel,
  );
  const rows = colored
    .map(({ id, label, color, records: { length: recordCount } }) => {
      const observations = observationsById.get(id)!;
      const [from, to] = [observations[0]!.time, observations.at(-1)!.time];
      return { id, label, color, recordCount, observations, from, to, overlaps: false };
    })
    // The larger of two that begin together stands first already.
    .sort((x, y) => Number(x.id === NO_VALUE) - Number(y.id === NO_VALUE) || x.from - y.from);
  const overlappingPairs = markOverlaps(rows);
  // The first row need not begin earliest, as the one without a value stands last whatever its
  // time.
  const start = rows.length === 0 ? 0 : rows.reduce((first, { from }) => Math.min(first, from), rows[0]!.from);
  const end = rows.reduce((last, { to }) => Math.max(last, to), start);
  const seen = rows.reduce((sum, { observations }) => sum + observations.length, 0);
  return { rows, start, end: Math.max(end, start + 1), missing: records.length - seen, overlappingPairs };
}

function observationsOf({ records }: RecordGroup): Observation[] {
  return records
    .flatMap((record) => {
      const time = parseRecordedAt(record);
      return time === undefined ? [] : [{ recordId: record.id, time }];
    })
    .sort((x, y) => x.time - y.time);
}

/** Times that only touch overlap too. */
function markOverlaps(rows: TimelineRow[]): number {
  let pairs = 0;
  rows.forEach((row, at) => {
    for (let other = at + 1; other < rows.length; other++) {
      const next = rows[other]!;
      // For 1–3 and 3–4 neither 1 > 4 nor 3 > 3 holds, so they count as a pair.
      if (row.from > next.to || next.from > row.to) continue;
      pairs++;
      row.overlaps = true;
      next.overlaps = true;
    }
  });
  return pairs;
}
