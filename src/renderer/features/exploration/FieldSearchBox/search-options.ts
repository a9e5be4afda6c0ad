import { tokenize } from '../../../../shared/search-tokens.ts';
import type { FieldType } from '../../../../shared/use-cases.ts';

/** A field that can be searched by, named as the user reads it. */
export interface OfferedField {
  id: string;
  label: string;
  type: FieldType;
  group?: string | undefined;
  list?: boolean | undefined;
}

/** A line of the list under the box. */
export type SearchOption =
  /** The field's value is typed next. */
  | { kind: 'pick'; field: OfferedField }
  | { kind: 'set'; field: OfferedField; value: string }
  /** The text is searched for as it is. */
  | { kind: 'text'; value: string };

/** What is being typed: free text, or the value of the pending field. */
export interface Draft {
  text: string;
  pending: OfferedField | null;
}

export function searchOptions({ text, pending }: Draft, fields: readonly OfferedField[]): readonly SearchOption[] {
  if (pending) {
    return pending.type === 'boolean' ? ['true', 'false'].map((value) => ({ kind: 'set', field: pending, value })) : [];
  }
  const pick = (field: OfferedField): SearchOption => ({ kind: 'pick', field });
  const value = text.trim();
  if (value === '') return fields.map(pick);

  const typed = value.toLowerCase();
  const places = fields.map((field) => ({ field, at: field.label.toLowerCase().indexOf(typed) }));
  const named = [...places.filter(({ at }) => at === 0), ...places.filter(({ at }) => at > 0)];
  const lines = named.length > 0 ? named.map(({ field }) => pick(field)) : fieldsFor(value, fields);
  return [...lines, { kind: 'text', value }];
}

/** The text as the value of each field that may hold it. */
export function fieldsFor(value: string, fields: readonly OfferedField[]): Extract<SearchOption, { kind: 'set' }>[] {
  return fields.filter(({ type }) => type !== 'boolean').map((field) => ({ kind: 'set', field, value }));
}

/** The line that Enter chooses when none was picked; -1 for none. */
export function defaultOption(options: readonly SearchOption[], { text, pending }: Draft): number {
  const value = text.trim();
  if (pending) {
    const same = options.findIndex((option) => option.kind === 'set' && option.value === value);
    return same === -1 && options.length > 0 ? 0 : same;
  }
  if (value === '') return -1;
  return options[0]?.kind === 'pick' ? 0 : options.length - 1;
}

/** The text may still become the name of a field: it isn't searched for by itself. */
export function mayNameField({ text, pending }: Draft, options: readonly SearchOption[]): boolean {
  return !pending && text.trim() !== '' && options[0]?.kind === 'pick';
}

/** "City = Berlin" is a value of the field City. */
export function fieldExpression(text: string, fields: readonly OfferedField[]): Draft | undefined {
  const end = text.indexOf('=');
  if (end < 1) return undefined;
  const name = text.slice(0, end).trim().toLowerCase();
  const pending = fields.find(({ id, label }) => name === id.toLowerCase() || name === label.toLowerCase());
  return pending && { pending, text: text.slice(end + 1).trimStart() };
}

/**
 * "First name Anna last name Berg": values behind the names of their fields, by the fields' ids. Null for a text that
 * doesn't begin with such a name.
 */
export function namedValues(text: string, fields: readonly OfferedField[]): ReadonlyMap<string, string> | null {
  const names = new Map(
    fields.flatMap(({ id, label }) => [id, label].map((name) => [tokenize(name.toLowerCase()).join(' '), id])),
  );
  const words = tokenize(text);
  const values = new Map<string, string>();
  let fieldId: string | undefined;
  for (let at = 0; at < words.length; at++) {
    // The last word is always a value: "Street" may be somebody's last name.
    for (let end = words.length - 1; end > at; end--) {
      const named = names.get(words.slice(at, end).join(' ').toLowerCase());
      if (named === undefined || values.has(named)) continue;
      fieldId = named;
      at = end;
      break;
    }
    if (fieldId === undefined) return null;
    values.set(fieldId, [values.get(fieldId) ?? [], words[at]!].flat().join(' '));
  }
  return values.size > 0 ? values : null;
}

/** What would complete the typed text to the name of the field. */
export function completion(text: string, { label }: OfferedField): string {
  const isStart = label.toLowerCase().startsWith(text.toLowerCase());
  return isStart ? `${label.slice(text.length)} =` : ` → ${label} =`;
}
