import type { SearchParams } from '../../../../shared/entity-engine.ts';
import { getFieldValue, setNestedPath } from '../../../../shared/record-fields.ts';
import { searchValue } from '../../../../shared/search-tokens.ts';
import type { FieldDef } from '../../../../shared/use-cases.ts';

/** What is searched for, as texts by field id, in the order of the chips. */
export type Chips = ReadonlyMap<string, string>;

/** The parameters' values of offered fields; others have no chip. */
export function chipsOf(params: SearchParams | null, fields: readonly Pick<FieldDef, 'id'>[]): Chips {
  const offered = new Set(fields.map(({ id }) => id));
  const chips = new Map<string, string>();
  for (const path of leafPaths(params ?? {})) {
    const value = offered.has(path) ? getFieldValue(params ?? {}, path) : '';
    if (value) chips.set(path, value);
  }
  return chips;
}

function* leafPaths(block: object, prefix = ''): Generator<string> {
  for (const [name, value] of Object.entries(block)) {
    if (typeof value !== 'object' || value === null || Array.isArray(value)) yield prefix + name;
    else yield* leafPaths(value, `${prefix}${name}.`);
  }
}

export function paramsOf(
  chips: Chips,
  fields: readonly (Pick<FieldDef, 'id' | 'list'> & Partial<Pick<FieldDef, 'type'>>)[],
): SearchParams | null {
  if (chips.size === 0) return null;
  const params = {};
  for (const [id, value] of chips) {
    const { list, type } = fields.find((field) => field.id === id) ?? {};
    const written = (text: string) => searchValue(type, text);
    setNestedPath(params, id, list ? listItems(value).map(written) : written(value));
  }
  return params;
}

function listItems(text: string): string[] {
  return text
    .split(',')
    .map((item) => item.trim())
    .filter(Boolean);
}

/** A changed value keeps its place, a new one goes last, and an empty one goes. */
export function withChip(chips: Chips, fieldId: string, value: string): Chips {
  const next = new Map(chips);
  if (value) next.set(fieldId, value);
  else next.delete(fieldId);
  return next;
}
