import { getOrMake } from '../../get-or-make.ts';
import { formalNamesIn } from '../first-names.ts';
import { latinWords } from '../letters/latin-letters.ts';
import { areOneNumber, inDigits } from '../letters/number-words.ts';
import { isWithinErrors } from '../letters/typing-errors.ts';
import type { ReferenceLists } from '../reference-lists.ts';
import { joiners } from './company-name-parser.ts';

/** What is known of the words of names. */
export interface WordKnowledge {
  /** The names that a word may stand for, itself among them. */
  formsOf(word: string): readonly string[];
  /** How much a word tells, from 0 to 1: "bin" and "company" tell little. */
  weightOf(word: string): number;
  isPlace(word: string): boolean;
  /** Two words that many have are never errors of each other. */
  isCommon(word: string): boolean;
  /** HLA is the Harbour Liberation Army, and Berg Services Berg Service. Ali is no Anna Lena Ivanova, nor Roberts Robert. */
  isForCompanies: boolean;
  /** How much it speaks against a name that it lacks a word that is searched for, */
  costOfMissing: number;
  /** or that it has further ones than these. */
  costOfFurther(words: readonly string[]): number;
}

export const initialsOf = (words: readonly string[]) => words.map((word) => word[0]).join('');
/** JC and Jean-Claude. */
export const areInitials = (word: string, words: readonly string[]) =>
  word.length === words.length && words.every((other, at) => other.length > 1 && other[0] === word[at]);

export interface NameWords {
  wordsOf(text: string): string[];
  knowledge: WordKnowledge;
}

const orAll = (words: string[], all: string[]) => [...new Set(words.length > 0 ? words : all)];

/** Ig0r Sech1n */
const withLetters = (word: string) =>
  /[a-z]/.test(word) ? word.replace(/[019]/g, (digit) => ({ 0: 'o', 1: 'i', 9: 'g' })[digit]!) : word;

function readPersonWords(lists: ReferenceLists): NameWords {
  const entries = (name: Parameters<ReferenceLists['entries']>[0]) => new Set(lists.entries(name).flatMap(latinWords));
  const particles = entries('name-particles');
  const allTitles = lists.pairs('titles').map(([title]) => title);
  const titles = new Set(allTitles.flatMap((title) => (title.endsWith('.') ? [] : latinWords(title))));
  // Phil is a name, and phil. the end of a title.
  const dotted = allTitles.flatMap((title) => (title.endsWith('.') ? title.slice(0, -1) : []));
  const shortTitles = new RegExp(String.raw`(?<!\p{L})(?:${dotted.join('|')})\.`, 'giu');
  const givenNames = entries('given-names');
  const forms = new Map(Array.from(formalNamesIn(lists), ([word, names]) => [word, [word, ...names]]));
  return {
    wordsOf(text) {
      const words = latinWords(text.includes('.') ? text.replace(shortTitles, ' ') : text).map(withLetters);
      return orAll(
        words.filter((word) => !titles.has(word)),
        words,
      );
    },
    knowledge: {
      formsOf: (word) => forms.get(word) ?? [word],
      weightOf: (word) => (word.length === 1 ? 0.7 : particles.has(word) && !givenNames.has(word) ? 0.3 : 1),
      isPlace: () => false,
      isCommon: (word) => givenNames.has(word),
      isForCompanies: false,
      // People leave out names, companies don't.
      costOfMissing: 0.2,
      // Who gives one name wants all who have it.
      costOfFurther: (words) => (words.length === 1 ? 0 : 0.2),
    },
  };
}

/** Brigade Forty-Four is Brigade 44, and the 1st Bank the First Bank. */
function withDigits(words: readonly string[]): string[] {
  const numbers: string[] = [];
  for (const word of words.map(inDigits)) {
    const last = numbers.at(-1);
    if (areOneNumber(last, word)) numbers[numbers.length - 1] = last[0]! + word;
    else numbers.push(word);
  }
  return numbers;
}

/** Of a legal form that is written out. */
const MOST_WORDS = 7;

function readCompanyWords(lists: ReferenceLists): NameWords {
  const full = new Map(
    lists.pairs('company-abbreviations').map(([short, long]) => [latinWords(short).join(''), long.flatMap(latinWords)]),
  );
  const forms = new Set(
    lists.pairs('legal-forms').flatMap(([form, others]) => [form, ...others].map((text) => latinWords(text).join(''))),
  );
  // People get the first letter right.
  const longForms = Map.groupBy(
    [...forms].filter((form) => form.length > 12),
    ([letter]) => letter,
  );
  const isWritten = (phrase: string) =>
    forms.has(phrase) ||
    (phrase.length > 11 && longForms.get(phrase[0])?.some((form) => isWithinErrors(phrase, form, 2)) === true);
  const common = new Set(lists.entries('company-words').flatMap(latinWords));
  for (const [short, long] of full) if (long.some((word) => common.has(word))) common.add(short);
  const places = new Set(
    lists
      .pairs('countries')
      .flatMap(([, [, ...names]]) => names.map(latinWords).flatMap((words) => (words.length === 1 ? words : []))),
  );

  /** Single letters in a row are one word: A.B.C. */
  const joined = (words: readonly string[]) =>
    words.reduce<string[]>((all, word, at) => {
      if (word.length === 1 && words[at - 1]?.length === 1 && all.length > 0) all[all.length - 1] += word;
      else all.push(word);
      return all;
    }, []);
  /** Wherever it stands and in whatever language: the other source has another one. */
  function withoutForms(words: readonly string[]): string[] {
    const rest: string[] = [];
    for (let at = 0; at < words.length; ) {
      let length = Math.min(MOST_WORDS, words.length - at);
      const isForm = () => {
        const phrase = words.slice(at, at + length).join('');
        const isAtEnd = at + length === words.length;
        return isWritten(phrase) && (phrase.length > 2 || isAtEnd);
      };
      while (length > 0 && !isForm()) length--;
      if (length === 0) rest.push(words[at]!);
      at += Math.max(1, length);
    }
    return rest;
  }
  return {
    wordsOf(text) {
      // 7Seas, but 1st
      const words = joined(latinWords(text.replace(/(?<=\d)(?=\p{L}{3})/gu, ' '))).filter((word) => !joiners.has(word));
      const bare = withoutForms(words).filter((word) => full.get(word)?.length !== 0);
      return orAll(withDigits(bare), words);
    },
    knowledge: {
      formsOf: (word) => [word, ...(full.get(word) ?? [])],
      weightOf: (word) => (forms.has(word) ? 0.3 : common.has(word) ? 0.5 : 1),
      isPlace: (word) => places.has(word),
      isCommon: (word) => common.has(word),
      isForCompanies: true,
      costOfMissing: 1.2,
      costOfFurther: () => 0.35,
    },
  };
}

/** Transformers, comparisons and searches share what was read. */
function once(read: (lists: ReferenceLists) => NameWords): (lists: ReferenceLists) => NameWords {
  const known = new WeakMap<ReferenceLists, NameWords>();
  return (lists) => getOrMake(known, lists, () => read(lists));
}
export const createPersonWords = once(readPersonWords);
export const createCompanyWords = once(readCompanyWords);
