import { distinct, type Texts, type TransformerType, valuesOfCell } from './transformer.ts';

export const normalizeRegister: TransformerType = {
  inputs: ['default'],
  outputs: ['main'],
  create: () => ({
    readable(texts) {
      const registrationNumber = numbersOf(texts).join('; ') || texts[0];
      return registrationNumber === undefined ? {} : { registrationNumber };
    },
    run: (texts) => [distinct(numbersOf(texts))],
  }),
};

const numbersOf = (texts: Texts) =>
  valuesOfCell(texts).flatMap((text) => text.toUpperCase().replace(/[^A-Z0-9]+/g, '') || []);
