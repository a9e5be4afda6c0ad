import { fold } from '../folding.ts';
import { companyNameReader, otherNamesFinder, type Word } from './company-name.ts';
import { distinct, NONE, rememberLatest, type TransformerType, valuesOfCell } from './transformer.ts';

export const normalizeCompany: TransformerType = {
  inputs: ['default'],
  outputs: ['main', 'legalForm', 'key', 'spaced', 'words', 'names'],
  create(lists) {
    const readName = companyNameReader(lists);
    const read = rememberLatest((text) => readName(text!));
    const namesIn = otherNamesFinder(lists);
    const writtenOut = new Map(
      lists.pairs('company-abbreviations').map(([short, [full = '']]) => [fold(short), fold(full)]),
    );
    const inFull = (words: readonly Word[]): readonly Word[] => {
      if (!words.some(({ word }) => writtenOut.has(word))) return words;
      const full = words.flatMap((word) => {
        const text = writtenOut.get(word.word) ?? word.word;
        return text === '' ? [] : text === word.word ? word : { ...word, word: text, spelled: text };
      });
      return full.length > 0 ? full : words;
    };
    const commonWords = new Set(lists.entries('company-words').map(fold));
    return {
      readable([text]) {
        if (text === undefined) return {};
        const [name, ...others] = namesIn(text);
        const { form, nameText } = read(name);
        const companyName = others.length > 0 ? text : nameText;
        return { companyName: companyName.toLowerCase(), ...(form !== undefined && { legalForm: form }) };
      },
      run(texts) {
        const names = valuesOfCell(texts)
          .flatMap(namesIn)
          .map((text) => read(text));
        const typed = names.flatMap(({ readings }) => readings.map((words) => words.slice(0, MAX_WORDS)));
        const full = typed.map(inFull);
        const words = distinct(full.flatMap((reading) => reading.map(({ word }) => word)));
        const tellingWords = words.filter((word) => !commonWords.has(word));
        const joined = (form: 'word' | 'spelled', separator: string, readings: readonly (readonly Word[])[]) =>
          readings.flatMap((reading) => reading.map((word) => word[form]).join(separator) || []);
        return [
          () => distinct(names.map((name) => name.nameText.toLowerCase())),
          distinct(names.flatMap(({ form }) => (form === undefined ? [] : [form, ...(looserForms.get(form) ?? [])]))),
          distinct(joined('word', '', [...full, ...names.map(({ withShortForm }) => inFull(withShortForm))])),
          // What looks short may be misspelt: Pharm is Pharmacy, or Pharma without its last letter.
          distinct(joined('spelled', ' ', [...full, ...typed])),
          tellingWords.length === 0 ? words : tellingWords,
          // Two who trade under one name are two, unless they have their other names in common as well.
          names.length < 2
            ? NONE
            : distinct(
                joined(
                  'word',
                  '',
                  names.map(({ readings }) => inFull(readings.at(-1)!)),
                ),
              ),
        ];
      },
    };
  },
};

/** Some write Berg Pty Ltd or Berg S.L.U., others Berg Ltd and Berg S.L.; and some forms have a usual translation. */
const looserForms = new Map([
  ['co ltd', ['ltd']],
  ['pty ltd', ['ltd']],
  ['pte ltd', ['ltd']],
  ['pvt ltd', ['ltd']],
  ['ggmbh', ['gmbh']],
  ['eurl', ['sarl']],
  ['sasu', ['sas']],
  ['slu', ['sl']],
  ['sau', ['sa']],
  ['srls', ['srl']],
  ['unipessoal lda', ['lda']],
  ['kk', ['co ltd', 'ltd']],
  ['ooo', ['llc', 'ltd']],
]);

/** No name has more; each one costs time with every comparison. */
const MAX_WORDS = 24;
