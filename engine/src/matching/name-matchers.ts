import { arePinyin } from './chinese-letters.ts';
import type { MatcherNode } from './configuration.ts';
import { DIFFERENT, type Finding, NOTHING_TO_COMPARE, SHARED } from './finding.ts';
import { isMisspelt, isMisspeltFirstName } from './misspelt-names.ts';
import { isInitial } from './other-scripts.ts';
import type { Values } from './rule-book.ts';
import { shareText } from './share-text.ts';
import { areTextsSimilar } from './typing-errors.ts';

type NodeOf<Type extends MatcherNode['type']> = Extract<MatcherNode, { type: Type }>;
type ResolverAt = (id: string) => number;
type Texts = readonly string[];

const haveInitialOnly = (names: Texts) => names[0] !== undefined && isInitial(names[0]);
function areMisspelt(a: Texts, b: Texts, limit?: number): boolean {
  for (let i = 0; i < a.length; i++) {
    for (let j = 0; j < b.length; j++) if (isMisspelt(a[i]!, b[j]!, limit)) return true;
  }
  return false;
}

/**
 * Tells first names apart. A common one is compared as it was delivered, and as the names that it is short for: Theo is
 * Theodor and Thea Theodora, but neither is an error of the other. One that no list knows may be a misspelt form of them.
 */
class FirstNames {
  readonly #common: ReadonlySet<string>;
  readonly #errors: number | undefined;
  readonly isCommon = (name: string) => this.#common.has(name);

  constructor(common: ReadonlySet<string> | undefined, errors?: number) {
    this.#common = common ?? new Set();
    this.#errors = errors;
  }

  areAlike(a: FirstName, b: FirstName): boolean {
    return shareText(a.full, b.full) || this.#isMisspelt(a.own, b.full) || this.#isMisspelt(b.own, a.full);
  }

  #isMisspelt(own: Texts, full: Texts): boolean {
    return own.some((name, at) => {
      if (this.isCommon(name)) return false;
      // Behind the first ones, two names are joined. What they share must not hide how Anil Kumar and Ajay Kumar differ.
      return full.some((other, place) =>
        isMisspeltFirstName(name, other, this.isCommon, at > 0 && place > 0 ? 1 : this.#errors),
      );
    });
  }
}

interface FirstName {
  /** As delivered, in each spelling. */
  own: Texts;
  /** Also the names that it may stand for. */
  full: Texts;
}

/** Whether first and last name can be one person's, in either order: misspelt, short, or one of them missing. */
export function namedMatcher(
  { attributes }: NodeOf<'named'>,
  resolverAt: ResolverAt,
  commonNames: ReadonlySet<string> | undefined,
): Matcher {
  const { resolverID, ownID, surnameID, fullID } = attributes;
  const [full, own, surname, whole] = [resolverID, ownID, surnameID, fullID].map(resolverAt) as [
    number,
    number,
    number,
    number,
  ];
  const names = new FirstNames(commonNames, attributes.errors);
  const { isCommon } = names;
  const compareFirst = (a: Values, b: Values): Finding => {
    const [ownA, ownB] = [a[own]!, b[own]!];
    if (ownA.length === 0 || ownB.length === 0) return NOTHING_TO_COMPARE;
    if (haveInitialOnly(ownA) || haveInitialOnly(ownB))
      return ownA[0]![0] === ownB[0]![0] ? NOTHING_TO_COMPARE : DIFFERENT;
    return names.areAlike({ own: ownA, full: a[full]! }, { own: ownB, full: b[full]! }) ? SHARED : DIFFERENT;
  };
  const compareWords = (a: Texts, b: Texts): Finding =>
    a.length === 0 || b.length === 0 ? NOTHING_TO_COMPARE : areMisspelt(a, b, attributes.errors) ? SHARED : DIFFERENT;
  /** Some files have first names in the column of surnames: Manuel is no typing error of Miguel there either. */
  const compareNames = (a: Texts, b: Texts): Finding => {
    const finding = compareWords(a, b);
    if (finding !== SHARED || shareText(a, b)) return finding;
    return a.some(isCommon) && b.some(isCommon) ? DIFFERENT : SHARED;
  };
  const partly = attributes.mustExist === false ? NOTHING_TO_COMPARE : DIFFERENT;
  const both = (first: Finding, last: Finding): Finding => {
    if (first === DIFFERENT || last === DIFFERENT) return DIFFERENT;
    if (first === SHARED && last === SHARED) return SHARED;
    return first === SHARED || last === SHARED ? partly : DIFFERENT;
  };
  /** Both names came in one field, and nobody can tell which is which. */
  const areWholeAlike = (a: Texts, b: Texts) =>
    !(attributes.unequal && shareText(a, b)) &&
    a.some((name) => b.some((other) => areTextsSimilar(name, other, { distinctWords: commonNames })));
  const areEqual = (a: Values, b: Values) =>
    (shareText(a[full]!, b[full]!) && shareText(a[surname]!, b[surname]!)) ||
    (shareText(a[full]!, b[surname]!) && shareText(a[surname]!, b[full]!));
  return (a, b) => {
    const isWhole = (a[own]!.length === 0 || b[own]!.length === 0) && a[whole]!.length > 0 && b[whole]!.length > 0;
    if (isWhole) return areWholeAlike(a[whole]!, b[whole]!) ? SHARED : DIFFERENT;
    // Nearly all pairs are of strangers with other surnames.
    const surnames = compareNames(a[surname]!, b[surname]!);
    let finding = surnames === DIFFERENT ? DIFFERENT : both(compareFirst(a, b), surnames);
    if (finding !== SHARED) {
      const across = compareNames(a[own]!, b[surname]!);
      const swapped = across === DIFFERENT ? DIFFERENT : both(across, compareNames(a[surname]!, b[own]!));
      if (swapped > finding) finding = swapped;
    }
    return finding !== DIFFERENT && attributes.unequal && areEqual(a, b) ? DIFFERENT : finding;
  };
}

type Matcher = (a: Values, b: Values) => Finding;

/** Whether two records can be of people with one first name: in full, short, misspelt, or in another field. */
export function calledMatcher(
  { attributes }: NodeOf<'called'>,
  resolverAt: ResolverAt,
  commonNames: ReadonlySet<string> | undefined,
): Matcher {
  const { resolverID, ownID, surnameID, furtherID, wholeID, possibleID = resolverID } = attributes;
  const [first, own, surname, further, whole, possible] = [
    resolverID,
    ownID,
    surnameID,
    furtherID,
    wholeID,
    possibleID,
  ].map(resolverAt) as [number, number, number, number, number, number];
  const names = new FirstNames(commonNames, attributes.errors);
  const vague = attributes.mustExist === false ? NOTHING_TO_COMPARE : DIFFERENT;
  const haveInitial = (a: Texts, b: Texts) =>
    (haveInitialOnly(a) || haveInitialOnly(b)) && a.some((name) => b.some((other) => name[0] === other[0]));
  const isShortened = (a: Values, b: Values) =>
    haveInitial(a[own]!, b[possible]!) || haveInitial(a[possible]!, b[own]!);
  const areAlike = (full: number, a: Values, b: Values) =>
    shareText(a[full]!, b[full]!) ||
    (names.areAlike({ own: a[own]!, full: a[full]! }, { own: b[own]!, full: b[full]! }) &&
      // Their syllables are so short that each letter counts: Wei Wang and Wen Wang are brothers.
      ![a, b].every((values) => arePinyin(values[full]!, values[surname]!)));
  const standsAt = (at: number, a: Values, b: Values, names = first) =>
    shareText(a[names]!, b[at]!) || shareText(b[names]!, a[at]!);
  /** María José and María Carmen, Marie-Claire and Marie-Claude. */
  const areFurtherOthers = (a: Texts, b: Texts) => {
    const [ownA, ownB] = [a.filter((name) => !b.includes(name)), b.filter((name) => !a.includes(name))];
    if (ownA.length === 0 || ownB.length === 0 || haveInitial(ownA, ownB)) return false;
    // Sisters share the first half, and Jan-Luc is Jean-Luc.
    const isFirstHalf = ownA.length < a.length && ownA[0] === a[0];
    if (!isFirstHalf && ownA.some(names.isCommon) && ownB.some(names.isCommon)) return true;
    return !areMisspelt(ownA, ownB, isFirstHalf ? 1 : undefined);
  };
  const areSwapped = (a: Values, b: Values) => areMisspelt(a[own]!, b[surname]!) && areMisspelt(a[surname]!, b[own]!);
  /** Each in all of its forms. */
  const namesOf = (values: Values): Texts[] =>
    values[whole]!.length > 0
      ? values[whole]!.map((word) => [word])
      : [values[possible]!, values[further]!, values[surname]!].filter((forms) => forms.length > 0);
  const lacksOneOf = (a: readonly Texts[], b: readonly Texts[]) => {
    const words = a.flat();
    const text = words.join('');
    const stands = (name: string) =>
      (name.length > 1 && text.includes(name)) ||
      words.some((word) => word[0] === name[0] && (isInitial(word) || isInitial(name)));
    return b.some((forms) => !forms.some(stands) && !areMisspelt(forms, words));
  };
  return (a, b) => {
    // Nobody can tell which is which: Wang Xiao Ming and Wang Xiao Hong are two, Xiaoming Wang is one of them.
    if (a[whole]!.length > 0 || b[whole]!.length > 0) {
      const [all, others] = [namesOf(a), namesOf(b)];
      return lacksOneOf(all, others) && lacksOneOf(others, all) ? DIFFERENT : NOTHING_TO_COMPARE;
    }
    const [namesA, namesB] = [a[first]!, b[first]!];
    if (namesA.length === 0 || namesB.length === 0) {
      // Max may be short for Maximilian or Maxim, but not for Monika.
      const isOther = a[own]!.length > 0 && b[own]!.length > 0 && !isShortened(a, b) && !areAlike(possible, a, b);
      return isOther && ![further, surname].some((at) => standsAt(at, a, b, possible)) && !areSwapped(a, b)
        ? DIFFERENT
        : vague;
    }
    const isAlike = areAlike(first, a, b) || isShortened(a, b);
    if (isAlike && areFurtherOthers(a[further]!, b[further]!)) return DIFFERENT;
    // With another surname, the two may have come in each other's fields: Martin Solène and Martin Mamadou are twins.
    if (isAlike) return areMisspelt(a[surname]!, b[surname]!) ? SHARED : NOTHING_TO_COMPARE;
    if (standsAt(further, a, b)) return NOTHING_TO_COMPARE;
    return standsAt(surname, a, b) || areSwapped(a, b) ? vague : DIFFERENT;
  };
}
