import { parseDateTime } from './date-time.ts';
import { formatDateTime } from './format.ts';
import { isObject } from './is-object.ts';
import { type FieldDef, getSummaryFields, type SchemaConfig } from './use-cases.ts';

/** An engine's record as it answers it, with the schema's fields at their dotted paths. */
export interface Record {
  readonly id: string;
  readonly source: string;
  readonly sourceID?: string | null;
  readonly recordedAt?: string | null;
  /** The engine's cleaned copies of the normalised fields, at the same paths. */
  readonly normalized?: object | null;
  readonly [member: string]: unknown;
}

/** The records that describe one real-world party. */
export interface Entity {
  readonly id: string;
  readonly records: readonly Record[];
  /** `recordA:recordB:rule`; only the first two colons separate. */
  readonly edges: readonly string[];
  readonly consistencyValues?: readonly ConsistencyValue[];
}

export interface ConsistencyValue {
  readonly key: string;
  readonly value: string;
  readonly count: number;
}

/** The value at a dotted path as one text. Lists fan out over their elements, whose texts are joined by ", ". */
export function getFieldValue(record: object, fieldId: string): string {
  return textAt(record, fieldId.split('.'), 0);
}

/** The engine's cleaned copy of the value. */
export function getNormalizedValue(record: { normalized?: unknown }, fieldId: string): string {
  return textAt(record.normalized, fieldId.split('.'), 0);
}

function textAt(value: unknown, path: readonly string[], depth: number): string {
  if (value === null || value === undefined) return '';
  if (Array.isArray(value)) {
    return value
      .map((element) => textAt(element, path, depth))
      .filter((text) => text !== '')
      .join(', ');
  }
  const member = path[depth];
  if (member === undefined) return typeof value === 'object' ? JSON.stringify(value) : String(value);
  if (typeof value !== 'object' || !Object.hasOwn(value, member)) return '';
  return textAt((value as { [member: string]: unknown })[member], path, depth + 1);
}

/**
 * Writes a value at a dotted path, making the objects on the way; a text or list that stands there gives way.
 * Paths come from templates, agents and foreign schemas: one that would reach into what all objects share is skipped.
 */
export function setNestedPath(target: object, fieldId: string, value: unknown): void {
  const path = fieldId.split('.');
  if (!isSafePath(path)) return;
  let block = target as { [member: string]: unknown };
  for (const member of path.slice(0, -1)) {
    const next = Object.hasOwn(block, member) ? block[member] : undefined;
    if (typeof next !== 'object' || next === null || Array.isArray(next)) block[member] = {};
    block = block[member] as typeof block;
  }
  block[path.at(-1)!] = value;
}

/** Fields by their dotted ids, as agents may name them, put where engines look for them; what is nested already stays so. */
export function nestFields(fields: object): { [member: string]: unknown } {
  const nested = {};
  const place = (members: object, prefix: string) => {
    for (const [name, value] of Object.entries(members)) {
      if (isObject(value)) place(value, `${prefix}${name}.`);
      else setNestedPath(nested, prefix + name, value);
    }
  };
  place(fields, '');
  return nested;
}

function isSafePath(path: readonly string[]): boolean {
  return !path.some((member) => member === '__proto__' || member === 'constructor' || member === 'prototype');
}

export function fieldById(config: SchemaConfig, fieldId: string): FieldDef | undefined {
  return config.fields.find((field) => field.id === fieldId);
}

/** The value to compare and group by: the engine's normalised copy where there is one, else the value as delivered. */
export function getPreferredFieldValue(record: object, config: SchemaConfig, fieldId: string): string {
  const field = fieldById(config, fieldId);
  return field ? preferredValue(record, field) : getFieldValue(record, fieldId);
}

/** `getPreferredFieldValue` for callers that hold the field already. */
export function preferredValue(record: object, { id, normalized }: FieldDef): string {
  return (normalized && getNormalizedValue(record, id)) || getFieldValue(record, id);
}

/**
 * The engine gives no copy of "n/a" and the like. What it left out of a record that it has cleaned counts as no value,
 * so that it never hides the real one of another record.
 */
export function knownValue(record: { normalized?: unknown }, field: FieldDef): string {
  const copy = field.normalized ? getNormalizedValue(record, field.id) : '';
  if (copy !== '') return copy;
  return field.normalized && hasText(record.normalized) ? '' : getFieldValue(record, field.id);
}

function hasText(value: unknown): boolean {
  if (typeof value === 'object' && value !== null) return Object.values(value).some(hasText);
  return value !== undefined && value !== null && value !== '';
}

/** Reads a field of an entity's records. A text that may be a placeholder counts only where no record has another. */
export function entityValueReader(
  records: readonly object[],
  config: SchemaConfig,
  fieldId: string,
): (record: object) => string {
  const field = fieldById(config, fieldId);
  if (!field) return (record) => getFieldValue(record, fieldId);
  const read = records.some((record) => knownValue(record, field) !== '') ? knownValue : preferredValue;
  return (record) => read(record, field);
}

/** The id of the records table's column whose texts are the preferred values. */
export function normalizedColumnId(config: SchemaConfig, fieldId: string): string {
  return fieldById(config, fieldId)?.normalized ? `normalized.${fieldId}` : fieldId;
}

export function formatFieldValue(field: FieldDef, value: string | null | undefined): string {
  if (!value) return '';
  const time = field.type === 'datetime' ? parseDateTime(value) : undefined;
  return time === undefined ? value : formatDateTime(time, { dateStyle: 'medium', timeStyle: 'short' });
}

const CAPITALIZED_FIELD_IDS: readonly string[] = ['firstName', 'lastName', 'companyName'];

/** The engine's normalised names are in lower case; capitals inside a word stay as they are. */
export function capitalizeName(value: string): string {
  return value.replace(/(?<=^|[\s'-])\p{L}/gu, (letter) => letter.toLocaleUpperCase());
}

export function capitalizeFieldValue(fieldId: string, value: string): string {
  return CAPITALIZED_FIELD_IDS.includes(fieldId) ? capitalizeName(value) : value;
}

/** The preferred value as people read it, wherever it stands outside a data table. */
export function getDisplayFieldValue(record: object, config: SchemaConfig, fieldId: string): string {
  const field = fieldById(config, fieldId);
  const text = field ? formatFieldValue(field, preferredValue(record, field)) : getFieldValue(record, fieldId);
  return capitalizeFieldValue(fieldId, text);
}

/** The display value for the AI service: the same in every language of the program. */
export function promptValue(record: object, config: SchemaConfig, fieldId: string): string {
  const value = getPreferredFieldValue(record, config, fieldId);
  const time = fieldById(config, fieldId)?.type === 'datetime' ? parseDateTime(value) : undefined;
  return capitalizeFieldValue(fieldId, time === undefined ? value : new Date(time).toISOString().slice(0, 10));
}

/** An entity's one-line label, from its golden record; empty when no label field has a value. */
export function summarize(record: object, config: SchemaConfig): string {
  return getSummaryFields(config)
    .map((fieldId) => getDisplayFieldValue(record, config, fieldId))
    .filter((text) => text !== '')
    .join(' ');
}
