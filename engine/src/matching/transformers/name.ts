import { formalNamesIn } from '../first-names.ts';
import { plainText, spellings } from '../letters/folding.ts';
import { asPinyin } from '../letters/latin-letters.ts';
import { isChinese } from '../letters/other-scripts.ts';
import type { ReferenceLists } from '../reference-lists.ts';
import { MAX_LETTERS, rememberTexts, type Texts } from '../texts.ts';
import { nameParser, onlyLetters } from './name-parser.ts';
import { createPersonWords } from './name-words.ts';
import { distinct, NONE, rememberLatest, type TransformerType, valuesOfCell } from './transformer.ts';
import { asVietnameseName } from './vietnamese-name.ts';

export const normalizeName: TransformerType = {
  inputs: ['firstName', 'lastName'],
  outputs: ['own', 'given', 'further', 'family', 'surnames', 'full', 'generation', 'latin'],
  create(lists) {
    const parser = nameParser(lists);
    const parse = rememberLatest(parser.parse);
    const { wordsOf: latinWordsOf } = createPersonWords(lists);
    const formalNames = formalNamesOf(lists);
    // D. and E. are rather initials.
    const particles = new Set(
      lists
        .entries('name-particles')
        .map(plainText)
        .filter((word) => word.length > 1),
    );
    const givenNames = new Set(lists.entries('given-names').map(plainText));
    const surnames = new Set(lists.entries('surnames').map(plainText));
    const isListed = (name: string) => givenNames.has(plainText(name));
    const isNoSurname = (name: string) => isListed(name) && !surnames.has(plainText(name));
    const isNoParticle = (word: string) => !particles.has(plainText(word));
    const isTelling = (word: string) => word.length > 2 && isNoParticle(word);
    /** Ben Luca has two first names, Le Goff none. */
    const mayBeGiven = (word: string) => isNoParticle(word) || isListed(word);

    const readGivenName = (name: string, joined: Texts) => {
      const own = distinct([...spelledWord(name), ...joined]);
      const formal = distinct(own.flatMap(formalNames));
      const withFormal = own.length === 0 ? NONE : distinct([...own, ...formal]);
      return { own, withFormal };
    };
    const singleGivenName = rememberTexts((name) => readGivenName(name, NONE));

    /** Hayd en is Hayden: a blank slipped in. But D. J. is no Dj, and Joost de no Joostde. */
    const withoutGap = (names: string[]): string[] => {
      const [start = '', end = '', ...others] = names;
      if (start.length + end.length < 3 || end === '' || isListed(start)) return names;
      const isBroken =
        isListed(start + end) || (Math.min(start.length, end.length) === 2 && isNoParticle(end) && !isListed(end));
      return isBroken ? [start + end, ...others] : names;
    };
    const matched = (firstName: string | undefined, lastName: string | undefined): MatchedName => {
      const parsed = parse(firstName, lastName);
      const vietnamese = asVietnameseName(parsed);
      const { given, family, whole } = vietnamese ?? parsed;
      // Le Goff in the column of first names.
      const isSurname = given.length > 1 && !mayBeGiven(given[0]!);
      const wholeName = parsed.couple ?? (isSurname ? given.join(' ') : undefined);
      const firstNames =
        wholeName === undefined ? withoutGap(given.slice(0, MAX_WORDS).map(oneWord)) : [oneWord(wholeName)];
      const lastNames = family.slice(0, MAX_WORDS).flatMap(wordsOf).slice(0, MAX_WORDS);
      const parts = given[0] === undefined ? [] : wordsOf(given[0]);
      const first = firstNames[0] ?? '';
      const { own, withFormal } = isJoinedName(firstNames)
        ? readGivenName(first, spelledWord(firstNames.slice(0, 2).join('')))
        : singleGivenName(first);
      const telling = lastNames.filter(isTelling);
      const variants = familyVariants(lastNames, telling);
      const others = [...(parts.length > 1 ? parts : []), ...firstNames.slice(1)].filter(mayBeGiven);
      const addresses = given.length === 0 ? parser.addressesIn(firstName, lastName) : NONE;
      others.push(...addresses);
      // Behind Sr., López García are two surnames.
      const isSure = whole.length === 0 || addresses.length > 0;
      const isDouble = telling.length > 1 && isSure && !lastNames.some(isNoSurname);
      return {
        own,
        given: withFormal,
        further: distinct((vietnamese && others.length === 0 ? [vietnamese.middle] : others).flatMap(spelledWord)),
        family: variants,
        surnames: isDouble ? telling.map(plainText) : NONE,
        full: whole.length > 0 ? pairsOfParts(whole.slice(0, MAX_WORDS).map(oneWord)) : pairs(withFormal, variants),
        generation: parsed.generation === undefined ? NONE : [parsed.generation],
      };
    };
    const copyOf = (part: 'given' | 'family', firstName: Texts, lastName: Texts): Texts => {
      const words = parse(firstName[0], lastName[0])[part];
      return words.length === 0 ? NONE : [words.join(' ').toLowerCase()];
    };
    return {
      readable(first, last) {
        const [firstName] = copyOf('given', first, last);
        const [lastName] = copyOf('family', first, last);
        return { ...(firstName !== undefined && { firstName }), ...(lastName !== undefined && { lastName }) };
      },
      run(firstName, lastName) {
        const firstNames = valuesOfCell(firstName);
        const lastNames = valuesOfCell(lastName);
        const names: MatchedName[] = [];
        const latinNames: string[] = [];
        for (let at = 0; at < Math.max(firstNames.length, lastNames.length); at++) {
          const [first, last] = [firstNames[at] ?? firstNames[0], lastNames[at] ?? lastNames[0]];
          names.push(matched(first, last));
          const words = latinWordsOf(first === undefined || last === undefined ? (first ?? last)! : `${first} ${last}`);
          if (words.length > 0) latinNames.push(words.slice(0, MAX_WORDS).join(' '));
        }
        const all = (pin: keyof MatchedName) =>
          names.length === 1 ? names[0]![pin] : distinct(names.flatMap((name) => name[pin]));
        return [
          all('own'),
          all('given'),
          all('further'),
          all('family'),
          all('surnames'),
          all('full'),
          all('generation'),
          // Not the list itself, which has room for more.
          latinNames.length === 0 ? NONE : [...new Set(latinNames)],
        ];
      },
    };
  },
};

const MAX_WORDS = 8;

interface MatchedName {
  /** The first given name as delivered. */
  own: Texts;
  /** Also the names that it stands for, when it is a nickname or another spelling. */
  given: Texts;
  /**
   * The other given names, and the parts of a double one: they tell María José from María Carmen. Without a first name,
   * "sir" or "madam" tells Herr Berger from Frau Berger, and "anybody" is Dr. Berger.
   */
  further: Texts;
  family: Texts;
  /** The parts of a double surname: García López may be García, but not Pérez López. */
  surnames: Texts;
  full: Texts;
  generation: Texts;
}

function formalNamesOf(lists: ReferenceLists): (name: string) => Texts {
  const formal = formalNamesIn(lists);
  return (name) => formal.get(name) ?? (isChinese(name) ? [asPinyin(name)] : NONE);
}

/** Jean Pierre may be Jean-Pierre; John F. is no Johnf. */
const isJoinedName = (givenNames: readonly string[]) =>
  givenNames.length > 1 && givenNames.slice(0, 2).every((name) => name.length > 2);

/** Arabic has its article in one word with the name: الحسن is Al-Hassan. */
const wordsOf = (text: string) =>
  onlyLetters.test(text) && !text.startsWith('ال')
    ? [text]
    : text
        .replace(/^ال(?=\p{L}{3})/u, 'ال ')
        .split(/[^\p{L}\p{M}\p{N}'’`´]+/u)
        .filter((word) => word !== '');

/** Jean-Pierre is a name of his own, and neither Jean nor Pierre. */
const oneWord = (text: string) => wordsOf(text).join('');

const spelledWord = (word: string) => spellings(word.replace(/['’`´]+/g, '').slice(0, MAX_LETTERS));

/** One word, whatever stood between its parts, and each part by itself, since people drop a half of a double name. */
function familyVariants(words: readonly string[], telling: readonly string[]): Texts {
  if (words.length === 0) return NONE;
  const whole = spelledWord(words.join(''));
  if (isChinese(whole[0] ?? '')) return [...whole, asPinyin(whole[0]!)];
  return words.length === 1 ? whole : distinct([...whole, ...telling.flatMap(spelledWord)]);
}

const pair = (a: string, b: string) => (a < b ? `${a} ${b}` : `${b} ${a}`);

/** In alphabetical order, so that names in swapped fields agree. */
export function pairs(given: Texts, family: Texts): Texts {
  if (given.length === 1 && family.length === 1) return [pair(given[0]!, family[0]!)];
  return distinct(given.flatMap((name) => family.map((surname) => pair(name, surname))));
}

/** Wherever the surname begins or ends: Wang Xiao Ming is Xiaoming to others. */
function pairsOfParts(words: readonly string[]): Texts {
  const spelled = words.map(spelledWord);
  const joined = (from: number, to?: number) => spelledWord(words.slice(from, to).join(''));
  return distinct([
    ...spelled.flatMap((word, at) => spelled.slice(at + 1).flatMap((other) => pairs(word, other))),
    ...words.slice(1).flatMap((_word, at) => pairs(joined(0, at + 1), joined(at + 1))),
  ]);
}
