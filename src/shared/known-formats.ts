import { autoMap } from './auto-map.ts';
import { FULL_NAME_FIELD, supportsFullName } from './full-name.ts';
import type { ColumnMapping } from './ipc-contracts/common.ts';
import type { SchemaConfig } from './use-cases.ts';

type ScreeningRole = 'wholeName' | 'birthDate' | 'country' | 'phone' | 'email';

/** What the records of a schema describe, as far as its fields tell. */
export type ProfileKind = 'person' | 'company' | 'unknown';

/** A file that is published again and again with the same columns. */
export interface KnownFormat {
  readonly id: string;
  readonly name: string;
  readonly columns: readonly string[];
  /** Identifies a row in every version of the file. */
  readonly keyColumn: string;
  readonly roles: Readonly<Record<string, ScreeningRole>>;
  /** The column that tells people from companies, with the values that mean each. */
  readonly typeColumn: {
    readonly column: string;
    readonly person: readonly string[];
    readonly company: readonly string[];
  };
}

export const KNOWN_FORMATS: readonly KnownFormat[] = [
  {
    id: 'opensanctions-targets-simple',
    name: 'OpenSanctions',
    columns: [
      'id',
      'schema',
      'name',
      'aliases',
      'birth_date',
      'countries',
      'addresses',
      'identifiers',
      'sanctions',
      'phones',
      'emails',
      'program_ids',
      'dataset',
      'first_seen',
      'last_seen',
      'last_change',
    ],
    keyColumn: 'id',
    roles: { name: 'wholeName', birth_date: 'birthDate', countries: 'country', phones: 'phone', emails: 'email' },
    typeColumn: { column: 'schema', person: ['Person'], company: ['Organization', 'Company', 'LegalEntity'] },
  },
];

/** The names that a role's field goes by, first our own use cases' and then those usual in other schemas. */
export const ROLE_SPELLINGS: Readonly<Record<Exclude<ScreeningRole, 'wholeName'>, readonly string[]>> = {
  birthDate: ['date_of_birth', 'dateOfBirth', 'birthDate', 'birth_date', 'dob'],
  country: ['country', 'countryCode', 'nationality'],
  phone: ['phone', 'phoneNumber', 'telephone'],
  email: ['email', 'emailAddress'],
};

export interface FormatSuggestion {
  format: KnownFormat;
  kind: ProfileKind;
  columnMapping: ColumnMapping;
}

/** The format whose columns are exactly these, in whatever order. */
export function detectKnownFormat(columns: readonly string[]): KnownFormat | undefined {
  const names = new Set(columns.map((column) => column.trim()));
  return KNOWN_FORMATS.find(
    (format) => format.columns.length === names.size && format.columns.every((column) => names.has(column)),
  );
}

type Schema = Pick<SchemaConfig, 'id' | 'fields'>;

const lastSegment = (fieldId: string) => fieldId.split('.').at(-1)!;

export function profileKind(config: Schema): ProfileKind {
  if (config.id !== 'custom') return config.id;
  const names = config.fields.map((field) => lastSegment(field.id));
  const isPerson = names.some((name) =>
    /^(first_?name|last_?name|given_?name|surname|date_?of_?birth|dob|birth)/i.test(name),
  );
  const isCompany = names.some((name) => /company|organi[sz]ation|registration|legal_?form/i.test(name));
  if (isPerson === isCompany) return 'unknown';
  return isPerson ? 'person' : 'company';
}

/** The target of a column that holds the whole name of a person or company; "" when the schema has none. */
export function wholeNameField({ fields }: Schema, kind: ProfileKind): string {
  const ids = fields.map((field) => field.id);
  if (kind === 'company') return ids.find((id) => /(company|organi[sz]ation)_?name/i.test(id)) ?? '';
  if (supportsFullName(ids)) return FULL_NAME_FIELD;
  return ids.find((id) => /^(full_?)?name$/i.test(lastSegment(id))) ?? '';
}

/** The field of a role, or "" when the schema has none. */
export function roleField(config: Schema, role: keyof typeof ROLE_SPELLINGS): string {
  for (const header of ROLE_SPELLINGS[role]) {
    const target = autoMap([header], config)[header];
    if (target) return target;
  }
  return '';
}

/** A whole mapping for a file of a known format, with the columns that nothing can use left out. */
export function suggestForFormat(format: KnownFormat, config: Schema): FormatSuggestion {
  const kind = profileKind(config);
  const targetOf = (role: ScreeningRole | undefined) => {
    if (role === undefined) return '';
    if (role === 'wholeName') return wholeNameField(config, kind);
    return kind === 'company' && role !== 'country' ? '' : roleField(config, role);
  };
  const columnMapping = Object.fromEntries(format.columns.map((column) => [column, targetOf(format.roles[column])]));
  return { format, kind, columnMapping };
}

export function suggestScreening(columns: readonly string[], config: Schema): FormatSuggestion | undefined {
  const format = detectKnownFormat(columns);
  return format && suggestForFormat(format, config);
}
