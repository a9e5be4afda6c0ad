import { plainText, spellings } from '../folding.ts';
import type { ReferenceLists } from '../reference-lists.ts';
import { distinct, NONE, type Texts, type TransformerType, valuesOfCell } from './transformer.ts';

export const normalizeName: TransformerType = {
  inputs: ['firstName', 'lastName'],
  outputs: ['firstName', 'lastName', 'own', 'given', 'second', 'family', 'full'],
  create(lists) {
    const parse = nameParser(lists);
    const nicknames = new Map(lists.pairs('nicknames').map(([name, full]) => [plainText(name), full.map(plainText)]));
    const formalNames = (name: string) => nicknames.get(name) ?? NONE;
    const readable = (firstName: Texts, lastName: Texts) => {
      const name = parse(firstName[0], lastName[0]);
      return {
        ...(name.given.length > 0 && { firstName: name.given.join(' ').toLowerCase() }),
        ...(name.family.length > 0 && { lastName: name.family.join(' ').toLowerCase() }),
      };
    };
    const matched = (firstName: string | undefined, lastName: string | undefined) => {
      const { given: givenNames, family: familyNames, isWhole } = parse(firstName, lastName);
      const own = givenNames[0] === undefined ? NONE : spelledWords(givenNames[0]);
      const given = own.length === 0 ? NONE : distinct([...own, ...own.flatMap(formalNames)]);
      const second = givenNames.length > 1 ? spelledWords(givenNames.slice(1).join(' ')).slice(0, 1) : NONE;
      const family = familyVariants(familyNames, parse.isParticle);
      const full = isWhole ? pairsOfWords([...givenNames, ...familyNames]) : pairs(given, family);
      return { own, given, second, family, full };
    };
    return {
      readable,
      run(firstName, lastName) {
        const firstNames = valuesOfCell(firstName);
        const lastNames = valuesOfCell(lastName);
        const copy = readable(firstName, lastName);
        const names: ReturnType<typeof matched>[] = [];
        for (let at = 0; at < Math.max(firstNames.length, lastNames.length); at++) {
          names.push(matched(firstNames[at] ?? firstNames[0], lastNames[at] ?? lastNames[0]));
        }
        const all = (pin: 'own' | 'given' | 'second' | 'family' | 'full') =>
          names.length === 1 ? names[0]![pin] : distinct(names.flatMap((name) => name[pin]));
        return [
          copy.firstName === undefined ? NONE : [copy.firstName],
          copy.lastName === undefined ? NONE : [copy.lastName],
          all('own'),
          all('given'),
          all('second'),
          all('family'),
          all('full'),
        ];
      },
    };
  },
};

const MAX_WORDS = 8;

interface ParsedName {
  given: readonly string[];
  family: readonly string[];
  /** Both names came in one field, so which is which is a guess. */
  isWhole: boolean;
}

function nameParser(lists: ReferenceLists) {
  const titles = new Set(lists.entries('titles').map(plainText));
  const particles = new Set(lists.entries('name-particles').map(plainText));
  const givenNames = new Set(lists.entries('given-names').map(plainText));
  const isParticle = (word: string) => particles.has(plainText(word));
  const isGivenName = (word: string | undefined) => word !== undefined && givenNames.has(plainText(word));

  const words = (text: string | undefined) => {
    if (text === undefined) return [];
    const all = text.split(/[^\p{L}\p{M}\p{N}'’`´]+/u).filter((word) => word !== '');
    const named = all.filter((word) => !titles.has(plainText(word)));
    return (named.length > 0 ? named : all).slice(0, MAX_WORDS);
  };

  const parse = (firstName: string | undefined, lastName: string | undefined): ParsedName => {
    const given = words(firstName);
    const family = words(lastName);
    const all = given.length > 0 ? given : family;
    if (given.length > 0 === family.length > 0 || all.length < 2) return { given, family, isWhole: false };

    const [beforeComma, afterComma] = (firstName ?? lastName)!.split(',');
    if (afterComma !== undefined) {
      const [surname, rest] = [words(beforeComma), words(afterComma)];
      if (surname.length > 0 && rest.length > 0) return { given: rest, family: surname, isWhole: false };
    }
    return { ...splitWholeName(all), isWhole: true };
  };

  const splitWholeName = (all: readonly string[]) => {
    const isCapital = (word: string) => word.length > 1 && word === word.toUpperCase() && word !== word.toLowerCase();
    const capitals = all.filter(isCapital);
    if (capitals.length > 0 && capitals.length < all.length) {
      return { given: all.filter((word) => !isCapital(word)), family: capitals };
    }
    if (!isGivenName(all[0]) && isGivenName(all.at(-1))) return { given: all.slice(-1), family: all.slice(0, -1) };
    let surnameAt = all.length - 1;
    while (surnameAt > 1 && isParticle(all[surnameAt - 1]!)) surnameAt--;
    return { given: all.slice(0, surnameAt), family: all.slice(surnameAt) };
  };
  return Object.assign(parse, { isParticle });
}

/** One word, whatever stood between its parts: O'Brien is OBrien, Van den Berg is Vandenberg. */
function spelledWords(text: string): readonly string[] {
  return spellings(text.replace(/['’`´\s]+/g, ''));
}

/** People drop a half of their double name, so each part counts too. */
function familyVariants(words: readonly string[], isParticle: (word: string) => boolean): Texts {
  if (words.length === 0) return NONE;
  const whole = spelledWords(words.join(''));
  if (words.length === 1) return whole;
  return distinct([...whole, ...words.filter((word) => word.length > 2 && !isParticle(word)).flatMap(spelledWords)]);
}

const pair = (a: string, b: string) => (a < b ? `${a} ${b}` : `${b} ${a}`);

/** In alphabetical order, so that names in swapped fields agree. */
function pairs(given: Texts, family: Texts): Texts {
  return distinct(given.flatMap((name) => family.map((surname) => pair(name, surname))));
}

function pairsOfWords(words: readonly string[]): Texts {
  const spelled = words.map(spelledWords);
  return distinct(spelled.flatMap((word, at) => spelled.slice(at + 1).flatMap((other) => pairs(word, other))));
}
