/** What callers deliver and read: the engine's records, in the form of the GraphQL schema. */
export type UseCase = 'person' | 'company';

export interface Address {
  street?: string;
  houseNumber?: string;
  postalCode?: string;
  city?: string;
  country?: string;
  lat?: number;
  lng?: number;
}

/** A record's content after the checks at the border: texts that were null, empty or blank are absent. */
export interface RecordContent {
  id: string;
  source: string;
  sourceID?: string;
  firstName?: string;
  lastName?: string;
  dateOfBirth?: string;
  email?: string;
  phone?: string;
  companyName?: string;
  registrationNumber?: string;
  address?: Address;
  recordedAt?: string;
}

/** The readable normalised copies that users see beside the content. */
export interface NormalizedContent {
  firstName?: string;
  lastName?: string;
  dateOfBirth?: string;
  email?: string;
  phone?: string;
  companyName?: string;
  legalForm?: string;
  registrationNumber?: string;
  address?: Address;
}

/** What a search gives: a record without an id. */
export type SearchParameters = Omit<RecordContent, 'id' | 'recordedAt'>;

/** What is written as text, beside the source that every record has. */
export const textFields = {
  person: ['sourceID', 'firstName', 'lastName', 'dateOfBirth', 'email', 'phone'],
  company: ['sourceID', 'companyName', 'registrationNumber'],
} as const satisfies Record<UseCase, readonly (keyof SearchParameters)[]>;
export const addressTexts = [
  'street',
  'houseNumber',
  'postalCode',
  'city',
  'country',
] as const satisfies readonly (keyof Address)[];
