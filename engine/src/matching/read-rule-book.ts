import { companyComparison } from './companies.ts';
import { companyFields, companyResolvers } from './company-fields.ts';
import {
  type Configuration,
  type ConfigurationFault,
  configurationError,
  parseConfiguration,
  readNeededFile,
} from './configuration.ts';
import type { Comparison, Fields, Level, Levels, Weights } from './evidence.ts';
import { peopleComparison } from './people.ts';
import { personFields, personResolvers } from './person-fields.ts';
import type { Rarity } from './rarity.ts';
import { createRecordIndex, type IndexPlan } from './record-index.ts';
import { type ListEntries, type ReferenceLists, readListEntries, referenceLists } from './reference-lists.ts';
import type { RuleBook } from './rule-book.ts';
import { searchFields, searchResolvers } from './searches/search.ts';
import type { Values } from './texts.ts';
import { createCompanyWords, createPersonWords } from './transformers/name-words.ts';
import { compileTransformers } from './transformers/transformer-graph.ts';
import { valuesAsTexts } from './values-as-texts.ts';

/** What the files of the rules say, in a form that one thread can hand to another. */
export interface RuleFiles {
  configFile: string;
  config: Configuration;
  lists: ListEntries;
}

/** This and `ruleBookOf` throw a ConfigurationError that names the file and the place when the engine can't work by it. */
export async function readRuleFiles(configFile: string, refListDir: string): Promise<RuleFiles> {
  const config = parseConfiguration(await readNeededFile(configFile), configFile);
  return { configFile, config, lists: await readListEntries(refListDir) };
}

export function ruleBookOf({ configFile, config, lists }: RuleFiles): RuleBook {
  return compileRuleBook(config, referenceLists(lists), (place, message) => {
    throw configurationError(configFile, place, message);
  });
}

export const readRuleBook = async (configFile: string, refListDir: string) =>
  ruleBookOf(await readRuleFiles(configFile, refListDir));

/** The configuration is checked for what a comparison needs, so that its values and levels have the types it asks for. */
type CreateComparison = (levels: Levels<Fields>, lists: ReferenceLists, rarity: Rarity) => Comparison;
const useCases = {
  person: {
    resolvers: [...personResolvers, ...searchResolvers],
    fields: { ...personFields, ...searchFields },
    createComparison: peopleComparison as unknown as CreateComparison,
    createWords: createPersonWords,
  },
  company: {
    resolvers: [...companyResolvers, ...searchResolvers],
    fields: { ...companyFields, ...searchFields },
    createComparison: companyComparison as unknown as CreateComparison,
    createWords: createCompanyWords,
  },
};

function compileRuleBook(config: Configuration, lists: ReferenceLists, fail: ConfigurationFault): RuleBook {
  const graph = compileTransformers(config.transformers, lists, fail);
  const values = graph.valuesOf(config.resolvers);
  const { resolvers, fields, createComparison, createWords } = useCases[config.useCase];
  const missing = resolvers.find((name) => !config.resolvers.some(({ id }) => id === name));
  if (missing !== undefined) fail(['resolvers'], `"${missing}" is missing`);

  const { knowledge } = createWords(lists);
  checkLevels(fields, config, fail);
  const { linkRuleSetID } = config.mutationRuleSetGroups.default;
  const linkLevels = levelsOf(fields, config, linkRuleSetID);
  const searchLevels = Object.entries(config.searchRuleSetIDs).map(
    ([name, setID]) => [name, levelsOf(fields, config, setID)] as const,
  );
  const importance = new Map(config.matchers.map(({ type, attributes }) => [type, attributes.searched ?? 0]));
  const plan: IndexPlan = {
    config,
    knowledge,
    valuesOfSearch: values,
    comparison: (rarity) => createComparison(linkLevels, lists, rarity),
    searches: (rarity) =>
      new Map(
        searchLevels.map(([name, levels]) => {
          const { compareDetails } = createComparison(levels, lists, rarity);
          const isForRelated = name !== 'default';
          return [name, { levels: levels as Levels<typeof searchFields>, compareDetails, importance, isForRelated }];
        }),
      ),
  };
  return {
    useCase: config.useCase,
    isDeferring: config.review?.joinStrategy === 'defer',
    linkRuleIDs: new Set(config.ruleSets.find(({ id }) => id === linkRuleSetID)!.ruleIDs),
    normalized: graph.normalized,
    values,
    ...valuesAsTexts(config.resolvers),
    consistencyValues: (records) => (config.consistency ? countValues(config.consistency, records) : null),
    createIndex: (entities) => createRecordIndex(plan, entities),
  };
}

/** A copy of an earlier configuration may have levels that no comparison tells any more. */
function checkLevels(fields: Fields, { matchers, rules }: Configuration, fail: ConfigurationFault): void {
  matchers.forEach(({ type }, at) => {
    if (!Object.hasOwn(fields, type)) fail(['matchers', at, 'type'], `unknown type "${type}"`);
  });
  for (const [field, levels] of Object.entries(fields)) {
    const at = matchers.findIndex(({ type }) => type === field);
    if (at < 0) fail(['matchers'], `none is of the type "${field}"`);
    const { weights = {} } = matchers[at]!.attributes;
    const missing = levels.find((level) => !Object.hasOwn(weights, level));
    if (missing !== undefined && !Object.hasOwn(searchFields, field))
      fail(['matchers', at, 'attributes', 'weights'], `"${missing}" is missing`);
  }
  rules.forEach(({ matcherIDs: [matcherID], levels }, at) => {
    const { type, attributes } = matchers.find(({ id }) => id === matcherID)!;
    const known = [...fields[type]!, ...Object.keys(attributes.weights ?? {})];
    const strange = levels.findIndex((level) => !known.includes(level));
    if (strange >= 0) fail(['rules', at, 'levels', strange], `"${matcherID}" has no level "${levels[strange]}"`);
  });
}

/** What is compared in searches only agrees or doesn't. */
const IN_SEARCHES: Weights = [1, 0, 0];

/** The weights of everything that comparisons tell. What a rule that isn't in the set is about counts nothing. */
function levelsOf(fields: Fields, { matchers, rules, ruleSets }: Configuration, ruleSetID: string): Levels<Fields> {
  const { ruleIDs } = ruleSets.find(({ id }) => id === ruleSetID)!;
  const levels = Object.entries(fields).map(([field, names]) => {
    const { id, attributes } = matchers.find(({ type }) => type === field)!;
    const ofField = names.map((name): [string, Level] => {
      const rule = rules.find(({ matcherIDs, levels }) => matcherIDs[0] === id && levels.includes(name));
      const counts = rule === undefined || ruleIDs.includes(rule.id);
      const weights = Object.hasOwn(searchFields, field) ? IN_SEARCHES : attributes.weights![name]!;
      const [ruleID, offRuleID] = counts ? [rule?.id] : [undefined, rule.id];
      return [name, { field, name, ruleID, offRuleID, weights, counts }];
    });
    return [field, Object.fromEntries(ofField)];
  });
  return Object.fromEntries(levels) as Levels<Fields>;
}

function countValues(keys: NonNullable<Configuration['consistency']>, records: readonly Values[]) {
  return keys.flatMap(({ key, resolverID }) => {
    const counts = new Map<string, number>();
    for (const value of records.flatMap((values) => values[resolverID]!))
      counts.set(value, (counts.get(value) ?? 0) + 1);
    return Array.from(counts, ([value, count]) => ({ key, value, count }));
  });
}
