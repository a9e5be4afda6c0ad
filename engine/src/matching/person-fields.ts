import { addressLevels, addressResolvers } from './addresses.ts';
import { dateLevels } from './dates.ts';
import type { Texts } from './texts.ts';

/** What is compared of people: the configuration has a resolver for each. */
export const personResolvers = [
  'ownName', // the first name as delivered
  'firstName', // also the names that it is short for
  'furtherName',
  'surname', // also each part of a double one
  'surnames', // the parts of a double one
  'fullName',
  'latinName', // each of several names in Latin letters
  'generation',
  'birthday',
  'strangeBirthday', // a year, or a day that there never was
  'mailbox',
  'mailboxLetters',
  'phoneNumber',
  ...addressResolvers,
] as const;
export type PersonValues = Readonly<Record<(typeof personResolvers)[number], Texts>>;

export const personFields = {
  firstName: [
    'same', // Anna, Anna
    'half', // María, María Pilar
    'short', // Bob, Robert
    'initial', // R., Robert
    'misspelt', // Elanor, Eleanor
    'alike', // Alina, Alisa: an error, or two sisters
    'otherSex', // Hein, Heike: an error, or a man and a woman
    'part', // Pilar, María Pilar
    'unlike', // one of them may be an error, or each is short for a third name
    'other', // two known names are never one person's
  ],
  lastName: ['same', 'misspelt', 'inEmail', 'other'],
  birth: dateLevels,
  email: ['same', 'near', 'other'],
  phone: ['same', 'other'],
  address: addressLevels,
  // What is to be said of several fields together.
  together: [
    'contactDiffers',
    'onlyPhone',
    'noName',
    'onlyMailbox',
    'onlyOneThere',
    'titleAtHome',
    'initialAtHome',
    'onlyFamily',
    'onlyHome',
    'onlyNameAndBirth',
    'manyAtHome',
    'ageAmongMany',
  ],
} as const;
export type PersonFields = typeof personFields;
