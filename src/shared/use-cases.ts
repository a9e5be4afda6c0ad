export const USE_CASE_IDS = ['person', 'company'] as const;
export type UseCaseId = (typeof USE_CASE_IDS)[number];

export type FieldType = 'text' | 'number' | 'date' | 'datetime' | 'boolean';

export interface FieldDef {
  /** Dotted where the value lies in a nested block of the record: `address.street`. */
  readonly id: string;
  readonly label: string;
  readonly type: FieldType;
  /** The engine keeps a cleaned copy of the value in the record's `normalized` block. */
  readonly normalized?: boolean;
  readonly group?: string;
  readonly placeholder?: string;
  /** Only an explicit `false` makes a field display-only. */
  readonly searchable?: boolean;
  /** Lower-case column names of data files; the first one heads the column in exports. */
  readonly csvAliases?: readonly string[];

  // Set only on the fields of an external instance's schema:
  readonly list?: boolean;
  /** The only ones that it takes. */
  readonly values?: readonly string[];
  /** The instance's own name of a field that is read as `source` or `recordedAt`. */
  readonly queryField?: string;
  readonly goldenHidden?: boolean;
  readonly goldenRank?: number;
}

/** The fields by which the records of a connection are read: a use case's, or those of an external instance. */
export interface SchemaConfig {
  readonly id: UseCaseId | 'custom';
  readonly label: string;
  readonly fields: readonly FieldDef[];
  readonly summaryFields: readonly string[];
  /** The user's own choice of label fields; an empty list labels entities by nothing. */
  readonly labelFields?: readonly string[];
}

export interface UseCaseConfig extends Omit<SchemaConfig, 'labelFields'> {
  readonly id: UseCaseId;
}

const ADDRESS_FIELDS: readonly FieldDef[] = [
  {
    id: 'address.street',
    label: 'Street',
    type: 'text',
    normalized: true,
    group: 'Address',
    placeholder: 'e.g. 123 Main St',
    csvAliases: ['street', 'strasse', 'straße', 'address', 'street_address'],
  },
  {
    id: 'address.houseNumber',
    label: 'House Number',
    type: 'text',
    normalized: true,
    group: 'Address',
    placeholder: 'e.g. 123',
    csvAliases: ['house_number', 'houseno', 'house_no', 'hausnummer', 'hnr', 'street_number'],
  },
  {
    id: 'address.postalCode',
    label: 'Postal Code',
    type: 'text',
    normalized: true,
    group: 'Address',
    placeholder: 'e.g. 10001',
    csvAliases: ['postal_code', 'postalcode', 'zip', 'plz', 'postcode', 'zip_code'],
  },
  {
    id: 'address.city',
    label: 'City',
    type: 'text',
    normalized: true,
    group: 'Address',
    placeholder: 'e.g. New York',
    csvAliases: ['city', 'stadt', 'town', 'ort'],
  },
  {
    id: 'address.country',
    label: 'Country',
    type: 'text',
    normalized: true,
    group: 'Address',
    placeholder: 'e.g. US',
    csvAliases: ['country', 'land', 'nation', 'country_code'],
  },
];

function coordinateFields(latitude: string, longitude: string): FieldDef[] {
  return [
    {
      id: 'address.lat',
      label: 'Latitude',
      type: 'number',
      normalized: true,
      searchable: false,
      group: 'Address',
      placeholder: `e.g. ${latitude}`,
      csvAliases: ['lat', 'latitude'],
    },
    {
      id: 'address.lng',
      label: 'Longitude',
      type: 'number',
      normalized: true,
      searchable: false,
      group: 'Address',
      placeholder: `e.g. ${longitude}`,
      csvAliases: ['lng', 'lon', 'longitude'],
    },
  ];
}

const PROVENANCE_FIELDS: readonly FieldDef[] = [
  {
    id: 'source',
    label: 'Source',
    type: 'text',
    group: 'Provenance',
    placeholder: 'e.g. crm_export',
    csvAliases: ['source', 'quelle', 'source_system', 'system'],
  },
  {
    id: 'sourceID',
    label: 'Source ID',
    type: 'text',
    group: 'Provenance',
    placeholder: 'e.g. row identifier in the source system',
    csvAliases: ['source_id', 'sourceid', 'source_record_id', 'external_id', 'externalid'],
  },
  {
    id: 'recordedAt',
    label: 'Recorded At',
    type: 'datetime',
    searchable: false,
    csvAliases: [
      'recorded_at',
      'recordedat',
      'received_at',
      'receivedat',
      'created_at',
      'createdat',
      'timestamp',
      'datum',
      'zeitpunkt',
      'aufgezeichnet_am',
      'erfasst_am',
    ],
  },
];

const configs: Readonly<Record<UseCaseId, UseCaseConfig>> = {
  person: {
    id: 'person',
    label: 'Person',
    summaryFields: ['firstName', 'lastName', 'email', 'dateOfBirth'],
    fields: [
      {
        id: 'firstName',
        label: 'First Name',
        type: 'text',
        normalized: true,
        group: 'Identity',
        placeholder: 'e.g. Clara',
        csvAliases: ['first_name', 'firstname', 'vorname', 'given_name', 'givenname'],
      },
      {
        id: 'lastName',
        label: 'Last Name',
        type: 'text',
        normalized: true,
        group: 'Identity',
        placeholder: 'e.g. Winter',
        csvAliases: ['last_name', 'lastname', 'nachname', 'surname', 'family_name'],
      },
      {
        id: 'dateOfBirth',
        label: 'Date of Birth',
        type: 'text',
        normalized: true,
        group: 'Identity',
        placeholder: 'YYYY-MM-DD',
        csvAliases: ['date_of_birth', 'dob', 'birth_date', 'birthdate', 'geburtsdatum'],
      },
      {
        id: 'email',
        label: 'Email',
        type: 'text',
        normalized: true,
        group: 'Contact',
        placeholder: 'clara.winter@example.com',
        csvAliases: ['email', 'e_mail', 'e-mail', 'mail'],
      },
      {
        id: 'phone',
        label: 'Phone',
        type: 'text',
        normalized: true,
        group: 'Contact',
        placeholder: '+1-555-123-4567',
        csvAliases: ['phone', 'telefon', 'telephone', 'mobile', 'cell', 'phone_number'],
      },
      ...ADDRESS_FIELDS,
      ...coordinateFields('41.8781', '-87.6298'),
      ...PROVENANCE_FIELDS,
    ],
  },
  company: {
    id: 'company',
    label: 'Company',
    summaryFields: ['companyName', 'registrationNumber', 'address.country'],
    fields: [
      {
        id: 'companyName',
        label: 'Company Name',
        type: 'text',
        normalized: true,
        group: 'Identity',
        placeholder: 'e.g. Winter Trading Ltd',
        csvAliases: ['company_name', 'company', 'firmenname', 'firma', 'name', 'organisation'],
      },
      {
        id: 'registrationNumber',
        label: 'Registration Number',
        type: 'text',
        normalized: true,
        group: 'Identity',
        placeholder: 'e.g. 12-3456789',
        csvAliases: ['registration_number', 'reg_number', 'reg_no', 'handelsregisternummer', 'hr_nummer'],
      },
      ...ADDRESS_FIELDS,
      ...coordinateFields('52.5200', '13.4050'),
      ...PROVENANCE_FIELDS,
    ],
  },
};

export function isUseCaseId(id: string): id is UseCaseId {
  return Object.hasOwn(configs, id);
}

export function getUseCaseConfig(id: UseCaseId): UseCaseConfig;
export function getUseCaseConfig(id: string): UseCaseConfig | undefined;
export function getUseCaseConfig(id: string): UseCaseConfig | undefined {
  return isUseCaseId(id) ? configs[id] : undefined;
}

/** The fields that describe the real-world party and can be compared. */
export function getAttributeFields(config: SchemaConfig): FieldDef[] {
  return config.fields.filter((field) => field.searchable !== false && field.id !== 'sourceID');
}

/** The fields to group and colour records by: also their source, which engines that run elsewhere don't search by. */
export function getGroupingFields(config: SchemaConfig): FieldDef[] {
  const attributes = new Set(getAttributeFields(config));
  return config.fields.filter((field) => field.id === 'source' || attributes.has(field));
}

/** The fields that a golden record shows, in display order; its sources are shown apart, in one row. */
export function getGoldenRecordFields(config: SchemaConfig): FieldDef[] {
  // Not Infinity: the difference of two unranked fields has to be 0.
  const rank = (field: FieldDef) => field.goldenRank ?? Number.MAX_SAFE_INTEGER;
  return getAttributeFields(config)
    .filter((field) => field.id !== 'source' && !field.goldenHidden)
    .sort((a, b) => rank(a) - rank(b));
}

/** The ids of the fields that make up an entity's one-line label. */
export function getSummaryFields(config: SchemaConfig): readonly string[] {
  return config.labelFields ?? config.summaryFields;
}

function canonicalHeaders({ fields }: UseCaseConfig): string[] {
  return fields.map((field) => field.csvAliases?.[0] ?? field.id);
}

/** The column names of a use case's data files, in field order. */
export const useCaseCanonicalHeaders: Readonly<Record<UseCaseId, readonly string[]>> = {
  person: canonicalHeaders(configs.person),
  company: canonicalHeaders(configs.company),
};
