import {
  type CountryCode,
  getCountries,
  getCountryCallingCode,
  isSupportedCountry,
  type PhoneNumber,
  parsePhoneNumberFromString,
} from 'libphonenumber-js/min';
import type { Texts } from '../texts.ts';
import { isFiller } from './filler-numbers.ts';
import { distinct, NONE, type TransformerType, valuesOfCell } from './transformer.ts';

export const normalizePhoneNumber: TransformerType = {
  inputs: ['number', 'country'],
  outputs: ['line'],
  create: () => ({
    readable(texts, country) {
      const numbers = valuesOfCell(texts).map((text) => parsePhone(text, country)?.number ?? text);
      return numbers.length === 0 ? {} : { phone: numbers.join('; ') };
    },
    run(texts, country) {
      const numbers = valuesOfCell(texts).filter((text) => isTelling(digitsOf(text)));
      if (numbers.length === 0) return [NONE];
      return [distinct(numbers.flatMap((text) => linesOf(text, country[0])).filter((line) => !isFiller(line)))];
    },
  }),
};

const digitsOf = (text: string) => text.replace(/\D+/g, '');

const callingCodes = new Set<string>(getCountries().map((country) => getCountryCallingCode(country)));
const callingCodeOf = (digits: string) =>
  [1, 2, 3].map((length) => digits.slice(0, length)).find((code) => callingCodes.has(code));

/**
 * The number within its country, without leading zeros: 030 123456 is +49 30 123456. Cut off by hand, since the full
 * reading of a number takes as long as all else that is done with a record.
 */
function linesOf(text: string, country: string | undefined): string[] {
  const digits = digitsOf(text);
  const isInternational = /^\s*(?:\(?\+|00\s*[1-9])/.test(text);
  const line = digits.replace(/^0+/, '');
  if (isInternational) return [withoutTrunk(line.slice(callingCodeOf(line)?.length))];
  if (digits.startsWith('0')) return [line];
  const home =
    country !== undefined && isSupportedCountry(country) ? getCountryCallingCode(country as CountryCode) : undefined;
  const code = home ?? callingCodeOf(line);
  // 48601714090 may be a number of Poland without its plus sign, or one of the country itself.
  const isLong = code !== undefined && line.startsWith(code) && line.length - code.length >= 9;
  return isLong ? [line, withoutTrunk(line.slice(code.length))] : [line];
}

/** Some write +44 (0)20. */
const withoutTrunk = (line: string) => line.replace(/^0+/, '');

/** Whoever gave no number says nothing about whose phone it is. */
const isTelling = (digits: string) => digits.length >= 5 && !isFiller(digits);

function parsePhone(text: string, [country]: Texts): PhoneNumber | undefined {
  const international = text.replace(/^\s*00\s*(?=[1-9])/, '+');
  const home = country !== undefined && isSupportedCountry(country) ? (country as CountryCode) : undefined;
  if (home === undefined && !international.includes('+')) return undefined;
  return parsePhoneNumberFromString(international, home);
}
