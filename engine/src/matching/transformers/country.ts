/*
 * Looks up countries by name or code and gives their code in capitals, from one table that
 * readable and run share.
 */
import { plainText } from '../letters/folding.ts';
import { NONE, type TransformerType } from './transformer.ts';

export const normalizeCountry: TransformerType = {
  inputs: ['default'],
  outputs: ['main'],
  create(lists) {
    const codes = new Map<string, string>();
    for (const [code, names] of lists.pairs('countries')) {
      // Where two entries share a name, the later one wins.
      for (const name of [code, ...names]) codes.set(plainText(name), code.toUpperCase());
    }
    const codeOf = (text: string | undefined) => (text === undefined ? undefined : codes.get(plainText(text)));
    return {
      readable([text]) {
        // Unknown countries stay readable as written, while run gives NONE for them.
        const country = codeOf(text) ?? text;
        return country === undefined ? {} : { address: { country } };
      },
      run([text]) {
        const code = codeOf(text);
        return [code === undefined ? NONE : [code]];
      },
    };
  },
};
