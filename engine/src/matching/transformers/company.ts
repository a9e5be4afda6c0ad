/*
 * Parses the texts of a company cell into lists of spellings to compare, or a single text into a
 * readable name and legal form. Both paths split a text with namesIn and parse its names with
 * read. From there, run cuts each reading to a maximum length, writes abbreviations out and adds
 * readings without initials. The Latin words branch off earlier, from nameText, so the
 * abbreviations of inFull don't reach them.
 */
import { fold } from '../letters/folding.ts';
import { companyNameReader, otherNamesFinder, type Word } from './company-name-parser.ts';
import { areInitials, createCompanyWords } from './name-words.ts';
import { distinct, rememberLatest, type TransformerType, valuesOfCell } from './transformer.ts';

export const normalizeCompany: TransformerType = {
  inputs: ['default'],
  outputs: ['legalForm', 'key', 'spaced', 'words', 'latin'],
  create(lists) {
    const readName = companyNameReader(lists);
    const read = rememberLatest((text) => readName(text!));
    const namesIn = otherNamesFinder(lists);
    const { wordsOf: latinWordsOf } = createCompanyWords(lists);
    // Only the first long form counts. An entry without one maps to an empty text, which inFull
    // takes as a sign to drop the word.
    const writtenOut = new Map(
      lists.pairs('company-abbreviations').map(([short, [full = '']]) => [fold(short), fold(full)]),
    );
    const inFull = (words: readonly Word[]): readonly Word[] => {
      if (!words.some(({ word }) => writtenOut.has(word))) return words;
      const full = words.flatMap((word) => {
        const text = writtenOut.get(word.word) ?? word.word;
        return text === '' ? [] : text === word.word ? word : { ...word, word: text, spelled: text };
      });
      // A name made up of dropped words alone keeps them, or nothing would be left to compare.
      return full.length > 0 ? full : words;
    };
    const commonWords = new Set(lists.entries('company-words').map(fold));
    return {
      readable([text]) {
        if (text === undefined) return {};
        const [name, ...others] = namesIn(text);
        const { form, nameText } = read(name);
        // With several names in the text, it is shown whole, although the legal form is that of
        // the first.
        const companyName = others.length > 0 ? text : nameText;
        return { companyName: companyName.toLowerCase(), ...(form !== undefined && { legalForm: form }) };
      },
      run(texts) {
        const names = valuesOfCell(texts)
          .flatMap(namesIn)
          .map((text) => read(text));
        const typed = names.flatMap(({ readings }) => readings.map((words) => words.slice(0, MAX_WORDS)));
        const full = typed.map(inFull).flatMap((words) => withAndWithoutInitials(words, ({ word }) => word));
        const latin = names.flatMap(({ nameText }) => withAndWithoutInitials(latinWordsOf(nameText), (word) => word));
        const words = distinct(full.flatMap((reading) => reading.map(({ word }) => word)));
        const tellingWords = words.filter((word) => !commonWords.has(word));
        // The lists stand in the order of outputs. An empty joined text counts as false, so that
        // flatMap leaves it out.
        return [
          distinct(names.flatMap(({ form }) => form ?? [])),
          distinct(full.flatMap((reading) => reading.map(({ word }) => word).join('') || [])),
          // What looks short may be misspelt: Pharm is Pharmacy, or Pharma without its last letter.
          distinct([...full, ...typed].flatMap((reading) => reading.map(({ spelled }) => spelled).join(' ') || [])),
          tellingWords.length === 0 ? words : tellingWords,
          distinct(latin.flatMap((words) => words.slice(0, MAX_WORDS).join(' ') || [])),
        ];
      },
    };
  },
};

/** HLA Harbour Liberation Army and Harbour Liberation Army (HLA) are also the Harbour Liberation Army. */
function withAndWithoutInitials<T>(words: readonly T[], textOf: (word: T) => string): (readonly T[])[] {
  const texts = words.map(textOf);
  // Of "hla harbour liberation army", the first word has three letters and three others start with
  // them, so at is 0. The length check keeps a single letter from passing as the initials of one
  // other word.
  const at = texts.findIndex((text, place) => text.length > 1 && areInitials(text, texts.toSpliced(place, 1)));
  return at < 0 ? [words] : [words, words.toSpliced(at, 1)];
}

/** No name has more; each one costs time with every comparison. */
const MAX_WORDS = 24;
