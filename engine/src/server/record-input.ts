/*
 * Checks what the schema can't: lengths, blank or repeated ids, coordinates and times.
 * `recordReader` binds the text fields of one use case and the test for placeholders; its
 * `records` and `search` share `content`, which copies known fields only and leaves out blank
 * ones. A fault ends the reading through `refuse`, with the path of the member, so no part of a
 * request is returned when another part is wrong. `checkRecordIDs` applies the same rules to bare
 * lists of ids.
 */
import {
  type Address,
  addressTexts,
  type RecordContent,
  type SearchParameters,
  textFields,
  type UseCase,
} from '../record.ts';
import { grouped, quoted, refuse } from './refusal.ts';

const MAX_TEXT = 10_000;
const MAX_RECORDS = 1_000;
const MAX_ID = 200;

/**
 * The text fields of all use cases together; `recordReader` picks those of its own.
 */
type TextField = (typeof textFields)[UseCase][number];
type Texts<Field extends string> = { readonly [field in Field]?: string | null };

/** A record or search as the schema lets it through: its texts and numbers are still unchecked. */
export interface RecordInput extends Texts<TextField> {
  readonly id: string;
  readonly source: string;
  readonly address?: (Texts<(typeof addressTexts)[number]> & { readonly lat?: unknown; readonly lng?: unknown }) | null;
  readonly recordedAt?: unknown;
}
/**
 * A search has neither an id nor a time, so `content` never looks at them.
 */
export type SearchInput = Omit<RecordInput, 'id' | 'recordedAt'>;

export interface RecordReader {
  records(inputs: readonly RecordInput[]): RecordContent[];
  search(input: SearchInput): SearchParameters;
}

/** Turns checked GraphQL input into content, or refuses it with the place of the first fault. */
export function recordReader(useCase: UseCase, isPlaceholder: (text: string) => boolean): RecordReader {
  const fields = textFields[useCase];

  function content(input: SearchInput, place: string): SearchParameters {
    // The source is kept even if blank. For records, `records` has refused a blank one before.
    const read: SearchParameters = { source: checkedText(input.source, place, 'source') };
    for (const field of fields) {
      const text = input[field];
      // Trimming only decides whether there is a text; what is kept has its outer blanks.
      if (text != null && text.trim() !== '') read[field] = checkedText(text, place, field);
    }
    // A person always has an address in the schema, if only an empty one.
    if (input.address != null || useCase === 'person') read.address = address(input.address ?? {}, place);
    return read;
  }

  function address(input: NonNullable<RecordInput['address']>, place: string): Address {
    const read: Address = {};
    for (const field of addressTexts) {
      const text = input[field];
      if (text != null && text.trim() !== '') read[field] = checkedText(text, place, `address.${field}`);
    }
    const lat = coordinate(input.lat, 90, place, 'address.lat');
    if (lat !== undefined) read.lat = lat;
    const lng = coordinate(input.lng, 180, place, 'address.lng');
    if (lng !== undefined) read.lng = lng;
    return read;
  }

  // Undefined means no coordinate was given, and the caller then leaves the member out. Zero is a
  // coordinate, which is why callers compare with undefined.
  function coordinate(input: unknown, limit: number, place: string, field: string): number | undefined {
    if (input == null) return undefined;
    if (typeof input === 'string' && (input.trim() === '' || isPlaceholder(input))) return undefined;
    const number = typeof input === 'string' ? numberIn(input) : input;
    // NaN fails the comparison and is refused, as is a value that is neither number nor text, such
    // as true.
    if (typeof number === 'number' && Math.abs(number) <= limit) return number;
    refuse(`${place}.${field}`, `${quoted(input)} is no number from -${limit} to ${limit}`);
  }

  return {
    records(inputs) {
      checkCount('input.records', inputs.length);
      // One set for the whole request, so a repeated id is found at its second place.
      const ids = new Set<string>();
      return inputs.map((input, index) => {
        const place = `input.records[${index}]`;
        checkID(input.id, `${place}.id`, ids);
        if (input.source.trim() === '') refuse(`${place}.source`, 'is blank');
        const record: RecordContent = { id: input.id, ...content(input, place) };
        const recordedAt = instant(input.recordedAt, `${place}.recordedAt`);
        if (recordedAt !== undefined) record.recordedAt = recordedAt;
        return record;
      });
    },
    search: (input) => content(input, 'input.parameters'),
  };
}

export function checkRecordIDs(ids: readonly string[], place: string): void {
  checkCount(place, ids.length);
  const seen = new Set<string>();
  for (const [index, id] of ids.entries()) checkID(id, `${place}[${index}]`, seen);
}

function checkCount(place: string, count: number): void {
  if (count < 1 || count > MAX_RECORDS)
    refuse(place, `${grouped(count)} given, 1 to ${grouped(MAX_RECORDS)} are accepted`);
}

function checkID(id: string, place: string, seen: Set<string>): void {
  if (id.trim() === '') refuse(place, 'is blank');
  if (id.length > MAX_ID) refuse(place, `is longer than ${MAX_ID} characters`);
  // Edges are written as recordA:recordB:rule.
  if (id.includes(':')) refuse(place, `${quoted(id)} has a colon`);
  // A lone half of a surrogate pair is stored as another character: two ids would become one.
  if (/\p{Cc}/u.test(id) || !id.isWellFormed()) refuse(place, `${quoted(id)} has a control character`);
  // Compared as written: "a" and "a " are two ids.
  if (seen.has(id)) refuse(place, `${quoted(id)} stands twice in the request`);
  seen.add(id);
}

function checkedText(text: string, place: string, field: string): string {
  if (text.length > MAX_TEXT) refuse(`${place}.${field}`, `is longer than ${grouped(MAX_TEXT)} characters`);
  // A lone half of a surrogate pair becomes the replacement character. Texts can bear that, as
  // they don't identify a record.
  return text.toWellFormed();
}

function numberIn(text: string): number | undefined {
  // Only the first comma is replaced: "50,7" gives 50.7, and "1,234,5" becomes "1.234,5", which
  // the pattern turns down.
  const number = text.trim().replace(',', '.');
  // The pattern is stricter than `Number`, which would also take "0x10" and read an empty text as
  // 0.
  return /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(number) ? Number(number) : undefined;
}

/**
 * Returns the text as given, with its zone and fraction, rather than a converted time.
 */
function instant(input: unknown, place: string): string | undefined {
  if (input == null || (typeof input === 'string' && input.trim() === '')) return undefined;
  if (typeof input === 'string' && isInstant(input)) return input;
  refuse(place, `${quoted(input)} is no time like 2026-12-30T04:29:04Z`);
}

function isInstant(text: string): boolean {
  // Without a match all parts are undefined, and the next line ends the check. The offset is
  // required, since a time without one names no instant.
  const [, date, hour, minute, second] =
    /^(\d{4}-\d\d-\d\d)[Tt ](\d\d):(\d\d):(\d\d)(?:\.\d+)?(?:[Zz]|[+-](?:[01]\d|2[0-3]):[0-5]\d)$/.exec(text) ?? [];
  if (date === undefined) return false;
  const day = new Date(`${date}T00:00:00Z`);
  // Depending on the engine, 30 February is an invalid date or rolls over to 2 March. The first is
  // caught by `getTime`, the second because "2026-03-02" no longer starts with the given day.
  const isDay = !Number.isNaN(day.getTime()) && day.toISOString().startsWith(date);
  return isDay && Number(hour) < 24 && Number(minute) < 60 && Number(second) <= 60; // 60: a leap second
}
