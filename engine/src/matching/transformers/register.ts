import { distinct, type Texts, type TransformerType, valuesOfCell } from './transformer.ts';

export const normalizeRegister: TransformerType = {
  inputs: ['default'],
  outputs: ['main'],
  create: () => ({
    readable(texts) {
      const registrationNumber = numbersOf(texts).join('; ') || texts[0];
      return registrationNumber === undefined ? {} : { registrationNumber };
    },
    run: (texts) => [distinct(numbersOf(texts).map(comparable))],
  }),
};

const numbersOf = (texts: Texts) =>
  valuesOfCell(texts).flatMap((text) => text.toUpperCase().replace(/[^A-Z0-9]+/g, '') || []);

const vatNumber =
  /^(?:AT|BE|BG|CY|CZ|DE|DK|EE|EL|ES|FI|FR|GB|HR|HU|IE|IT|LT|LU|LV|MT|NL|PL|PT|RO|SE|SI|SK)(?=[A-Z]{0,2}\d{7})/;

/** Tax numbers come with and without their country, and spreadsheets drop leading zeros. */
const comparable = (number: string) => number.replace(vatNumber, '').replace(/^([A-Z]*)0+(?=\d)/, '$1');
