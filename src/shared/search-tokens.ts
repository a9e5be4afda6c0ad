import { isoDate } from './assessment-compare.ts';
import { setNestedPath } from './record-fields.ts';
import type { FieldDef, FieldType } from './use-cases.ts';

// Text typed without naming fields: its words, and the search that comes of them once each has its field.

/** What a word looks like, in the terms that the AI service is briefed with. */
export const TOKEN_SHAPES = ['email', 'date', 'number', 'phone', 'code', 'word', 'other'] as const;
export type TokenShape = (typeof TOKEN_SHAPES)[number];

/** How many words are read, how long each may be, and between how many fields the AI service chooses. */
export const MAX_TOKENS = 30;
export const MAX_TOKEN_LENGTH = 200;
export const MAX_ASSIGNABLE_FIELDS = 255;

/** Blanks, commas and semicolons separate words; quotation marks hold several together. */
export function tokenize(text: string): string[] {
  return Array.from(text.matchAll(/"([^"]*)"|[^\s,;"]+/g), ([word, phrase]) =>
    (phrase ?? word).trim().replace(/\s+/g, ' '),
  ).filter(Boolean);
}

export function tokenShape(token: string): TokenShape {
  if (/^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(token)) return 'email';
  if (isoDate(token)) return 'date';
  if (/^\d+$/.test(token)) return 'number';
  const digits = token.replace(/\D/g, '').length;
  if (/^\+?[\d()./\s-]+$/.test(token) && digits >= (token.startsWith('+') ? 3 : 6)) return 'phone';
  if (/^[\p{L}\p{N}./-]+$/u.test(token) && /\p{L}/u.test(token) && /\d/.test(token)) return 'code';
  if (/^\p{L}[\p{L}\p{M}'’.\s-]*$/u.test(token)) return 'word';
  return 'other';
}

/** A date that was typed in any unmistakable form, as every engine reads it; all else as it was typed. */
export function searchValue(type: FieldType | undefined, text: string): string {
  return ((type === 'date' || type === 'datetime') && isoDate(text)) || text;
}

/** The search for `base` and for each token in its field. Tokens of one field are joined in the order typed. */
export function paramsFromAssignment(
  tokens: readonly string[],
  fieldIds: readonly (string | null)[],
  fields: readonly Pick<FieldDef, 'id' | 'type' | 'list'>[],
  base: object | null,
): Record<string, unknown> {
  const params = structuredClone({ ...base });
  for (const { id, type, list } of fields) {
    const typed = tokens.filter((_, index) => fieldIds[index] === id);
    if (typed.length === 0) continue;
    const written = (text: string) => searchValue(type, text);
    const before = [valueAt(params, id)].flat().flatMap((value) => String(value ?? '').trim() || []);
    const value = list ? [...before, ...typed.map(written)] : [...before, written(typed.join(' '))].join(' ');
    setNestedPath(params, id, value);
  }
  return params;
}

function valueAt(params: object, fieldId: string): unknown {
  let value: unknown = params;
  for (const member of fieldId.split('.')) value = (value as Record<string, unknown> | undefined)?.[member];
  return value;
}
