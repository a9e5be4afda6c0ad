import { type Configuration, configurationError, type MatcherNode, parseConfiguration } from './configuration.ts';
import { countValues, keyOfMatcher, keyOfValues } from './consistency.ts';
import { createMatcher, type Positions } from './matchers.ts';
import { readNeededFile } from './needed-file.ts';
import { createRecordIndex, type Limit, type LinkKey } from './record-index.ts';
import { listNames, type ReferenceLists, readReferenceLists } from './reference-lists.ts';
import type { RuleBook } from './rule-book.ts';
import { type Rule, RuleSet } from './rules.ts';
import { createSearchScore } from './search-score.ts';
import { shareText } from './share-text.ts';
import { compileTransformers } from './transformer-graph.ts';

/** Throws a ConfigurationError that names the file and the place when the engine can't work by it. */
export async function readRuleBook(configFile: string, refListDir: string): Promise<RuleBook> {
  const config = parseConfiguration(await readNeededFile(configFile), configFile);
  return compileRuleBook(config, await readReferenceLists(refListDir), configFile);
}

function compileRuleBook(config: Configuration, lists: ReferenceLists, file: string): RuleBook {
  const fail = (place: readonly PropertyKey[], message: string): never => {
    throw configurationError(file, place, message);
  };
  const graph = compileTransformers(config.transformers, lists, fail);
  const values = graph.valuesOf(
    config.resolvers.map(({ inputPin }, at) => ({ reference: inputPin, place: ['resolvers', at, 'inputPin'] })),
  );

  const positions = new Map(config.resolvers.map(({ id }, at) => [id, at]));
  const resolverAt = (id: string) => positions.get(id)!;
  config.matchers.forEach(({ attributes }, at) => {
    const list = 'unlessBothIn' in attributes ? attributes.unlessBothIn : undefined;
    if (list !== undefined && !(listNames as readonly string[]).includes(list)) {
      fail(['matchers', at, 'attributes', 'unlessBothIn'], `unknown list "${list}"`);
    }
  });
  const limits: Limit[] = [];
  const place: Positions = {
    resolverAt,
    ownAt({ attributes: { resolverID, maxEntities, outOf = 0 } }) {
      const resolver = resolverAt(resolverID);
      if (maxEntities === undefined) return resolver;
      const known = limits.findIndex(
        (limit) => limit.resolver === resolver && limit.maxEntities === maxEntities && limit.outOf === outOf,
      );
      return config.resolvers.length + (known < 0 ? limits.push({ resolver, maxEntities, outOf }) - 1 : known);
    },
  };
  const matchers = new Map(config.matchers.map((node) => [node.id, createMatcher(node, place, lists)]));

  const { linkRuleSetID, indexRuleSetID } = config.mutationRuleSetGroups.default;
  const ruleIDsOf = (setID: string) => config.ruleSets.find(({ id }) => id === setID)!.ruleIDs;
  const served = new Set(ruleIDsOf(indexRuleSetID));
  const ruleSet = (setID: string) =>
    new RuleSet(
      ruleIDsOf(setID).filter((id) => served.has(id)),
      config,
      (id) => matchers.get(id)!,
      place,
    );

  const linkRules = ruleSet(linkRuleSetID);
  ruleIDsOf(linkRuleSetID).forEach((id, place) => {
    const rule = linkRules.rules.find((other) => other.id === id);
    if (rule && rule.lookup?.by !== 'equal') {
      const at = config.ruleSets.findIndex((set) => set.id === linkRuleSetID);
      fail(
        ['ruleSets', at, 'ruleIDs', place],
        `"${id}" can't link: it needs an "equal" matcher whose value must exist`,
      );
    }
  });

  const consistencyKeys = (config.consistency ?? []).map(({ key, resolverID, matcherID, ...kind }) => {
    if (resolverID !== undefined) return keyOfValues(key, resolverAt(resolverID), kind);
    const node = config.matchers.find(({ id }) => id === matcherID)!;
    return keyOfMatcher(key, resolversOf(node).map(resolverAt), matchers.get(node.id)!);
  });
  const plan = {
    linkRules,
    searchRules: new Map(Object.entries(config.searchRuleSetIDs).map(([name, setID]) => [name, ruleSet(setID)])),
    resolverCount: config.resolvers.length,
    limits,
    linkKeys: keysOf(linkRules, config.resolvers.length, limits),
    consistencyKeys,
    valuesOfSearch: values,
    score: createSearchScore(config),
  };

  const lastResorts = new Set(linkRules.rules.flatMap(({ id, isLastResort }) => (isLastResort ? id : [])));
  return {
    useCase: config.useCase,
    ...reviewRules(config, resolverAt),
    normalized: graph.normalized,
    values,
    consistencyValues: (records) => (config.consistency ? countValues(consistencyKeys, records) : null),
    isLastResort: (ruleID) => lastResorts.has(ruleID),
    linkRuleIDs: linkRules.rules.map(({ id }) => id),
    createIndex: (entityOf) => createRecordIndex(plan, entityOf),
  };
}

function reviewRules(
  { review, rules, matchers }: Configuration,
  resolverAt: (id: string) => number,
): Pick<RuleBook, 'review' | 'isDoubtful' | 'reviewScore'> {
  const doubtful = (review?.doubtResolverIDs ?? []).map(resolverAt);
  const allowsErrors = ({ type, attributes }: MatcherNode) =>
    // One that may be missing only speaks against a rule: the rule holds without a typing error.
    (['similar', 'named', 'near'].includes(type) || ('unequal' in attributes && attributes.unequal === true)) &&
    attributes.mustExist !== false;
  const vagueMatchers = new Set(matchers.flatMap((node) => (allowsErrors(node) ? node.id : [])));
  const vagueRules = new Set(
    rules.flatMap(({ id, matcherIDs }) => (matcherIDs.some((it) => vagueMatchers.has(it)) ? id : [])),
  );
  return {
    review: review
      ? {
          ...review,
          sufficientRuleIDs: new Set(review.sufficientRuleIDs),
          doubtfulRuleIDs: new Set(review.doubtfulRuleIDs),
        }
      : null,
    // Without resolvers of doubt, nothing has to speak against a join that few rules carry.
    isDoubtful: (a, b) =>
      doubtful.length === 0 ||
      doubtful.some((at) => a[at]!.length > 0 && b[at]!.length > 0 && !shareText(a[at]!, b[at]!)),
    reviewScore: (ruleID) => (vagueRules.has(ruleID) ? 0.8 : 1),
  };
}

/**
 * As few values as possible by which every rule finds its records. Those that a rule has no choice about come first,
 * since most other rules need one of them too.
 */
function keysOf({ rules }: RuleSet, resolverCount: number, limits: readonly Limit[]): LinkKey[] {
  const limitOf = (at: number) =>
    limits[at - resolverCount] ?? { resolver: at, maxEntities: Number.POSITIVE_INFINITY, outOf: 0 };
  /** Whoever shares the second value is found by the first. */
  const covers = (key: number, at: number) =>
    limitOf(key).resolver === limitOf(at).resolver &&
    limitOf(key).maxEntities >= limitOf(at).maxEntities &&
    limitOf(key).outOf <= limitOf(at).outOf;
  const looseness = (choice: readonly number[]) => Math.max(...choice.map((at) => limitOf(at).maxEntities));

  const keys: { resolvers: readonly number[]; rules: Rule[] }[] = [];
  const choices = rules.flatMap((rule) =>
    rule.lookup?.by === 'equal' ? [{ rule, choice: rule.lookup.resolvers }] : [],
  );
  // What only bare records are looked up by would find too much for the others.
  const byFreedom = choices.toSorted(
    (a, b) =>
      a.rule.lacks.length - b.rule.lacks.length ||
      a.choice.length - b.choice.length ||
      looseness(b.choice) - looseness(a.choice),
  );
  for (const { rule, choice } of byFreedom) {
    const key = keys.find(({ resolvers }) => resolvers.every((at) => choice.some((other) => covers(at, other))));
    if (key) key.rules.push(rule);
    else keys.push({ resolvers: choice, rules: [rule] });
  }
  return keys;
}

function resolversOf({ attributes }: MatcherNode): string[] {
  if ('features' in attributes) return attributes.features.map(({ resolverID }) => resolverID);
  if ('surnameID' in attributes) {
    const { resolverID, ownID, surnameID } = attributes;
    const further = 'furtherID' in attributes ? [attributes.furtherID, attributes.wholeID, attributes.possibleID] : [];
    return [resolverID, ownID, surnameID, ...further.filter((id) => id !== undefined)];
  }
  const instead = 'insteadID' in attributes ? attributes.insteadID : undefined;
  return [attributes.resolverID, ...(instead === undefined ? [] : [instead])];
}
