import { ANYBODY, firstNamesIn, formalNamesIn } from '../first-names.ts';
import { plainText } from '../letters/folding.ts';
import { arePinyin, isInitial as isLetter } from '../letters/other-scripts.ts';
import type { ReferenceLists } from '../reference-lists.ts';
import { rememberTexts } from '../texts.ts';
import { couplesIn } from './couples.ts';
import { distinct } from './transformer.ts';

export interface ParsedName {
  given: readonly string[];
  family: readonly string[];
  /** The words of a name that came in one field, when it is a guess which is which. */
  whole: readonly string[];
  generation: string | undefined;
  /** The first names of two people, in alphabetical order: the record is of neither. */
  couple?: string;
}

/** Jun and Sen are names, unless a dot stands behind them. */
const generationForms: [RegExp, string][] = [
  [/^(?:(?:jr|jnr|junior)\.?|jun\.)$/i, 'junior'],
  [/^(?:(?:sr|snr|senior)\.?|sen\.)$/i, 'senior'],
  [/^ii$/i, 'ii'],
  [/^iii$/i, 'iii'],
  [/^iv$/i, 'iv'],
];

const ordinal = /^\d+(?:st|nd|rd|th)$/i;

const isCapital = (word: string) => /\p{L}{2}/u.test(word) && word === word.toUpperCase();

export const onlyLetters = /^\p{L}+$/u;

/** J.P. and J.-P. are two initials. */
const joinedInitial = /(?<!\p{L})\p{L}\.-?(?=\p{L}(?!\p{L}))/gu;

const isInitial = (word: string) => /^\p{L}\.?$/u.test(word) && isLetter(word[0]!);

/** In one field, the surname stands first: 王伟, 王小明, 欧阳小明, 김지우. */
const eastAsianName = /^([\u4e00-\u9fff\uac00-\ud7a3]{1,2}?)([\u4e00-\u9fff\uac00-\ud7a3]{1,2})$/;

/** Where a name ends with it, the surname stands first: Petrov Ivan Sergeevich. */
const fathersName = /(?:v[iy]ch|witsch|[vw]na|ichna)$/;

/** Tells given names and surnames apart, also where both came in one field, and leaves out titles. */
export function nameParser(lists: ReferenceLists) {
  const titles = lists.pairs('titles');
  const [dotted, plain] = [true, false].map(
    (hasDot) => new Set(titles.flatMap(([title]) => (title.endsWith('.') === hasDot ? plainText(title) : []))),
  );
  const addresses = new Map(titles.map(([title, address]) => [plainText(title), address]));
  const particles = new Set(lists.entries('name-particles').map(plainText));
  const givenNames = new Set(lists.entries('given-names').map(plainText));
  const surnames = new Set(lists.entries('surnames').map(plainText));
  const isTitle = (word: string) => {
    const parts = plainText(word).split(' ');
    // Ph.D. and Dott.ssa, but also Dr.med.
    return (
      plain!.has(parts.join('')) || parts.every((part) => plain!.has(part) || (word.includes('.') && dotted!.has(part)))
    );
  };
  /** Whether it speaks of a "sir" or a "madam", as Sig.ra and Frau/Dr. do: Dr. and Herr/Frau do neither, and M.S. are initials. */
  const addressOf = rememberTexts((word) => {
    const parts = isTitle(word) ? plainText(word).split(' ') : [];
    const together = parts.some((part) => part.length > 1) ? addresses.get(parts.join('')) : undefined;
    const found = together ?? distinct(parts.flatMap((part) => addresses.get(part) ?? []));
    return found.length > 1 ? [] : found;
  });
  const { mayBe } = firstNamesIn(lists);
  const nicknames = formalNamesIn(lists);
  /** Md Rahman is called Mohammed, and no doctor of medicine. Sig is short for Sigrid, and Sig. no name. The 5th is a baron. */
  const isOnlyTitle = rememberTexts(
    (word) =>
      ordinal.test(word) ||
      (isTitle(word) && (!nicknames.has(plainText(word)) || (word.endsWith('.') && dotted!.has(plainText(word))))),
  );

  const words = (text: string | undefined): string[] => {
    if (text === undefined) return [];
    if (onlyLetters.test(text)) return [text];
    const all = text
      .replace(joinedInitial, '$& ')
      .replace(/^de heer(?!\p{L})/iu, 'Heer')
      .split(/[\s,]+/)
      .filter((word) => /[\p{L}\p{N}]/u.test(word));
    if (all.length < 2) return all;
    // Sr. Gómez is a man, and Juan Gómez Sr. a father.
    const named = all.filter((word, at) => !isTitle(word) || (at > 0 && generationOf(word) !== undefined));
    return named.length > 0 ? named : all;
  };
  const mayBeGiven = (word: string) => isInitial(word) || givenNames.has(plainText(word));
  const mayBeSurname = (word: string) =>
    surnames.has(plainText(word)) || !(mayBeGiven(word) || particles.has(plainText(word)));
  const generationOf = (word: string) => generationForms.find(([form]) => form.test(word))?.[1];
  /** Takes the Jr. off the end: it is what tells a son from his father. */
  const takeGeneration = (name: string[]) => {
    const generation = name.length > 1 ? generationOf(name.at(-1)!) : undefined;
    if (generation !== undefined) name.pop();
    return generation;
  };

  const namesOfBoth = couplesIn(lists, { wordsOf: words, isTitle });
  /** Klaus und Heike, also with their surname in one field: Klaus und Heike Berger. */
  const coupleIn = (firstName = '', lastName = ''): ParsedName | undefined => {
    const text = firstName || lastName;
    if (onlyLetters.test(text)) return undefined;
    const isWhole = firstName === '' || lastName === '';
    // Berger, Klaus und Heike
    const [surname = '', ...others] = isWhole ? text.split(',') : [];
    const names = namesOfBoth(others.length === 1 ? others[0]! : text, isWhole);
    if (!names) return undefined;
    const couple = (both: string[][], family: readonly string[]) => ({
      given: both.flat(),
      family,
      whole: [],
      generation: undefined,
      couple: both
        .map((name) => name.join(' '))
        .sort()
        .join(' und '),
    });
    if (!isWhole) return couple(names, words(lastName));
    if (others.length === 1) return couple(names, words(surname));
    const last = names.at(-1)!;
    const { given, family } = last.length > 1 ? splitWholeName(last) : { given: [], family: [] };
    return given.length > 0 ? couple([...names.slice(0, -1), [...given]], family) : undefined;
  };

  const parse = (firstName: string | undefined, lastName: string | undefined): ParsedName => {
    const couple = coupleIn(firstName, lastName);
    if (couple) return couple;
    const written = words(firstName);
    const family = words(lastName);
    // Pan Li is Chinese, and Pan Kowalski has no first name here.
    const isChineseName = () => written.length === 1 && arePinyin(written.map(plainText), family.map(plainText));
    // Heinz Herr has a surname, but Herr Berger and Dr. Berger no first name. Mr & Mrs Berger are neither John nor Mary.
    const isTitled = written.every(isOnlyTitle) && distinct(written.flatMap(addressOf)).length < 2 && !isChineseName();
    const given = isTitled ? [] : written;
    const generation = takeGeneration(family) ?? takeGeneration(given);
    // An initial is no surname: Smith, J. came in the wrong columns. (Anna B. didn't.)
    if (family.length > 0 && family.every(isInitial) && given.length > 0 && !given.some(mayBeGiven)) {
      return { given: family, family: given, whole: [], generation };
    }
    if (given.length > 0 === family.length > 0) return { given, family, whole: [], generation };
    const all = given.length > 0 ? given : family;
    const [, surname, name] = eastAsianName.exec(all.join('')) ?? [];
    if (surname !== undefined) return { given: [name!], family: [surname], whole: [], generation };
    // Anna Sophie and John F. have no surname here, and neither has Madel ine.
    const isBroken = given.length === 2 && givenNames.has(plainText(given.join('')));
    const areGiven = given.length > 0 && (isBroken || (all.every(mayBeGiven) && !mayBeSurname(all.at(-1)!)));
    if (all.length < 2 || areGiven) return { given, family, whole: [], generation };

    const [beforeComma, afterComma] = (given.length > 0 ? firstName : lastName)!.split(',').map(words);
    // Smith, John; but not John Smith, Jr. or Anna Berger, PhD
    if (beforeComma!.length > 0 && afterComma?.some((word) => !isTitle(word) && generationOf(word) === undefined)) {
      return { given: afterComma, family: beforeComma!, whole: [], generation };
    }
    if (given.length === 0) {
      if (!isInitial(all[0]!) && particles.has(plainText(all[0]!))) {
        // Ben Ammar is a surname, Ben Berger a whole name.
        return { given, family, whole: mayBeGiven(all[0]!) ? all : [], generation };
      }
      // García López may be one's surname, or somebody called García.
      if (!all.some(mayBeGiven) && all.every(isCapital) === all.some(isCapital))
        return { given, family, whole: all, generation };
    }
    const split = splitWholeName(all);
    const [address] = isTitled ? written.flatMap(addressOf) : [];
    // Sra. García Martín isn't called Martín, but Frau Irmhild Hermann Irmhild.
    const areSurnames =
      address !== undefined &&
      split.given.every((name) => mayBeSurname(name) && !mayBe(plainText(name), address)) &&
      !split.family.some((name) => mayBe(plainText(name), address));
    return areSurnames ? { given: [], family: all, whole: all, generation } : { ...split, generation };
  };
  /** What those without a first name are addressed as. MR Kumar may be a man, or Manoj Rajesh. */
  const addressesIn = (firstName = '', lastName = ''): string[] => {
    const written = `${firstName} ${lastName}`.split(/[\s,]+/);
    const found = written.flatMap(addressOf);
    // Of a title without a surname nothing is known.
    if (found.length === 0) return lastName !== '' && written.some(isOnlyTitle) ? [ANYBODY] : [];
    const mayBeInitials = /^\p{Lu}{2}$/u.test(firstName) && !isCapital(lastName);
    return mayBeInitials ? [...found, 'initials'] : found;
  };
  return { parse, addressesIn };

  function splitWholeName(all: readonly string[]): Omit<ParsedName, 'generation'> {
    const capitals = all.filter(isCapital);
    const others = all.filter((word) => !isCapital(word));
    if (capitals.length > 0 && !others.every(isInitial)) return { given: others, family: capitals, whole: [] };
    if (all.length === 3 && fathersName.test(plainText(all[2]!))) {
      return { given: all.slice(1), family: all.slice(0, 1), whole: [] };
    }
    // Xiao is a surname, too, so that Xiao Ming Wang may be read wrongly.
    if (all.length === 3 && arePinyin([plainText(all.slice(1).join(''))], [plainText(all[0]!)])) {
      return { given: all.slice(1), family: all.slice(0, 1), whole: all };
    }
    // Rosalind A. van Dyke
    const initialAt = all.findLastIndex(isInitial);
    if (initialAt > 0 && initialAt < all.length - 1) {
      return { given: all.slice(0, initialAt + 1), family: all.slice(initialAt + 1), whole: [] };
    }
    const givenEnd = all.findIndex((word) => !mayBeGiven(word));
    if (givenEnd > 0) {
      // María Ángeles Castillo has two first names, María Castillo López two surnames.
      const isSure = all.slice(1).filter(mayBeSurname).length < 2;
      return { given: all.slice(0, givenEnd), family: all.slice(givenEnd), whole: isSure ? [] : all };
    }
    const familyEnd = all.findLastIndex((word) => !mayBeGiven(word)) + 1;
    if (familyEnd > 0 && familyEnd < all.length) {
      // Nagy István and Smith J. A., but not García López Juan, Wang Xiao Ming or Rosalind Lewis
      const isSure = familyEnd === 1 && !mayBeSurname(all.at(-1)!);
      return { given: all.slice(familyEnd), family: all.slice(0, familyEnd), whole: isSure ? [] : all };
    }
    let surnameAt = all.length - 1;
    while (surnameAt > 1 && particles.has(plainText(all[surnameAt - 1]!))) surnameAt--;
    return { given: all.slice(0, surnameAt), family: all.slice(surnameAt), whole: all };
  }
}
