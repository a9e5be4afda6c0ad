import type { Configuration, MatcherNode } from './configuration.ts';
import { DIFFERENT, type Finding, SHARED } from './finding.ts';
import type { Matcher, Positions } from './matchers.ts';
import type { Values } from './rule-book.ts';

/** How a rule finds its records in the index; the other matchers are checked on what was found. */
export type Lookup =
  | { by: 'equal'; resolvers: readonly number[] }
  | { by: 'similar'; resolver: number }
  | { by: 'words'; resolver: number; typingErrors: boolean }
  | { by: 'first given'; resolvers: readonly number[] };

export interface Rule {
  id: string;
  /** Null: nothing in the rule narrows a search down. */
  lookup: Lookup | null;
  /** Positions in the matchers of its set. */
  matchers: readonly number[];
  /** Values without which it can't hold. */
  needs: readonly number[];
  /** Values of a new record that count only while few entities hold them. */
  telling: readonly number[];
  /** Values that a record must not have. */
  lacks: readonly number[];
  /** Values that a record may lack, but not contradict. */
  given: readonly number[];
  /** Holds only where no rule before it does: it says the same with less certainty. */
  isLastResort: boolean;
}

/** Which rules of a set hold between two records. Rules share matchers, so each is asked once for a pair. */
export class RuleSet {
  readonly rules: readonly Rule[];
  readonly #matchers: readonly Matcher[];
  readonly #findings: (Finding | undefined)[];

  constructor(
    ruleIDs: readonly string[],
    config: Configuration,
    matcherOf: (id: string) => Matcher,
    positions: Positions,
  ) {
    const nodes = new Map(config.matchers.map((node) => [node.id, node]));
    const matcherIDs: string[] = [];
    this.rules = ruleIDs.map((id) => {
      const rule = config.rules.find((other) => other.id === id)!;
      const matchers = rule.matcherIDs.map((matcherID) => {
        if (!matcherIDs.includes(matcherID)) matcherIDs.push(matcherID);
        return matcherIDs.indexOf(matcherID);
      });
      const ofRule = rule.matcherIDs.map((matcherID) => nodes.get(matcherID)!);
      return {
        id,
        matchers,
        needs: neededValues(ofRule, positions),
        telling: ofRule.flatMap((node) =>
          node.type === 'equal' && node.attributes.maxEntities !== undefined ? positions.ownAt(node) : [],
        ),
        lacks: ofRule.flatMap((node) =>
          node.type === 'missing' ? positions.resolverAt(node.attributes.resolverID) : [],
        ),
        given: givenValues(ofRule, positions),
        lookup: lookupOf(ofRule, positions),
        isLastResort: rule.lastResort === true,
      };
    });
    this.#matchers = matcherIDs.map(matcherOf);
    this.#findings = new Array(matcherIDs.length).fill(undefined);
  }

  /** Rules that may hold for a record or a search: most of them need a value that it lacks. */
  rulesFor(values: Values, rules: readonly Rule[] = this.rules): readonly Rule[] {
    return rules.filter(
      ({ needs, lacks }) =>
        needs.every((at) => values[at]!.length > 0) && lacks.every((at) => values[at]!.length === 0),
    );
  }

  /** In the order of the set. Equal lists are one array, since an entity's pairs mostly hold by the same rules. */
  between(a: Values, b: Values, rules: readonly Rule[] = this.rules): readonly string[] {
    this.#findings.fill(undefined);
    let combination = NO_RULES;
    for (const rule of rules) {
      if (rule.isLastResort && combination !== NO_RULES) continue;
      if (this.#holds(rule, a, b)) combination = combination.and(rule.id);
    }
    return combination.ruleIDs;
  }

  /** For a single rule, where remembering what its matchers found would serve no other. */
  holds({ matchers }: Rule, a: Values, b: Values): boolean {
    let isShared = false;
    for (const at of matchers) {
      const finding = this.#matchers[at]!(a, b);
      if (finding === DIFFERENT) return false;
      if (finding === SHARED) isShared = true;
    }
    return isShared;
  }

  #holds(rule: Rule, a: Values, b: Values): boolean {
    let isShared = false;
    for (const at of rule.matchers) {
      const finding = this.#findings[at] ?? this.#matchers[at]!(a, b);
      this.#findings[at] = finding;
      if (finding === DIFFERENT) return false;
      if (finding === SHARED) isShared = true;
    }
    return isShared;
  }
}

class RuleCombination {
  readonly ruleIDs: readonly string[];
  readonly #longer = new Map<string, RuleCombination>();

  constructor(ruleIDs: readonly string[]) {
    this.ruleIDs = ruleIDs;
  }

  and(ruleID: string): RuleCombination {
    let combination = this.#longer.get(ruleID);
    if (!combination) {
      combination = new RuleCombination([...this.ruleIDs, ruleID]);
      this.#longer.set(ruleID, combination);
    }
    return combination;
  }
}

const NO_RULES = new RuleCombination([]);

function neededValues(matchers: readonly MatcherNode[], { resolverAt, ownAt }: Positions): number[] {
  return matchers.flatMap((node) => {
    if (node.attributes.mustExist === false) return [];
    if (node.type === 'equal') return ownAt(node);
    const isNeeded = ['similar', 'words', 'different', 'resembles'].includes(node.type);
    return isNeeded && 'resolverID' in node.attributes ? resolverAt(node.attributes.resolverID) : [];
  });
}

function givenValues(matchers: readonly MatcherNode[], { resolverAt }: Positions): number[] {
  return matchers.flatMap((node) =>
    node.type === 'given' ? node.attributes.features.map(({ resolverID }) => resolverAt(resolverID)) : [],
  );
}

function lookupOf(matchers: readonly MatcherNode[], { resolverAt, ownAt }: Positions): Lookup | null {
  const mustExist = matchers.filter(({ attributes }) => attributes.mustExist !== false);
  const equal = mustExist.flatMap((node) => (node.type === 'equal' ? ownAt(node) : []));
  if (equal.length > 0) return { by: 'equal', resolvers: equal };
  for (const { type, attributes } of mustExist) {
    if (type === 'similar') return { by: type, resolver: resolverAt(attributes.resolverID) };
    if (type === 'words') {
      const typingErrors = attributes.typingErrors === true;
      return { by: type, resolver: resolverAt(attributes.resolverID), typingErrors };
    }
  }
  for (const node of matchers) {
    if (node.type === 'given' && node.attributes.first) {
      return { by: 'first given', resolvers: node.attributes.features.map(({ resolverID }) => resolverAt(resolverID)) };
    }
  }
  return null;
}
