import { isFiller } from './filler-numbers.ts';
import { distinct, type Texts, type TransformerType, valuesOfCell } from './transformer.ts';

export const normalizeRegister: TransformerType = {
  inputs: ['default'],
  outputs: ['main', 'number'],
  create: () => ({
    readable(texts) {
      const registrationNumber = numbersOf(texts).join('; ') || texts[0];
      return registrationNumber === undefined ? {} : { registrationNumber };
    },
    run(texts) {
      const numbers = distinct(numbersOf(texts).map(comparable));
      return [numbers, distinct(numbers.flatMap((number) => [number, ...withoutSection(number)]))];
    },
  }),
};

/** "Pending", "HRB" and 00000 stand in many records that have nothing in common; HRB 12345 is a company. */
const numbersOf = (texts: Texts) =>
  valuesOfCell(texts)
    .map((text) => text.toUpperCase().replace(/[^\p{L}\p{N}]+/gu, ''))
    .filter((text) => /[1-9]/.test(text) && !(onlyDigits.test(text) && isFiller(text)));
const onlyDigits = /^\d+$/;

const vatNumber =
  /^(?:AT|BE|BG|CY|CZ|DE|DK|EE|EL|ES|FI|FR|GB|HR|HU|IE|IT|LT|LU|LV|MT|NL|PL|PT|RO|SE|SI|SK)(?=[A-Z]{0,2}\d{7})/;

/** Tax numbers come with and without their country, court registers with their court, and spreadsheets drop leading zeros. */
function comparable(number: string): string {
  const inCourtRegister = /HR[AB]\d+/.exec(number)?.[0];
  return (inCourtRegister ?? number.replace(vatNumber, '')).replace(/^([A-Z]*)0+(?=\d)/, '$1');
}

/** Many systems leave out the HRB. */
const withoutSection = (number: string) => (/^HR[AB]\d/.test(number) ? [number.slice(3)] : []);
