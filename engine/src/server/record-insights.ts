/*
 * Answers questions about a group of records: how many match, which values are frequent, which
 * record is newest or first in a given order. Each method checks the field names it is given
 * against the paths of the schema, then narrows the records with `#matching` and reads values
 * through `readableValue`. The records are never changed, and each call works anew from the same
 * list.
 */
import { type GraphQLSchema, getNamedType, isObjectType } from 'graphql';
import type { RecordView } from '../engine.ts';
import { numberBetween, refuse } from './refusal.ts';

interface Filtered {
  filter?: readonly { field: string; equals: string }[] | null;
}

/** What a group of records holds in common; the schema calls the methods by name. */
export class RecordInsights {
  readonly #records: readonly RecordView[];
  readonly #fields: ReadonlySet<string>;

  constructor(records: readonly RecordView[], fields: ReadonlySet<string>) {
    this.#records = records;
    this.#fields = fields;
  }

  count({ filter }: Filtered): number {
    return this.#matching(filter).length;
  }

  /**
   * Records without the field count neither as a value nor in the total. The percentages are
   * worked out from that total after cutting to `top`, so they need not add up to 100. With no
   * values the list is empty and nothing is divided by zero.
   */
  frequencyDistribution({ field, top, filter }: Filtered & { field: string; top?: number | null }) {
    this.#check(field, 'field');
    const counts = new Map<string, number>();
    let total = 0;
    for (const record of this.#matching(filter)) {
      const value = readableValue(record, field);
      if (value === undefined) continue;
      counts.set(value, (counts.get(value) ?? 0) + 1);
      total++;
    }
    return [...counts]
      .sort(([a, countA], [b, countB]) => countB - countA || compare(a, b))
      .slice(0, numberBetween(top, { ifAbsent: Infinity, min: 1, max: Infinity }, 'top'))
      .map(([value, frequency]) => ({ value, frequency, percentage: (100 * frequency) / total }));
  }

  /**
   * Newest goes by `recordedAt`, whatever the field: the field only has to have a value.
   */
  newest({ field, filter }: Filtered & { field: string }): RecordView | null {
    this.#check(field, 'field');
    let newest: RecordView | null = null;
    for (const record of this.#matching(filter)) {
      // Of equal times the later one in the list wins. A record without a time counts as older
      // than all others, yet is found if no other has the field.
      if (readableValue(record, field) !== undefined && (!newest || timeOf(record) >= timeOf(newest))) newest = record;
    }
    return newest;
  }

  /**
   * The criteria apply in order, each only where those before it are equal. Without criteria the
   * first match in the given order is returned, since the sort is stable.
   */
  first({ sort, filter }: Filtered & { sort?: readonly { field: string; descending?: boolean | null }[] | null }) {
    for (const [index, { field }] of (sort ?? []).entries()) this.#check(field, `sort[${index}].field`);
    const byCriteria = (a: RecordView, b: RecordView) => {
      for (const { field, descending } of sort ?? []) {
        const order = compareValues(sortedValue(a, field), sortedValue(b, field), descending === true);
        if (order !== 0) return order;
      }
      return 0;
    };
    // `toSorted` makes a copy, which matters because `#matching` may return the list of the
    // instance itself.
    return this.#matching(filter).toSorted(byCriteria)[0] ?? null;
  }

  #matching(filter: Filtered['filter']): readonly RecordView[] {
    if (!filter?.length) return this.#records;
    for (const [index, { field }] of filter.entries()) this.#check(field, `filter[${index}].field`);
    // Matches the normalized value or the one that was given: both "ann" and "ANN" find a record
    // that holds "ANN".
    return this.#records.filter((record) =>
      filter.every(({ field, equals }) => readableValue(record, field) === equals || valueAt(record, field) === equals),
    );
  }

  #check(field: string, place: string): void {
    if (!this.#fields.has(field)) refuse(place, `${JSON.stringify(field)} is no field of a record`);
  }
}

/** Dotted paths of all values in a record of the schema. */
export function recordFieldsOf(schema: GraphQLSchema): ReadonlySet<string> {
  // Goes down into object types and joins the names, as in "address.city". A type that led back to
  // itself would never end.
  const pathsIn = (typeName: string): string[] => {
    const type = schema.getType(typeName);
    if (!isObjectType(type)) return [];
    return Object.values(type.getFields()).flatMap((field) => {
      const fieldType = getNamedType(field.type);
      return isObjectType(fieldType) ? pathsIn(fieldType.name).map((path) => `${field.name}.${path}`) : [field.name];
    });
  };
  return new Set(pathsIn('Record'));
}

/** The normalised copy where there is one: it is the same for all ways to write a value. */
function readableValue(record: RecordView, field: string): string | undefined {
  return valueAt(record.normalized, field) ?? valueAt(record, field);
}

function valueAt(source: object, path: string): string | undefined {
  let value: unknown = source;
  // A missing step gives undefined and the rest of the path keeps it, so a record without an
  // address has no "address.city".
  for (const name of path.split('.')) value = (value as Record<string, unknown> | undefined)?.[name];
  return value == null ? undefined : String(value);
}

/** Times of two zones and numbers don't sort as texts. */
function sortedValue(record: RecordView, field: string): string | number | undefined {
  const value = readableValue(record, field);
  if (value === undefined) return undefined;
  if (field === 'recordedAt') return timeOf(record);
  // As texts "10" would sort before "9".
  return /^address\.(?:lat|lng)$/.test(field) ? Number(value) : value;
}

function timeOf(record: RecordView): number {
  // Dates know no leap seconds.
  return record.recordedAt === undefined ? -Infinity : Date.parse(record.recordedAt.replace(':60', ':59'));
}

/** Records without a value come last in either direction. */
function compareValues(a: string | number | undefined, b: string | number | undefined, descending: boolean): number {
  // Gives 1 if only `a` lacks a value, -1 if only `b` does and 0 if both do. It stands before the
  // direction is looked at, so `descending` can't turn it round.
  if (a === undefined || b === undefined) return Number(a === undefined) - Number(b === undefined);
  return descending ? compare(b, a) : compare(a, b);
}

/**
 * Compares by code units, so the order doesn't depend on the language of the system.
 */
function compare(a: string | number, b: string | number): number {
  return a < b ? -1 : a > b ? 1 : 0;
}
