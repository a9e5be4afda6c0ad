import type { MatcherNode } from './configuration.ts';
import { plainText } from './folding.ts';
import type { ListName, ReferenceLists } from './reference-lists.ts';
import type { Values } from './rule-book.ts';
import { areTextsSimilar, mayBeSameWord, type WordRules } from './typing-errors.ts';

/** What a matcher finds between a new record or a search, and a record in the store. */
export type Finding = typeof DIFFERENT | typeof NOTHING_TO_COMPARE | typeof SHARED;
export const DIFFERENT = -1;
/** Holds, but says nothing for the two being one. */
export const NOTHING_TO_COMPARE = 0;
export const SHARED = 1;

export type Matcher = (a: Values, b: Values) => Finding;

export function shareText(a: readonly string[], b: readonly string[]): boolean {
  for (let i = 0; i < a.length; i++) {
    for (let j = 0; j < b.length; j++) if (a[i] === b[j]) return true;
  }
  return false;
}

/** The words of a company's name that tell; a shorter name is contained when all of its words are. */
export function isContained(a: readonly string[], b: readonly string[]): boolean {
  const [shorter, longer] = a.length <= b.length ? [a, b] : [b, a];
  return shorter.every((word) => longer.includes(word));
}

/** Where the values lie that a matcher compares: those of a new record may be without the too common ones. */
export interface Positions {
  resolverAt(id: string): number;
  ownAt(node: MatcherNode & { type: 'equal' }): number;
}

export function createMatcher(node: MatcherNode, { resolverAt, ownAt }: Positions, lists: ReferenceLists): Matcher {
  if (node.type === 'given') {
    const features = node.attributes.features.map(({ resolverID }) => resolverAt(resolverID));
    return givenMatcher(features, node.attributes.first === true);
  }
  if (node.type === 'called') return calledMatcher(node, resolverAt, lists);
  const at = resolverAt(node.attributes.resolverID);
  const own = node.type === 'equal' ? ownAt(node) : at;
  const missing = missingFinding(node);
  if (node.type === 'different') {
    return (a, b) => {
      if (a[at]!.length === 0 || b[at]!.length === 0) return missing;
      return shareText(a[at]!, b[at]!) ? DIFFERENT : NOTHING_TO_COMPARE;
    };
  }
  if (node.type === 'within') {
    const textAt = resolverAt(node.attributes.textID);
    return (a, b) => (standsIn(a[at]!, b[textAt]!) || standsIn(b[at]!, a[textAt]!) ? SHARED : missing);
  }
  const compare = comparison(node, lists);
  return (a, b) => {
    const textsA = a[own]!;
    const textsB = b[at]!;
    if (textsA.length === 0 || textsB.length === 0) return missing;
    return compare(textsA, textsB) ? SHARED : DIFFERENT;
  };
}

const missingFinding = ({ attributes }: MatcherNode) =>
  attributes.mustExist === false ? NOTHING_TO_COMPARE : DIFFERENT;

/** Three letters stand in many texts by chance. */
const standsIn = (values: readonly string[], texts: readonly string[]) =>
  texts.some((text) => values.some((value) => value.length > 3 && text.includes(value)));

type Comparison = (a: readonly string[], b: readonly string[]) => boolean;

type NodeOf<Type extends MatcherNode['type']> = Extract<MatcherNode, { type: Type }>;

function comparison(node: NodeOf<'equal' | 'similar' | 'words'>, lists: ReferenceLists): Comparison {
  if (node.type === 'equal') return shareText;
  if (node.type === 'words') return isContained;
  const { unequal, unlessBothIn, initials, typingErrors } = node.attributes;
  const distinctWords = distinctWordsOf(unlessBothIn, lists);
  const rules = { initials, typingErrors, distinctWords };
  return (a, b) =>
    !(unequal && shareText(a, b)) && a.some((text) => b.some((other) => areTextsSimilar(text, other, rules)));
}

const distinctWordsOf = (list: string | undefined, lists: ReferenceLists) =>
  list === undefined ? undefined : new Set(lists.entries(list as ListName).map(plainText));

const areAlike = (namesA: readonly string[], namesB: readonly string[], rules: WordRules) =>
  namesA.some((name) => namesB.some((other) => mayBeSameWord(name, other, rules)));

/** Whether two records can be of people with one first name: in full, short, misspelt, or in another field. */
function calledMatcher(node: NodeOf<'called'>, resolverAt: (id: string) => number, lists: ReferenceLists): Matcher {
  const { resolverID, surnameID, furtherID, possibleID = resolverID, unlessBothIn } = node.attributes;
  const [first, surname, further, possible] = [resolverID, surnameID, furtherID, possibleID].map(resolverAt) as [
    number,
    number,
    number,
    number,
  ];
  const rules = { initials: true, distinctWords: distinctWordsOf(unlessBothIn, lists) };
  const vague = missingFinding(node);
  const standsAt = (at: number, a: Values, b: Values, names = first) =>
    shareText(a[names]!, b[at]!) || shareText(b[names]!, a[at]!);
  /** María José and María Carmen. */
  const areOthers = (namesA: readonly string[], namesB: readonly string[]) =>
    namesA.length > 0 && namesB.length > 0 && !areAlike(namesA, namesB, rules);
  return (a, b) => {
    const [namesA, namesB] = [a[first]!, b[first]!];
    if (namesA.length === 0 || namesB.length === 0) {
      // Max may be short for Maximilian or Maxim, but not for Monika.
      const isOther = areOthers(a[possible]!, b[possible]!);
      return isOther && ![further, surname].some((at) => standsAt(at, a, b, possible)) ? DIFFERENT : vague;
    }
    const isAlike = areAlike(namesA, namesB, rules);
    if (isAlike && areOthers(a[further]!, b[further]!)) return DIFFERENT;
    // With another surname, the two may have come in each other's fields: Martin Solène and Martin Mamadou are twins.
    if (isAlike) return areAlike(a[surname]!, b[surname]!, {}) ? SHARED : NOTHING_TO_COMPARE;
    if (standsAt(further, a, b)) return NOTHING_TO_COMPARE;
    return standsAt(surname, a, b) ? vague : DIFFERENT;
  };
}

function givenMatcher(features: readonly number[], first: boolean): Matcher {
  return (search, record) => {
    let finding: Finding = NOTHING_TO_COMPARE;
    let isFirst = first;
    for (const at of features) {
      const searched = search[at]!;
      if (searched.length === 0) continue;
      const found = record[at]!;
      if (found.length === 0 ? isFirst : !shareText(searched, found)) return DIFFERENT;
      if (found.length > 0) finding = SHARED;
      isFirst = false;
    }
    return finding;
  };
}
