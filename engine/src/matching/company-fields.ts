import { addressLevels, addressResolvers } from './addresses.ts';
import type { Texts } from './texts.ts';

/** What is compared of companies: the configuration has a resolver for each. */
export const companyResolvers = [
  'companyName', // without blanks and its legal form
  'spacedName',
  'latinName', // each of several names in Latin letters
  'nameWords', // without those that many companies have
  'legalForm',
  'registerNumber', // also without what names its register
  'registerEntry',
  'countryCode',
  ...addressResolvers,
] as const;
export type CompanyValues = Readonly<Record<(typeof companyResolvers)[number], Texts>>;

export const companyFields = {
  name: [
    'same',
    'alone', // the same, and neither has anything but its name
    'bare', // the same, and one of them has nothing else
    'misspelt',
    'part', // Lund's Deli, Lund's Delicatessen on Main
    'sister', // Berg Bau, Berg Holding
    'other',
  ],
  legalForm: ['same', 'other'],
  register: ['same', 'other'],
  address: addressLevels,
} as const;
export type CompanyFields = typeof companyFields;
