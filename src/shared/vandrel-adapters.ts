import { parseDateTime } from './date-time.ts';
import { givenText } from './given-text.ts';
import type { UnreadTimes } from './ipc-contracts/common.ts';
import { isObject } from './is-object.ts';
import type { UseCaseId } from './use-cases.ts';

type Members = { readonly [member: string]: unknown };

/** The source of records and searches that name none. */
export const DEFAULT_SOURCE = 'amblet';

const ADDRESS_KEYS: readonly string[] = ['street', 'houseNumber', 'postalCode', 'city', 'country', 'lat', 'lng'];

export interface RecordInput extends Members {
  readonly id: string;
  readonly source: string;
}

/** Removes the `__typename` keys that a GraphQL client adds, at every depth. */
export function stripTypename<Value>(value: Value): Value {
  if (Array.isArray(value)) return value.map(stripTypename) as Value;
  if (typeof value !== 'object' || value === null) return value;
  const members = Object.entries(value).filter(([key]) => key !== '__typename');
  return Object.fromEntries(members.map(([key, member]) => [key, stripTypename(member)])) as Value;
}

/** Gathers the address of a record whose rows held it flat; what its `address` says already wins. */
export function splitAddress(record: Members): { top: Members; address: Members } {
  const address = isObject(record.address) ? { ...record.address } : {};
  const top: [string, unknown][] = [];
  for (const [key, value] of Object.entries(record)) {
    if (ADDRESS_KEYS.includes(key)) address[key] ??= value;
    else if (key !== 'address') top.push([key, value]);
  }
  return { top: Object.fromEntries(top), address };
}

/** A parsed row as the local engine takes it. */
export function toRecordInput(record: Members, useCaseId: UseCaseId, fallbackSource?: string): RecordInput {
  const { top, address } = splitAddress(record);
  const { recordedAt, ...others } = top;
  const time = normalizeTimestamp(recordedAt);
  return {
    ...others,
    id: engineRecordId(ensureRecordId(record).id),
    source: givenText(record.source) ?? givenText(fallbackSource) ?? DEFAULT_SOURCE,
    ...(time !== undefined && { recordedAt: time }),
    ...((useCaseId === 'person' || Object.keys(address).length > 0) && { address }),
  };
}

/** The record under its own id, or under a new one when it has none. */
export function ensureRecordId<Given extends Members>(record: Given): Given & { readonly id: string } {
  return { ...record, id: givenText(record.id) ?? crypto.randomUUID() };
}

/**
 * The engine cuts its edges at colons, so no id of its own holds one. A "%" stays as it is: an id that the engine
 * answered has to name the same record when an agent or an exported file brings it back.
 */
export function engineRecordId(id: string): string {
  return id.replaceAll(':', '%3A');
}

/** Search parameters as the local engine takes them: it insists on a source, and for people on an address. */
export function toSearchParams(parameters: Members, useCaseId: UseCaseId): Members {
  return {
    ...parameters,
    source: givenText(parameters.source) ?? DEFAULT_SOURCE,
    ...(useCaseId === 'person' && { address: parameters.address ?? {} }),
  };
}

/** An instant as the engine's time scalar reads it, or `undefined`: an unreadable time must not cost the record. */
export function normalizeTimestamp(value: unknown): string | undefined {
  const time = value instanceof Date ? value.getTime() : typeof value === 'string' ? parseDateTime(value) : undefined;
  if (time === undefined || Number.isNaN(time)) return undefined;
  const text = new Date(time).toISOString();
  // Only the years 0 to 9999 have four digits: "9999-12-31 23:59" west of Greenwich is already the year 10000.
  return text.length === '2024-05-01T00:00:00.000Z'.length ? text : undefined;
}

/** Counts a record's time of recording where it is given and can't be read: the newest address is told by it. */
export function countedIfUnread(unread: UnreadTimes | undefined, recordedAt: unknown): UnreadTimes | undefined {
  const given = givenText(recordedAt);
  if (given === undefined || normalizeTimestamp(recordedAt) !== undefined) return unread;
  return { count: (unread?.count ?? 0) + 1, example: unread?.example ?? given };
}

export interface HitSummary {
  readonly matched: number;
  readonly total: number;
  readonly ruleCount: number;
}

/** How many of an entity's records a search hit, and by how many rules; null outside a search. */
export function summarizeHits(
  hits: { readonly [recordId: string]: readonly string[] } | null | undefined,
  total: number,
): HitSummary | null {
  const rules = Object.values(hits ?? {});
  return rules.length === 0 ? null : { matched: rules.length, total, ruleCount: new Set(rules.flat()).size };
}
