/*
 * Turns single lines of text into records, and reads the shipped configurations for tests. The
 * lists are built while the module loads, so whoever imports it waits for them, and shippedRules
 * can count on their folder. person and company cut a line at its bars and leave the address part
 * to addressOf.
 */
import { join } from 'node:path';
import { buildLists } from '../../build-lists.ts';
import type { Address, RecordContent, UseCase } from '../record.ts';
import type { EntityNumbers } from './rarity.ts';
import { readRuleBook } from './read-rule-book.ts';

const engine = join(import.meta.dirname, '..', '..');
export const listFolder = await buildLists();
export const configFile = (useCase: UseCase) => join(engine, 'configs', `${useCase}.json`);
export const shippedRules = (useCase: UseCase) => readRuleBook(configFile(useCase), listFolder);

/** Each record is an entity of its own. */
export const alone: EntityNumbers = { entityOf: (handle) => handle, sizeOf: () => 1 };

/** "Hauptstr. 5, 10115 Berlin", "Hauptstr. 5, Berlin" or "Berlin" */
function addressOf(text: string): Address {
  // The city has no comma, so the street reaches to the last one. A code needs a digit: "New York"
  // stays one city. A text that ends in a comma matches nothing and throws here.
  const [, street, postalCode, city] = /^(?:(.*),\s*)?(?:(\S*\d\S*) )?([^,]+)$/.exec(text)!;
  return { ...(street !== undefined && { street }), ...(postalCode !== undefined && { postalCode }), city: city! };
}

/** "Anna | Berger | 1980-03-04 | anna@example.com | 030 123456 | Hauptstr. 5, 10115 Berlin"; empty parts are absent. */
export function person(text: string): RecordContent {
  // Place decides the field, so an empty part keeps its bar.
  const [firstName, lastName, dateOfBirth, email, phone, address] = text
    .split('|')
    .map((part) => part.trim() || undefined);
  return {
    id: text,
    source: 'test',
    ...(firstName !== undefined && { firstName }),
    ...(lastName !== undefined && { lastName }),
    ...(dateOfBirth !== undefined && { dateOfBirth }),
    ...(email !== undefined && { email }),
    ...(phone !== undefined && { phone }),
    ...(address !== undefined && { address: addressOf(address) }),
  };
}

/** "Berg Bau GmbH | HRB 1234 | Hauptstr. 5, 10115 Berlin | DE" */
export function company(text: string): RecordContent {
  const [companyName, registrationNumber, address, country] = text.split('|').map((part) => part.trim() || undefined);
  // Unlike a person, a company has an address even when both parts are empty: then it is {}.
  return {
    id: text,
    source: 'test',
    ...(companyName !== undefined && { companyName }),
    ...(registrationNumber !== undefined && { registrationNumber }),
    address: { ...(address !== undefined && addressOf(address)), ...(country !== undefined && { country }) },
  };
}
