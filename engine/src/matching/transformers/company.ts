import { fold, plainText } from '../folding.ts';
import type { ReferenceLists } from '../reference-lists.ts';
import { distinct, rememberLatest, type TransformerType, valuesOfCell } from './transformer.ts';

export const normalizeCompany: TransformerType = {
  inputs: ['default'],
  outputs: ['main', 'legalForm', 'key', 'spaced', 'words'],
  create(lists) {
    const findLegalForm = legalFormFinder(lists);
    const writtenOut = new Map(
      lists.pairs('company-abbreviations').map(([short, [full = '']]) => [fold(short), fold(full)]),
    );
    const takeLegalForm = rememberLatest((text) => findLegalForm(text!));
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
        const { form, nameText } = takeLegalForm(text);
        return { companyName: nameText.toLowerCase(), ...(form !== undefined && { legalForm: form }) };
      },
      run(texts) {
        const names = valuesOfCell(texts).map((text) => {
          const { words, ...name } = takeLegalForm(text);
          const typed = words.slice(0, MAX_WORDS);
          return { ...name, typed, words: inFull(typed) };
        });
        const words = names.flatMap((name) => name.words.map(({ word }) => word));
        const tellingWords = words.filter((word) => !commonWords.has(word));
        const joined = (form: 'word' | 'spelled', separator: string, lists: readonly (readonly Word[])[]) =>
          distinct(lists.flatMap((list) => list.map((word) => word[form]).join(separator) || []));
        const full = names.map((name) => name.words);
        return [
          () => distinct(names.map((name) => name.nameText.toLowerCase())),
          distinct(names.flatMap(({ form }) => (form === undefined ? [] : (sameForms.get(form) ?? [form])))),
          joined('word', '', full),
          // What looks short may be misspelt: Pharm is Pharmacy, or Pharma without its last letter.
          joined('spelled', ' ', [...full, ...names.map(({ typed }) => typed)]),
          distinct(tellingWords.length === 0 ? words : tellingWords),
        ];
      },
    };
  },
};

/** Some write Berg Co. Ltd, others Berg Ltd. */
const sameForms = new Map([['co ltd', ['co ltd', 'ltd']]]);

/** No name has more; each one costs time with every comparison. */
const MAX_WORDS = 24;

const joiners = new Set(['and', 'und', 'et', 'the', 'en', 'og', 'och']);
const isJoiner = (word: string, text: string, start: number) =>
  word.length === 1
    ? text[start - 1] === ' ' && /^(?:[eiuy]|u\.) /i.test(text.slice(start, start + 3))
    : joiners.has(word);

interface CompanyName {
  /** The name as written, without its legal form. */
  nameText: string;
  words: readonly Word[];
  form: string | undefined;
}

/** Knows each written form of a legal form ("mbH", "Gesellschaft mit beschränkter Haftung") by its words. */
function legalFormFinder(lists: ReferenceLists) {
  const forms = new Map<string, string>();
  let longest = 1;
  for (const [form, others] of lists.pairs('legal-forms')) {
    for (const written of [form, ...others]) {
      const words = foldedWords(written).map(({ word }) => word);
      forms.set(words.join(' '), form);
      longest = Math.max(longest, words.length);
    }
  }
  return (text: string): CompanyName => {
    const words = foldedWords(text);
    for (let length = Math.min(longest, words.length - 1); length > 0; length--) {
      for (let at = words.length - length; at >= 0; at--) {
        const phrase = words
          .slice(at, at + length)
          .map(({ word }) => word)
          .join(' ');
        const form = forms.get(phrase);
        // Elsewhere two letters mean something else: AG Weser, Der PC Laden.
        if (form === undefined || (phrase.length < 3 && at + length < words.length)) continue;
        const before = text.slice(0, words[at]!.start).replace(/[\s,.(&+-]+$/, '');
        const after = text.slice(words[at + length - 1]!.end).replace(/^[\s,.)]+/, '');
        const nameText = `${before} ${after}`.trim();
        return { nameText, words: words.toSpliced(at, length), form };
      }
    }
    return { nameText: text.trim(), words, form: undefined };
  };
}

/** As digits, since a digit is never a typing error: Fonds II, Fonds III. */
const romanNumbers = new Map(
  'ii iii iv - vi vii viii ix - xi xii xiii xiv xv'.split(' ').map((word, at) => [word, String(at + 2)]),
);

interface Word {
  word: string;
  /** As typed, with "ae" and the like: in folded words one wrong letter can become two. */
  spelled: string;
  start: number;
  end: number;
}

/** Single letters in a row are one word: G.m.b.H. is GmbH. */
function foldedWords(text: string): Word[] {
  const words: Word[] = [];
  let previousIsLetter = false;
  for (const match of text.matchAll(/[\p{L}\p{M}\p{N}]+/gu)) {
    const folded = fold(match[0]);
    const word = romanNumbers.get(folded) ?? folded;
    const end = match.index + match[0].length;
    if (word === '' || isJoiner(word, text, match.index)) continue;
    const isLetter = word.length === 1 && !/\d/.test(word);
    const last = words.at(-1);
    if (isLetter && previousIsLetter && last !== undefined) {
      last.word += word;
      last.spelled += word;
      last.end = end;
    } else words.push({ word, spelled: word === folded ? plainText(match[0]) : word, start: match.index, end });
    previousIsLetter = isLetter;
  }
  return words;
}
