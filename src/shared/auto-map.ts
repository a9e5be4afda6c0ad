import { FULL_NAME_FIELD, FULL_NAME_PARTS, supportsFullName } from './full-name.ts';
import type { ColumnMapping } from './ipc-contracts/common.ts';
import { type FieldDef, getUseCaseConfig, type SchemaConfig, USE_CASE_IDS } from './use-cases.ts';

/** Headers that mean a person's whole name, without everything that isn't a letter or digit. */
export const WHOLE_PERSON_NAME: ReadonlySet<string> = new Set([
  'name',
  'fullname',
  'wholename',
  'personname',
  'completename',
  'displayname',
  'nameofperson',
]);

interface AutoMapOptions {
  /** Looks for columns that hold whole names. */
  fullName?: boolean;
  /** Cells of each column, which decide whether a plural header may feed a field of one value. */
  samples?: Readonly<Record<string, readonly string[]>>;
}

/** Proposes a target for each column, by its header: a field id, `FULL_NAME_FIELD`, or "" to leave the column out. */
export function autoMap(
  columns: readonly string[],
  config: Pick<SchemaConfig, 'fields'>,
  { fullName = false, samples = {} }: AutoMapOptions = {},
): ColumnMapping {
  function targetOf(column: string): string {
    const field = findField(column, config.fields);
    if (field) return field.id;
    const one = singular(column);
    const isSingleValued = Object.hasOwn(samples, column) && samples[column]!.every(isOneValue);
    return (one !== undefined && isSingleValued && findField(one, config.fields)?.id) || '';
  }

  // An instance may have other names for the parts of a name, as "name.given".
  const parts = FULL_NAME_PARTS.flatMap((part) => findField(part, config.fields)?.id ?? []);
  const isWholeName = (column: string) =>
    fullName && parts.length === FULL_NAME_PARTS.length && WHOLE_PERSON_NAME.has(normalizeColumn(column));
  const others = columns.filter((column) => !isWholeName(column)).map(targetOf);
  const missing = parts.filter((part) => !others.includes(part));

  /** Beside a part of it, "Name" is the other part; beside both, a whole name would overwrite them. */
  function wholeNameTarget(column: string): string {
    const isSplit = supportsFullName(config.fields.map(({ id }) => id));
    const own = isSplit ? '' : targetOf(column);
    if (own || missing.length === 0) return own;
    if (missing.length === 1 && isMereName(column)) return missing[0]!;
    return isSplit ? FULL_NAME_FIELD : '';
  }

  const targets = columns.map(
    (column) => [column, isWholeName(column) ? wholeNameTarget(column) : targetOf(column)] as const,
  );
  // Beside "Company", "Name" is whom to ask for there, and would take the company's place.
  const named = new Set(targets.flatMap(([column, target]) => (isMereName(column) ? [] : target)));
  return Object.fromEntries(
    targets.map(([column, target]) => [column, isMereName(column) && named.has(target) ? '' : target]),
  );
}

const isMereName = (column: string) => normalizeColumn(column) === 'name';

export function normalizeColumn(name: string): string {
  return name.toLowerCase().replace(/[^a-z0-9]/g, '');
}

export function findField(name: string, fields: readonly FieldDef[]): FieldDef | undefined {
  const wanted = normalize(name);
  for (const namesOf of [givenAliases, ownNames, aliasesByLabel, aliasesByName]) {
    const found = fields.find((field) => namesOf(field).some((text) => normalize(text) === wanted));
    if (found) return found;
  }
}

const normalize = (text: string) => text.toLowerCase().replace(/[^a-z0-9]/g, '_');

const givenAliases = ({ csvAliases = [] }: FieldDef) => csvAliases;
const ownNames = ({ id, label }: FieldDef) => [id, id.split('.').at(-1)!, label];

/** The fields of people and companies. */
export const USUAL_FIELDS: readonly FieldDef[] = USE_CASE_IDS.flatMap((id) => getUseCaseConfig(id).fields);

// An instance doesn't tell by what other names files know its fields: "Vorname" is a "First Name" there, too.

function aliasesByLabel({ label }: FieldDef): readonly string[] {
  return USUAL_FIELDS.find((usual) => normalize(usual.label) === normalize(label))?.csvAliases ?? [];
}

/** "surname" is a last name, and "name.given" a given name. A mere "name" may be anybody's. */
function aliasesByName({ id }: FieldDef): readonly string[] {
  const name = normalize(id.split('.').reverse().join(' '));
  return (name !== 'name' && USUAL_FIELDS.find(({ csvAliases }) => csvAliases?.includes(name))?.csvAliases) || [];
}

function singular(header: string): string | undefined {
  const name = header.trim();
  if (/ies$/i.test(name)) return `${name.slice(0, -3)}y`;
  if (/(s|x|z|ch|sh)es$/i.test(name)) return name.slice(0, -2);
  if (/(?!s)\p{L}s$/iu.test(name)) return name.slice(0, -1);
  return undefined;
}

/** A cell that packs several values matches nothing when it is searched whole. */
function isOneValue(cell: string): boolean {
  return !/[;|]|,\s/.test(cell);
}

/** The first saved template that maps exactly the columns of the file. */
export function templateForColumns<T extends { columnMapping: ColumnMapping }>(
  templates: readonly T[],
  columns: readonly string[],
): T | undefined {
  const names = new Set(columns);
  return templates.find(({ columnMapping }) => {
    const mapped = Object.keys(columnMapping);
    return mapped.length === names.size && mapped.every((column) => names.has(column));
  });
}
