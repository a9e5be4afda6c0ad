import { parseWallClock } from './date-time.ts';
import type { ExternalSchema, RequiredSearchParams } from './external-schema.ts';
import { isObject } from './is-object.ts';
import { fieldById } from './record-fields.ts';
import type { FieldType, SchemaConfig } from './use-cases.ts';
import { DEFAULT_SOURCE, normalizeTimestamp } from './vandrel-adapters.ts';

// An instance refuses a whole query that asks for a member that it doesn't define, or leaves out one that it requires.

type Parameters = { readonly [name: string]: unknown };

/** Told of each value that was dropped or filled in. */
type Report = (path: string, reason: string) => void;

/** Ask for a rule set exactly when `buildSearchVariables` is given one. */
export function buildSearchQuery({ capabilities, recordSelection }: ExternalSchema, withSearchRules = false): string {
  const variables = ['$parameters: SearchParams!'];
  const input = ['parameters: $parameters'];
  if (capabilities.paging) {
    variables.push('$page: Int', '$pageSize: Int');
    input.push('page: $page', 'pageSize: $pageSize');
  }
  if (withSearchRules && capabilities.searchRules) {
    variables.push('$searchRules: String');
    input.push('searchRules: $searchRules');
  }
  const ranking = (['score', 'hitScore', 'hits'] as const).filter((member) => capabilities[member]);
  return `query AmbletExternalSearch(${variables.join(', ')}) {
  search(input: { ${input.join(', ')} }) {
    ${capabilities.totalCount ? 'totalCount ' : ''}entities { ${['id', ...ranking].join(' ')} records { ${recordSelection} } }
  }
}`;
}

export function buildEntityQuery(schema: ExternalSchema): string {
  return entityQuery(schema, 'AmbletExternalEntity', 'entity');
}

/** Finds the entity of a record by the record's id. */
export function buildEntityByRecordQuery(schema: ExternalSchema): string {
  return entityQuery(schema, 'AmbletExternalEntityByRecord', 'entityByRecord');
}

function entityQuery({ capabilities, recordSelection }: ExternalSchema, name: string, field: string): string {
  const members = [
    'id',
    ...(capabilities.edges ? ['edges'] : []),
    ...(capabilities.duplicates ? ['duplicates'] : []),
    ...(capabilities.consistencyValues ? ['consistencyValues { key value count }'] : []),
    `records { ${recordSelection} }`,
  ];
  return `query ${name}($id: ID!) {
  ${field}(input: { id: $id }) { entity { ${members.join(' ')} } }
}`;
}

export interface SearchVariables {
  readonly parameters: Parameters;
  readonly page?: number;
  readonly pageSize?: number;
  readonly searchRules?: string;
}

export function buildSearchVariables(
  { capabilities, search, required }: ExternalSchema,
  parameters: Parameters,
  page: number,
  pageSize: number,
  searchRules?: string | null,
  report?: Report,
): SearchVariables {
  return {
    parameters: fillRequiredParams(coerceSearchParams(parameters, search, report), required, report),
    ...(capabilities.paging && { page, pageSize }),
    ...(searchRules && capabilities.searchRules && { searchRules }),
  };
}

/** Gives each parameter the type that the instance declares; forms and agents have mostly text. */
export function coerceSearchParams(parameters: Parameters, search: SchemaConfig, report?: Report): Parameters {
  return coerceBlock(parameters, search, (value, type, path) => {
    const coerced = coerceValue(value, type);
    if (coerced === DROP && !isBlankText(value)) report?.(path, `not a valid ${type}`);
    return coerced;
  });
}

/** Applies `coerce` to each value that the configuration knows, and leaves out those for which it gives `DROP`. */
export function coerceBlock(
  block: Parameters,
  config: SchemaConfig,
  coerce: (value: unknown, type: FieldType, path: string) => unknown,
  prefix = '',
): Parameters {
  const members = Object.entries(block).map(([key, value]) => {
    const path = prefix + key;
    if (value === null || value === undefined) return [key, DROP];
    if (isObject(value)) return [key, coerceBlock(value, config, coerce, `${path}.`)];
    const field = fieldById(config, path);
    // The instance's own error about a member that it doesn't know says more than a silent loss.
    if (!field) return [key, value];
    const typed = (item: unknown) => valueOfEnum(item, field.values) ?? coerce(item, field.type, path);
    if (!field.list) return [key, typed(value)];
    const items = itemsOf(value)
      .filter((item) => item !== null && item !== undefined && !isBlankText(item))
      .map(typed)
      .filter((item) => item !== DROP);
    return [key, items.length > 0 ? items : DROP];
  });
  return Object.fromEntries(members.filter(([, value]) => value !== DROP));
}

/** What a record of a JSON file has as a list, its row has as the text of one. */
function itemsOf(value: unknown): readonly unknown[] {
  if (Array.isArray(value)) return value;
  if (isText(value) && value.startsWith('[')) {
    try {
      const items: unknown = JSON.parse(value);
      const isPlain = Array.isArray(items) && items.every((item) => item === null || typeof item !== 'object');
      // Numbers that are too long would come out as others.
      if (isPlain && JSON.stringify(items) === value) return items;
    } catch {
      // A text that only begins like a list.
    }
  }
  return [value];
}

/** People and files write "not known" for NOT_KNOWN. */
function valueOfEnum(value: unknown, values: readonly string[] = []): string | undefined {
  const plain = (text: string) =>
    text
      .trim()
      .toLowerCase()
      .replace(/[\s-]+/g, '_');
  return isText(value) && !values.includes(value) ? values.find((name) => plain(name) === plain(value)) : undefined;
}

/** Stands for a value that the declared type can't express. */
export const DROP = Symbol('drop');

const TRUE_WORDS: readonly string[] = ['true', '1', 'yes'];
const FALSE_WORDS: readonly string[] = ['false', '0', 'no'];

export function coerceValue(value: unknown, type: FieldType): unknown {
  if (type === 'boolean') {
    if (typeof value === 'boolean') return value;
    const word = typeof value === 'string' ? value.trim().toLowerCase() : '';
    return TRUE_WORDS.includes(word) ? true : FALSE_WORDS.includes(word) ? false : DROP;
  }
  if (type === 'number') {
    const number = typeof value === 'string' && !isBlankText(value) ? Number(withPoint(value)) : value;
    return Number.isFinite(number) ? number : DROP;
  }
  const text = String(value);
  if (type === 'datetime') return normalizeTimestamp(text) ?? text;
  if (type === 'date') return wholeDay(text) ?? text;
  return text; // an empty text stays: it says that nothing was given
}

/** "54,32" is written so in much of Europe. "54,320" may be a thousand times as much, and stays as it is. */
function withPoint(number: string): string {
  return number.replace(/^(\s*[-+]?\d+),(\d{1,2}|\d{4,})(?=\s*$)/, '$1.$2');
}

/** "1.2.1980" as an instance reads it. A year or a month alone names no day. */
function wholeDay(text: string): string | undefined {
  const time = /^\d{4}(-\d\d)?$/.test(text.trim()) ? undefined : parseWallClock(text);
  return time === undefined ? undefined : new Date(time).toISOString().slice(0, 'yyyy-mm-dd'.length);
}

/** Adds what the instance requires and the caller left out, as the neutral value of its type. */
export function fillRequiredParams(
  parameters: Parameters,
  required: RequiredSearchParams,
  report?: Report,
): Parameters {
  const filled: { [name: string]: unknown } = { ...parameters };
  for (const name of required.objects) if (!isObject(filled[name])) filled[name] = {};
  for (const { path, type, list } of required.scalars) {
    const value = valueAt(filled, path);
    if (list) {
      if (!Array.isArray(value)) setPathCopying(filled, path, isText(value) && !isBlankText(value) ? [value] : []);
    } else if (isMissing(value, type)) {
      const neutral = path === 'source' ? DEFAULT_SOURCE : type === 'boolean' ? false : type === 'number' ? 0 : '';
      setPathCopying(filled, path, neutral);
      if (!isText(neutral)) report?.(path, `required ${type} with no schema default, sending ${neutral}`);
    }
  }
  return filled;
}

/** Writes at a dotted path into copies of the objects on the way: the caller still holds those. */
export function setPathCopying(target: { [name: string]: unknown }, path: string, value: unknown): void {
  const [name = '', ...inner] = path.split('.');
  if (inner.length === 0) {
    target[name] = value;
    return;
  }
  const block = isObject(target[name]) ? { ...target[name] } : {};
  setPathCopying(block, inner.join('.'), value);
  target[name] = block;
}

function isMissing(value: unknown, type: FieldType): boolean {
  if (type === 'boolean') return typeof value !== 'boolean';
  if (type === 'number') return !Number.isFinite(value);
  return !isText(value) || value === '';
}

export function valueAt(block: unknown, path: string): unknown {
  return path.split('.').reduce((at, name) => (isObject(at) && Object.hasOwn(at, name) ? at[name] : undefined), block);
}

function isText(value: unknown): value is string {
  return typeof value === 'string';
}

function isBlankText(value: unknown): boolean {
  return isText(value) && value.trim() === '';
}
