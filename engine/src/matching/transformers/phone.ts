import {
  type CountryCode,
  isSupportedCountry,
  type PhoneNumber,
  parsePhoneNumberFromString,
} from 'libphonenumber-js/min';
import { distinct, NONE, type Texts, type TransformerType, valuesOfCell } from './transformer.ts';

export const normalizePhoneNumber: TransformerType = {
  inputs: ['number', 'country'],
  outputs: ['main', 'line'],
  create: () => ({
    readable(texts, country) {
      const numbers = valuesOfCell(texts).map((text) => parsePhone(text, country)?.number ?? text);
      return numbers.length === 0 ? {} : { phone: numbers.join('; ') };
    },
    run(texts, country) {
      if (texts.length === 0) return [NONE, NONE];
      const lines: string[] = [];
      const numbers: string[] = [];
      for (const text of valuesOfCell(texts)) {
        const digits = text.replace(/\D+/g, '');
        if (!isTelling(digits)) continue;
        const phone = parsePhone(text, country);
        numbers.push(phone?.number ?? digits);
        lines.push((phone?.nationalNumber ?? digits).replace(/^0+/, ''));
        // Without plus sign and country, 48601714090 may be a number of Poland or one of its own.
        if (phone === undefined && /^[1-9]\d{9}/.test(digits)) {
          const foreign = parsePhoneNumberFromString(`+${digits}`);
          if (foreign?.isValid()) lines.push(foreign.nationalNumber);
        }
      }
      return [distinct(numbers), distinct(lines)];
    },
  }),
};

/** Placeholders such as 0000000 say nothing about whose phone it is. */
const isTelling = (digits: string) =>
  digits.length >= 5 && !/^0*(\d)\1*$/.test(digits) && !/^0?123456789?0?$/.test(digits);

function parsePhone(text: string, [country]: Texts): PhoneNumber | undefined {
  const international = text.replace(/^\s*00\s*(?=[1-9])/, '+');
  const home = country !== undefined && isSupportedCountry(country) ? (country as CountryCode) : undefined;
  if (home === undefined && !international.includes('+')) return undefined;
  return parsePhoneNumberFromString(international, home);
}
