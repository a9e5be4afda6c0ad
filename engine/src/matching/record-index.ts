import type { SearchParameters } from '../record.ts';
import { type ConsistencyKey, createConsistency } from './consistency.ts';
import { Fingerprints } from './fingerprints.ts';
import type { Handle, RecordIndex, SearchHits, Values } from './rule-book.ts';
import type { Lookup, Rule, RuleSet } from './rules.ts';
import type { SearchScore } from './search-score.ts';
import { shareText } from './share-text.ts';
import { SimilarTexts } from './similar-texts.ts';
import { ValueIndex } from './value-index.ts';

/** When linking, older records of a very common value are left to the entity that the newer ones are in. */
const NEWEST = 512;

/** So many links with one entity say all that can be said, even if it has thousands of records. */
const ENOUGH = 64;

const NO_TEXTS: readonly string[] = [];
const NO_TESTS: readonly ((handle: Handle) => boolean)[] = [];

/** From here on it pays to prepare a quick test for a list of records. */
const LONG = 3;

function isRuledOut(tests: readonly ((handle: Handle) => boolean)[], handle: Handle): boolean {
  for (let at = 0; at < tests.length; at++) if (tests[at]!(handle)) return true;
  return false;
}

export interface IndexPlan {
  linkRules: RuleSet;
  searchRules: ReadonlyMap<string, RuleSet>;
  resolverCount: number;
  limits: readonly Limit[];
  linkKeys: readonly LinkKey[];
  consistencyKeys: readonly ConsistencyKey[];
  valuesOfSearch: (parameters: SearchParameters) => Values;
  score: (search: Values, hit: readonly Values[], all: readonly Values[]) => SearchScore;
}

/** Some of the rules that link, and the resolvers in all of which they need a value in common. */
export interface LinkKey {
  resolvers: readonly number[];
  rules: readonly Rule[];
}

/** A new record's values without those that too many entities hold lie behind its other values, a list for each limit. */
export interface Limit {
  resolver: number;
  maxEntities: number;
  /** Among fewer records nobody can say that a value is rare. */
  outOf: number;
}

export function createRecordIndex(plan: IndexPlan, entityOf: (handle: Handle) => number): RecordIndex {
  const { linkRules, searchRules, resolverCount, limits } = plan;
  const records: (Values | undefined)[] = [];
  let recordCount = 0;
  const indexes = new Array<ValueIndex | undefined>(resolverCount).fill(undefined);
  const similar = new Map<number, SimilarTexts>();
  const fingerprints = new Map<number, Fingerprints>();
  const indexedAt = (at: number) => limits[at - resolverCount]?.resolver ?? at;
  for (const at of plan.linkKeys.flatMap(({ resolvers }) => resolvers)) indexes[indexedAt(at)] ??= new ValueIndex();
  for (const { rules } of searchRules.values()) {
    for (const { lookup, given } of rules) {
      for (const at of given) if (!fingerprints.has(at)) fingerprints.set(at, new Fingerprints());
      for (const at of resolversOf(lookup)) indexes[indexedAt(at)] ??= new ValueIndex();
      const hasErrors = lookup?.by === 'similar' || (lookup?.by === 'words' && lookup.typingErrors);
      if (hasErrors && !similar.has(lookup.resolver)) similar.set(lookup.resolver, new SimilarTexts());
    }
  }
  for (const { resolver } of limits) indexes[resolver] ??= new ValueIndex();
  for (const { resolver } of limits) indexes.push(indexes[resolver]);

  const countOf = (at: number, texts: readonly string[]) =>
    texts.reduce((count, text) => count + indexes[at]!.countOf(text), 0);

  /** The resolver with the fewest records; undefined when no record holds a value of one of them. */
  const mostTelling = (
    resolvers: readonly number[],
    values: Values,
    counts: (number | undefined)[] = [],
  ): number | undefined => {
    let best: number | undefined;
    let fewest = Number.POSITIVE_INFINITY;
    for (const at of resolvers) {
      counts[at] ??= countOf(at, values[at]!);
      const count = counts[at];
      if (count === 0) return undefined;
      if (count < fewest) [best, fewest] = [at, count];
    }
    return best;
  };

  /** Tests that rule records out without a look at their texts. */
  const othersBy = (resolvers: readonly number[], values: Values) =>
    resolvers.flatMap((at) => fingerprints.get(indexedAt(at))?.contradicting(values[at]!) ?? []);

  const isTooCommon = (at: number, text: string, maxEntities: number): boolean => {
    const handles = indexes[at]!.find(text);
    if (handles.length <= maxEntities) return false;
    const entities = new Set<number>();
    for (let place = handles.length - 1; place >= Math.max(0, handles.length - NEWEST); place--) {
      entities.add(entityOf(handles[place]!));
      if (entities.size > maxEntities) return true;
    }
    return false;
  };

  const isTelling = (at: number, text: string) =>
    limits.every(({ resolver, maxEntities }) => resolver !== at || !isTooCommon(at, text, maxEntities));

  const withAll = (values: Values): Values => [...values, ...limits.map(({ resolver }) => values[resolver]!)];
  /** Counting entities takes a while, so only values that one of the rules asks for are looked at. */
  const withTelling = (values: Values, rules: readonly Rule[]): Values => {
    const all = [...values];
    for (const { resolver, maxEntities, outOf } of limits) {
      const texts = values[resolver]!;
      const at = all.length;
      const isAskedFor = recordCount >= outOf && rules.some(({ telling }) => telling.includes(at));
      const hasCommon = isAskedFor && texts.some((text) => isTooCommon(resolver, text, maxEntities));
      all.push(
        !isAskedFor ? NO_TEXTS : hasCommon ? texts.filter((text) => !isTooCommon(resolver, text, maxEntities)) : texts,
      );
    }
    return all;
  };

  const found = (lookup: Lookup | null, search: Values, counts: (number | undefined)[]): Iterable<Handle> => {
    if (lookup === null) return [];
    if (lookup.by === 'equal') {
      const at = mostTelling(lookup.resolvers, search, counts);
      return at === undefined ? [] : search[at]!.flatMap((text) => indexes[at]!.find(text));
    }
    if (lookup.by === 'first given') {
      const at = lookup.resolvers.find((resolver) => search[resolver]!.length > 0);
      return at === undefined ? [] : search[at]!.flatMap((text) => indexes[at]!.find(text));
    }
    const at = lookup.resolver;
    if (lookup.by === 'similar') {
      const texts = new Set(search[at]!.flatMap((text) => [...similar.get(at)!.find(text)]));
      return [...texts].flatMap((text) => indexes[at]!.find(text));
    }
    const written = search[at]!.map((word) => (lookup.typingErrors ? [...similar.get(at)!.find(word)] : [word]));
    const [rarest = []] = written.toSorted((a, b) => countOf(at, a) - countOf(at, b));
    return rarest.flatMap((word) => indexes[at]!.find(word));
  };

  return {
    add(handle, values) {
      const own = values as (readonly string[])[];
      records[handle] = own;
      recordCount++;
      for (const [at, bytes] of fingerprints) bytes.put(handle, own[at]!);
      for (let at = 0; at < resolverCount; at++) {
        const index = indexes[at];
        if (!index) continue;
        const texts = own[at]!;
        for (const text of texts) {
          const other = index.add(text, handle);
          if (other === undefined) similar.get(at)?.add(text);
          // Two thirds of all values are first names, cities and the like: one list in memory serves all their records.
          else if (texts.length === 1 && records[other]![at]!.length === 1) own[at] = records[other]![at]!;
        }
      }
    },
    remove(handle) {
      const values = records[handle];
      if (!values) return;
      for (let at = 0; at < resolverCount; at++) {
        const index = indexes[at];
        if (index) for (const text of values[at]!) if (index.remove(text, handle)) similar.get(at)?.remove(text);
      }
      records[handle] = undefined;
      recordCount--;
    },
    valuesOf: (handle) => records[handle]!,
    partnersOf(handle) {
      const own = records[handle]!;
      const possible = linkRules.rulesFor(withAll(own));
      const values = withTelling(own, possible);
      const applicable = linkRules.rulesFor(values, possible);
      const partners = new Map<Handle, readonly string[]>();
      const seen = new Set<Handle>([handle]);
      const linksWith = new Map<number, number>();
      const counts = new Array<number | undefined>(values.length).fill(undefined);
      for (const { resolvers, rules: served } of plan.linkKeys) {
        const ownRules = served.filter((rule) => applicable.includes(rule));
        if (ownRules.length === 0) continue;
        const at = mostTelling(resolvers, values, counts);
        if (at === undefined) continue;
        for (const text of values[at]!) {
          const handles = indexes[at]!.find(text);
          const isOther = handles.length > LONG ? othersBy(resolvers, values) : NO_TESTS;
          for (let place = handles.length - 1; place >= Math.max(0, handles.length - NEWEST); place--) {
            const other = handles[place]!;
            if (isRuledOut(isOther, other) || seen.has(other)) continue;
            const record = records[other]!;
            // Many share a name, few of them a house too.
            if (resolvers.length > 1 && !resolvers.every((key) => shareText(values[key]!, record[indexedAt(key)]!)))
              continue;
            const entity = handles.length > ENOUGH ? entityOf(other) : undefined;
            const links = entity === undefined ? 0 : (linksWith.get(entity) ?? 0);
            if (links >= ENOUGH) continue;
            // Whoever is linked by other rules only is found by their values.
            if (linkRules.between(values, record, ownRules).length === 0) continue;
            seen.add(other);
            partners.set(other, linkRules.between(values, record, applicable));
            if (entity !== undefined) linksWith.set(entity, links + 1);
          }
        }
      }
      return partners;
    },
    rulesBetween: (a, b) => linkRules.between(withAll(a), b),
    searchRuleSetNames: [...searchRules.keys()],
    consistency: createConsistency(plan.consistencyKeys, isTelling),
    search(parameters, ruleSetName): SearchHits | null {
      const ruleSet = searchRules.get(ruleSetName);
      if (!ruleSet) return null;
      const search = withAll(plan.valuesOfSearch(parameters));
      const rules = ruleSet.rulesFor(search);
      const hits = new Set<Handle>();
      const counts = new Array<number | undefined>(search.length).fill(undefined);
      // Each rule is asked about what it finds itself, the others about its hits: a common surname finds thousands.
      for (const rule of rules) {
        const isContradicted = rule.given
          .filter((at) => search[at]!.length > 0)
          .map((at) => fingerprints.get(at)!.contradicting(search[at]!));
        for (const handle of found(rule.lookup, search, counts)) {
          if (isContradicted.some((isOther) => isOther(handle))) continue;
          const record = records[handle]!;
          if (!hits.has(handle) && ruleSet.holds(rule, search, record)) hits.add(handle);
        }
      }
      const recordsOf = (handles: readonly Handle[]) => handles.map((handle) => records[handle]!);
      const rulesOf = (handle: Handle) => ruleSet.between(search, records[handle]!, rules);
      // Most hits only count: nobody asks for their rules.
      const rulesByRecord = { keys: () => hits.keys(), has: (handle: Handle) => hits.has(handle), get: rulesOf };
      return {
        rulesByRecord,
        bestScore: plan.score(search, [search], [search]).score,
        scoreOf(hit, all) {
          const ofHit = recordsOf(hit);
          return plan.score(search, ofHit, hit.length === all.length ? ofHit : recordsOf(all));
        },
      };
    },
  };
}

function resolversOf(lookup: Lookup | null): readonly number[] {
  if (lookup === null) return [];
  return 'resolvers' in lookup ? lookup.resolvers : [lookup.resolver];
}
