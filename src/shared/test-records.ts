/*
 * Sample records with raw values beside their normalised forms, for people and for companies.
 * Within each group some records belong together without agreeing in everything: a1 and a3 share
 * an email address only once its case is normalised, while a1 and a2 share the name but not the
 * address. Gaps come in several forms on purpose of comparison: a null, an empty object, an object
 * full of nulls, or a member that is absent from normalized. Code that reads these records has to
 * cope with each of them.
 */
import type { Record } from './record-fields.ts';

/** Anna Berg as three sources know her, and Ben Lund: the records that the tests of this folder share. */
export const annaCrm: Record = {
  id: 'a1',
  source: 'crm',
  sourceID: '1001',
  firstName: 'Anna',
  lastName: 'Berg',
  dateOfBirth: '1980-03-04',
  email: 'Anna.Berg@example.com',
  phone: '040 123456',
  address: {
    street: 'Hafenstraße',
    houseNumber: '7',
    postalCode: '20457',
    city: 'Hamburg',
    country: 'Germany',
    lat: 53.54,
    lng: 9.99,
  },
  recordedAt: '2023-11-05T08:30:00Z',
  normalized: {
    firstName: 'anna',
    lastName: 'berg',
    dateOfBirth: '1980-03-04',
    email: 'anna.berg@example.com',
    phone: '+4940123456',
    address: {
      street: 'hafenstrasse',
      houseNumber: '7',
      postalCode: '20457',
      city: 'hamburg',
      country: 'de',
      lat: 53.54,
      lng: 9.99,
    },
  },
};

/** Newer, with half an address and no normalised phone number. */
export const annaShop: Record = {
  id: 'a2',
  source: 'shop',
  sourceID: 'K-77',
  firstName: 'ANNA',
  lastName: 'Berg',
  dateOfBirth: null,
  email: 'anna@berg.example',
  phone: 'n/a',
  address: {
    street: null,
    houseNumber: null,
    postalCode: '10115',
    city: 'Berlin',
    country: null,
    lat: null,
    lng: null,
  },
  recordedAt: '2024-05-01T10:00:00Z',
  normalized: {
    firstName: 'anna',
    lastName: 'berg',
    email: 'anna@berg.example',
    address: { postalCode: '10115', city: 'berlin' },
  },
};

/** Married since, without date or address. */
export const annaNewsletter: Record = {
  id: 'a3',
  source: 'newsletter',
  sourceID: null,
  firstName: 'Anna',
  lastName: 'Berg-Lund',
  dateOfBirth: null,
  email: 'anna.berg@example.com',
  phone: null,
  address: {},
  recordedAt: null,
  normalized: { firstName: 'anna', lastName: 'berg-lund', email: 'anna.berg@example.com', address: {} },
};

/**
 * Shares no email address, date or first name with the others, but its last name is half of the
 * one in a3, so a comparison by parts of names finds a resemblance. Its address has no lat and lng
 * at all, where a2 has them as null. The phone is null above and absent from normalized, and "Main
 * St" is written out there as "main street".
 */
export const benCrm: Record = {
  id: 'b1',
  source: 'crm',
  sourceID: '1002',
  firstName: 'Ben',
  lastName: 'Lund',
  dateOfBirth: '1979-12-01',
  email: 'ben.lund@example.com',
  phone: null,
  address: { street: 'Main St', houseNumber: '12', postalCode: '10001', city: 'New York', country: 'US' },
  recordedAt: '2024-02-10T12:00:00Z',
  normalized: {
    firstName: 'ben',
    lastName: 'lund',
    dateOfBirth: '1979-12-01',
    email: 'ben.lund@example.com',
    address: { street: 'main street', houseNumber: '12', postalCode: '10001', city: 'new york', country: 'us' },
  },
};

/**
 * The first three are one person, the last is another. The order isn't that of recordedAt: b1 is
 * older than a2, and a3 between them has no time at all. The array holds the exported objects
 * themselves, not copies, and readonly protects only the array: a test that changes a record
 * changes it for whatever else uses it in the same module instance.
 */
export const personRecords: readonly Record[] = [annaCrm, annaShop, annaNewsletter, benCrm];

/** One company in two sources, and another one. */
export const companyRecords: readonly Record[] = [
  {
    id: 'c1',
    source: 'register',
    sourceID: 'HRB 1234',
    companyName: 'Berg Tools GmbH',
    registrationNumber: 'HRB 1234',
    address: { street: 'Werkstraße', houseNumber: '1', postalCode: '20457', city: 'Hamburg', country: 'DE' },
    recordedAt: '2022-01-31T00:00:00Z',
    normalized: {
      companyName: 'berg tools',
      registrationNumber: 'HRB1234',
      address: { street: 'werkstrasse', houseNumber: '1', postalCode: '20457', city: 'hamburg', country: 'de' },
    },
  },
  {
    id: 'c2',
    source: 'crm',
    sourceID: '2001',
    companyName: 'Berg Tools',
    registrationNumber: null,
    address: null,
    recordedAt: null,
    normalized: { companyName: 'berg tools', address: null },
  },
  {
    id: 'c3',
    source: 'crm',
    sourceID: '2002',
    companyName: 'Lund & Sons Ltd',
    registrationNumber: '08123456',
    address: { city: 'Leeds', country: 'GB' },
    recordedAt: '2024-03-01T00:00:00Z',
    normalized: {
      companyName: 'lund sons',
      registrationNumber: '08123456',
      address: { city: 'leeds', country: 'gb' },
    },
  },
];
