import type { MatcherNode } from './configuration.ts';
import { DIFFERENT, type Finding, NOTHING_TO_COMPARE, SHARED } from './finding.ts';
import { fold, plainText } from './folding.ts';
import { calledMatcher, namedMatcher } from './name-matchers.ts';
import type { ListName, ReferenceLists } from './reference-lists.ts';
import { rephrasedTest } from './rephrased.ts';
import type { Values } from './rule-book.ts';
import { shareText } from './share-text.ts';
import { areDigitsNear, areTextsSimilar, isMostlyContained, isOneTypingError } from './typing-errors.ts';

export type Matcher = (a: Values, b: Values) => Finding;

/** The words of a company's name that tell; a shorter name is contained when all of its words are. */
export function isContained(a: readonly string[], b: readonly string[], typingErrors = false): boolean {
  const [shorter, longer] = a.length <= b.length ? [a, b] : [b, a];
  return shorter.every(
    (word) => longer.includes(word) || (typingErrors && longer.some((other) => areTextsSimilar(word, other, {}))),
  );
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
  if (node.type === 'called')
    return calledMatcher(node, resolverAt, distinctWordsOf(node.attributes.unlessBothIn, lists));
  if (node.type === 'named')
    return namedMatcher(node, resolverAt, distinctWordsOf(node.attributes.unlessBothIn, lists));
  const at = resolverAt(node.attributes.resolverID);
  const own = node.type === 'equal' ? ownAt(node) : at;
  const missing = missingFinding(node);
  if (node.type === 'different') {
    return (a, b) => {
      if (a[at]!.length === 0 || b[at]!.length === 0) return missing;
      return shareText(a[at]!, b[at]!) ? DIFFERENT : NOTHING_TO_COMPARE;
    };
  }
  if (node.type === 'missing') {
    return (a, b) => (a[at]!.length > 0 || b[at]!.length > 0 ? DIFFERENT : NOTHING_TO_COMPARE);
  }
  if (node.type === 'within') {
    const textAt = resolverAt(node.attributes.textID);
    return (a, b) => (standsIn(a[at]!, b[textAt]!) || standsIn(b[at]!, a[textAt]!) ? SHARED : missing);
  }
  const compare = comparison(node, lists);
  const furtherAt =
    node.type === 'similar' && node.attributes.furtherID ? resolverAt(node.attributes.furtherID) : undefined;
  const strangeAt =
    node.type === 'near' && node.attributes.strangeID ? resolverAt(node.attributes.strangeID) : undefined;
  const insteadAt =
    node.type === 'resembles' && node.attributes.insteadID ? resolverAt(node.attributes.insteadID) : undefined;
  const cityAt = node.type === 'rephrased' && node.attributes.cityID ? resolverAt(node.attributes.cityID) : undefined;
  const textsOf = (values: Values, place: number) =>
    strangeAt !== undefined && values[place]!.length === 0 ? values[strangeAt]! : values[place]!;
  return (a, b) => {
    if (insteadAt !== undefined && shareText(a[insteadAt]!, b[insteadAt]!)) return SHARED;
    const textsA = textsOf(a, own);
    const textsB = textsOf(b, at);
    if (textsA.length === 0 || textsB.length === 0) return missing;
    if (compare(textsA, textsB, cityAt === undefined ? undefined : b[cityAt])) return SHARED;
    return furtherAt !== undefined && shareText(textsA, b[furtherAt]!) ? SHARED : DIFFERENT;
  };
}

const missingFinding = ({ attributes }: MatcherNode) =>
  attributes.mustExist === false ? NOTHING_TO_COMPARE : DIFFERENT;

/** Three letters stand in many texts by chance. */
const standsIn = (values: readonly string[], texts: readonly string[]) =>
  texts.some((text) => values.some((value) => value.length > 3 && text.includes(value)));

type Comparison = (a: readonly string[], b: readonly string[], cities?: readonly string[]) => boolean;

type NodeOf<Type extends MatcherNode['type']> = Extract<MatcherNode, { type: Type }>;

const some =
  (areAlike: (a: string, b: string, cities?: readonly string[]) => boolean): Comparison =>
  (a, b, cities) =>
    a.some((text) => b.some((other) => areAlike(text, other, cities)));

function comparison(
  node: NodeOf<'equal' | 'similar' | 'words' | 'near' | 'resembles' | 'rephrased'>,
  lists: ReferenceLists,
): Comparison {
  if (node.type === 'equal') return shareText;
  if (node.type === 'near') {
    const { errors = 1, unequal } = node.attributes;
    const areNear = some((a, b) => areDigitsNear(a, b, errors));
    return (a, b) => !(unequal && shareText(a, b)) && areNear(a, b);
  }
  if (node.type === 'rephrased') {
    const { sharedWords = 1, unlessIn } = node.attributes;
    return some(rephrasedTest(sharedWords, new Set(unlessIn ? lists.entries(unlessIn as ListName).map(fold) : [])));
  }
  if (node.type === 'resembles') {
    const areAlike = some((a, b) => isMostlyContained(a, b) || isOneTypingError(a, b));
    return (a, b) => !(node.attributes.unequal && shareText(a, b)) && areAlike(a, b);
  }
  if (node.type === 'words') return (a, b) => isContained(a, b, node.attributes.typingErrors);
  const { unequal, unlessBothIn, initials, typingErrors } = node.attributes;
  const distinctWords = distinctWordsOf(unlessBothIn, lists);
  const rules = { initials, typingErrors, distinctWords };
  return (a, b) =>
    !(unequal && shareText(a, b)) && a.some((text) => b.some((other) => areTextsSimilar(text, other, rules)));
}

const distinctWordsOf = (list: string | undefined, lists: ReferenceLists) =>
  list === undefined ? undefined : new Set(lists.entries(list as ListName).map(plainText));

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
