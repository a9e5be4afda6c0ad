import type { Texts } from '../texts.ts';
import { isFiller } from './filler-numbers.ts';
import { distinct, type TransformerType, valuesOfCell } from './transformer.ts';

export const normalizeRegister: TransformerType = {
  inputs: ['default'],
  outputs: ['main', 'number'],
  create: () => ({
    readable(texts) {
      const registrationNumber = numbersOf(texts).join('; ') || texts[0];
      return registrationNumber === undefined ? {} : { registrationNumber };
    },
    run(texts) {
      const numbers = numbersOf(texts);
      return [
        distinct(numbers.map(comparable)),
        distinct(numbers.flatMap((number) => [comparable(number), ...withoutNames(number)])),
      ];
    },
  }),
};

const numbersOf = (texts: Texts) =>
  valuesOfCell(texts)
    .map((text) => text.toUpperCase().replace(/[^\p{L}\p{N}]+/gu, ''))
    .filter((text) => /[1-9]/.test(text) && !isNoNumber(text));

/** "Pending", "HRB", 12, 00000 and DE123456789 stand in records that have nothing in common; HRB 12345 is a company. */
function isNoNumber(text: string): boolean {
  const digits = text.replace(/\D+/g, '');
  if (text.length < 4) return true;
  return isFiller(digits) && (digits === text || digits.length > 5);
}

const vatNumber =
  /^(?:AT|BE|BG|CY|CZ|DE|DK|EE|EL|ES|FI|FR|GB|HR|HU|IE|IT|LT|LU|LV|MT|NL|PL|PT|RO|SE|SI|SK)(?=[A-Z]{0,2}\d{7})/;

const withoutZeros = (number: string) => number.replace(/^([A-Z]*)0+(?=\d)/, '$1');

/** Tax numbers come with and without their country, court registers with their court, and spreadsheets drop leading zeros. */
function comparable(text: string): string {
  const [, section, number] = /(HR[AB])(?:NR|NO|NUMMER)?(\d+)/.exec(text) ?? [];
  return withoutZeros(section ? section + number : text.replace(vatNumber, '').replace(/(?<=\d{8})[A-Z]+$/, ''));
}

/** Of a tax or branch number, the part that is the company's own in its country's register. */
const ownNumbers = [/^(\d{9})\d{5}$/, /^FR..(\d{9})$/, /^SE(\d{10})01$/, /^NL(\d{9})B\d\d$/];

/** Some write RCS Paris B 552 100 554 or HRB 12345, others only the digits. Short ones are the same in several registers. */
function withoutNames(text: string): string[] {
  const [, inCourtRegister] = /^(?:HR[AB]|FN)(\d.*)$/.exec(comparable(text)) ?? [];
  if (inCourtRegister !== undefined) return [inCourtRegister];
  const digits = text.replace(/\D+/g, '');
  const own = ownNumbers.flatMap((form) => form.exec(text)?.[1] ?? []);
  return [...(digits.length < 8 ? [] : [digits]), ...own].map(withoutZeros);
}
