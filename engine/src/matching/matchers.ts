import type { MatcherNode } from './configuration.ts';
import { plainText } from './folding.ts';
import type { ListName, ReferenceLists } from './reference-lists.ts';
import type { Values } from './rule-book.ts';
import { areTextsSimilar } from './typing-errors.ts';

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

export function createMatcher(node: MatcherNode, resolverAt: (id: string) => number, lists: ReferenceLists): Matcher {
  if (node.type === 'given') {
    const features = node.attributes.features.map(({ resolverID }) => resolverAt(resolverID));
    return givenMatcher(features, node.attributes.first === true);
  }
  const at = resolverAt(node.attributes.resolverID);
  const missing = node.attributes.mustExist === false ? NOTHING_TO_COMPARE : DIFFERENT;
  const compare = comparison(node, lists);
  return (a, b) => {
    const textsA = a[at]!;
    const textsB = b[at]!;
    if (textsA.length === 0 || textsB.length === 0) return missing;
    return compare(textsA, textsB) ? SHARED : DIFFERENT;
  };
}

type Comparison = (a: readonly string[], b: readonly string[]) => boolean;

function comparison(node: Exclude<MatcherNode, { type: 'given' }>, lists: ReferenceLists): Comparison {
  if (node.type === 'equal') return shareText;
  if (node.type === 'words') return isContained;
  const { unequal, unlessBothIn, initials } = node.attributes;
  const distinctWords = unlessBothIn && new Set(lists.entries(unlessBothIn as ListName).map(plainText));
  const rules = { initials, distinctWords: distinctWords || undefined };
  return (a, b) =>
    !(unequal && shareText(a, b)) && a.some((text) => b.some((other) => areTextsSimilar(text, other, rules)));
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
