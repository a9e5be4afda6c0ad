import { fold, plainText } from '../letters/folding.ts';
import { areOneNumber, inDigits } from '../letters/number-words.ts';
import type { ReferenceLists } from '../reference-lists.ts';

export interface CompanyName {
  /** The name as written, without its legal form. */
  nameText: string;
  /** The ways to read it, the fullest first: Berg Bau GmbH, Einkauf is also Berg Bau. */
  readings: readonly (readonly Word[])[];
  form: string | undefined;
}

export interface Word {
  word: string;
  /** As typed, with "ae" and the like: in folded words one wrong letter can become two. */
  spelled: string;
  start: number;
  end: number;
}

interface FoundForm {
  form: string;
  at: number;
  length: number;
  /** Its last word stands behind the name: Oy Berg Ab. */
  isAround?: boolean;
}

const eastAsian = /[\p{Script=Han}\p{Script=Hangul}]/u;

/** Knows each written form of a legal form ("mbH", "Gesellschaft mit beschränkter Haftung"), wherever its blanks stand. */
export function companyNameReader(lists: ReferenceLists): (text: string) => CompanyName {
  const forms = new Map<string, string>();
  const attached = new Map<string, string>();
  let longest = 1;
  for (const [form, others] of lists.pairs('legal-forms')) {
    for (const written of [form, ...others]) {
      if (eastAsian.test(written)) {
        attached.set(written, form);
        continue;
      }
      const words = foldedWords(written);
      forms.set(joined(words), form);
      longest = Math.max(longest, words.length);
    }
  }
  const attachedForm = new RegExp(
    Array.from(attached.keys(), (form) => form.replace(/[()]/g, String.raw`\$&`))
      .toSorted((a, b) => b.length - a.length)
      .join('|'),
  );
  /** East Asian names have no blanks: 株式会社田中 and 田中株式会社 are 田中 KK. */
  const withFormBehind = (text: string) => {
    const [written] = eastAsian.test(text) ? (attachedForm.exec(text) ?? []) : [];
    return written === undefined ? text : `${text.replace(written, ' ').trim()} ${attached.get(written)}`;
  };
  const sisterWords = new Set(lists.entries('sister-words').map(fold));
  /**
   * What stands behind a legal form is mostly a department, a branch or "in liquidation". But Berg GmbH 2 and Berg GmbH
   * Holding are others than Berg GmbH, and so is Berg GmbH & Co. Bau KG.
   */
  const isAddition = (words: readonly Word[]) =>
    words.length > 0 && !words.some(({ word }) => /\d/.test(word) || sisterWords.has(word) || forms.has(word));

  const findForm = (text: string, words: readonly Word[]): FoundForm | undefined => {
    const [first, last] = [words[0], words.at(-1)];
    if (words.length > 2 && first!.word.length > 1 && last!.word.length > 1) {
      const form = forms.get(first!.word + last!.word);
      if (form !== undefined) return { form, at: 0, length: 1, isAround: true };
    }
    for (let length = Math.min(longest, words.length - 1); length > 0; length--) {
      for (let at = words.length - length; at >= 0; at--) {
        const phrase = joined(words.slice(at, at + length));
        const form = forms.get(phrase);
        // Folded, the Greek AE is an A like that of many names.
        if (form === undefined || words[at]!.spelled.length === 1) continue;
        // Ike's Diner
        if (/^['’]\p{L}/u.test(text.slice(words[at + length - 1]!.end))) continue;
        // Elsewhere two letters mean something else: AG Weser, Der PC Laden.
        const isAtEnd =
          at + length === words.length || /^(?:,| ?\(| [-–/] )/.test(text.slice(words[at + length - 1]!.end));
        if (phrase.length > 2 || isAtEnd) return { form, at, length };
      }
    }
    return undefined;
  };

  return (written) => {
    const text = withFormBehind(written);
    const words = foldedWords(text);
    const found = findForm(text, words);
    if (found === undefined) return { nameText: text.trim(), readings: [words], form: undefined };
    const { form, at, length, isAround } = found;
    const end = at + length;
    const before = text.slice(0, words[at]!.start).replace(/(?<![\s,.(&+-])[\s,.(&+-]+$/, '');
    const after = text.slice(words[end - 1]!.end, isAround ? words.at(-1)!.start : undefined).replace(/^[\s,.)]+/, '');
    const nameText = `${before} ${after}`.trim();
    const name = words.slice(0, at);
    const rest = words.slice(end, isAround ? -1 : undefined);
    const readings = [[...name, ...rest]];
    if (name.length > 0 && isAddition(rest)) readings.push(name);
    const [, trade] = /^(.{3,})gesellschaft$/.exec(name.at(-1)?.word ?? '') ?? [];
    // Berg Baugesellschaft mbH is Berg Bau GmbH.
    if (trade !== undefined && words[at]!.word.startsWith('mbh'))
      readings.push([...name.slice(0, -1), { ...name.at(-1)!, word: trade, spelled: trade }]);
    return { nameText, readings, form };
  };
}

/** Gives each name of a company that is written with several: Alpina GmbH (formerly Berg Bau AG). */
export function otherNamesFinder(lists: ReferenceLists): (text: string) => [string, ...string[]] {
  const signs = lists.entries('other-names').toSorted((a, b) => b.length - a.length);
  const written = signs.map((sign) => sign.replace(/\.$/, '').replaceAll('.', String.raw`\.`)).join('|');
  const between = new RegExp(String.raw`[\s,(–-]{1,9}(?:${written})[\s.:]+`, 'iu');
  return (text) => {
    const [first = '', ...others] = text.split(between);
    return first.trim() === '' || others.length === 0 ? [text] : [first, ...others];
  };
}

const joined = (words: readonly Word[]) => words.map(({ word }) => word).join('');

/** Names have them or leave them out. */
export const joiners = new Set(['and', 'und', 'et', 'the', 'en', 'og', 'och']);
const isJoiner = (word: string, text: string, start: number) =>
  word.length === 1
    ? text[start - 1] === ' ' && /^(?:[eiuy]|u\.) /i.test(text.slice(start, start + 3))
    : joiners.has(word);

/** Single letters in a row are one word: G.m.b.H. is GmbH. */
function foldedWords(text: string): Word[] {
  const words: Word[] = [];
  let previousIsLetter = false;
  // Also Int'l, Gov't and Ass'n.
  for (const match of text.matchAll(/[\p{L}\p{M}\p{N}]+(?:['’][lnt](?!\p{L}))?/giu)) {
    const written = match[0].replace(/['’]/, '');
    const folded = fold(written);
    const word = inDigits(folded);
    const end = match.index + match[0].length;
    if (word === '' || isJoiner(word, text, match.index)) continue;
    const isLetter = word.length === 1 && !/\d/.test(word);
    const last = words.at(-1);
    if (isLetter && previousIsLetter && last !== undefined) {
      last.word += word;
      last.spelled += word;
      last.end = end;
    } else if (areOneNumber(last?.word, word)) {
      last!.word = last!.word[0]! + word;
      last!.spelled = last!.word;
      last!.end = end;
    } else words.push({ word, spelled: word === folded ? plainText(written) : word, start: match.index, end });
    previousIsLetter = isLetter;
  }
  return words;
}
