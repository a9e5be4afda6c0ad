import type { SearchParameters } from '../record.ts';
import type { Configuration } from './configuration.ts';
import { areEqual, createContentOrder, isSameList, UNCOMPARED } from './content-order.ts';
import { type Comparison, type Finding, pointsOf } from './evidence.ts';
import { judgedRows } from './judged-rows.ts';
import { knownOfParties } from './known-of-party.ts';
import { countedRarity, type EntityNumbers, type Parties, type Rarity } from './rarity.ts';
import type { Evidence, Marks, RecordIndex } from './rule-book.ts';
import { NameIndex } from './searches/name-index.ts';
import { createSearch, type Search, type SearchRules } from './searches/search.ts';
import type { Texts, Values } from './texts.ts';
import type { WordKnowledge } from './transformers/name-words.ts';
import { type Handle, ValueIndex } from './value-index.ts';

/** Of those who share a value, the newest are compared: they are linked with the others. */
const NEWEST = 16;
const NEWEST_AT_FIRST = 4;
/** A weak key counts while no more entities hold it. Whoever has many records would block his own if records counted. */
const FEW_ENTITIES = 6;
const FEW_RECORDS = 32;

/** Only an entity of people who were submitted together, alike or not, says more than so many things. */
const MOST_MARKS = 64;

/** So much may come in points while more records tell how rare a value is. */
const NEARLY = 1.2;
/** And so much, where no two things differ, once other records of the two parties tell more. */
const FAR = 4;

/** A key of more tells nothing: the user of an address is often "info". */
const MOST_SEARCHED = 1000;

export interface IndexPlan {
  config: Configuration;
  knowledge: WordKnowledge;
  comparison: (rarity: Rarity) => Comparison;
  /** By the names of the searches. */
  searches: (rarity: Rarity) => Map<string, SearchRules>;
  valuesOfSearch: (parameters: SearchParameters) => Values;
}

/** Karl Rehbein says all that K. Rehbein does. */
const isShort = (name: string, whole: string) =>
  whole[0] === name[0] && /^\p{L}( |$)/u.test(name) && whole.endsWith(name.slice(1));

export function createRecordIndex(plan: IndexPlan, entities: EntityNumbers): RecordIndex {
  const { resolvers, weighing } = plan.config;
  const records: (Values | undefined)[] = [];
  const present: Parties = { ...entities, common: new Map(), kinds: new WeakMap(), samples: new WeakMap() };
  const rarity = countedRarity(
    resolvers,
    present,
    (handle) => records[handle]!,
    (handle) => ranks[handle]!,
  );
  const strongKeys = new ValueIndex();
  const weakKeys = new ValueIndex();
  const comparison = plan.comparison(rarity);
  rarity.knowRegularsBy(comparison.nameResolvers, comparison.identifyingResolvers);
  const { firstSight } = comparison;
  const { hasHome, areOneHome, withoutHome, together, atNearestHomes } = knownOfParties(comparison);
  const searches = plan.searches(rarity);
  const names = new NameIndex(plan.knowledge);
  const rankOf = createContentOrder(resolvers, comparison.orderResolvers);
  const ranks: number[] = [];

  const areFew = (handles: readonly Handle[]) =>
    handles.length <= FEW_ENTITIES ||
    (handles.length <= FEW_RECORDS && new Set(handles.map(entities.entityOf)).size <= FEW_ENTITIES);

  const mayBeTwo = ({ findings }: Pick<Evidence, 'findings'>) =>
    findings.some(({ level }) => comparison.doubtful.includes(level));
  const evidenceOf = (findings: readonly Finding[]): Evidence => {
    const points = pointsOf(findings, weighing.start, rarity.recordCount);
    return {
      points,
      isEnough: points > weighing.linked,
      isGuess: points < weighing.sure,
      isDoubtful: points < weighing.asked || mayBeTwo({ findings }),
      findings,
    };
  };

  const namesAtHome = (values: Values) => comparison.namesAtHome?.(values) ?? [];
  const isBare = (handle: Handle) => comparison.isBare?.(records[handle]!) === true;
  const isNear = ({ points }: Evidence) => points > weighing.linked - NEARLY;
  const differs = ({ level }: Finding) => level.name === 'other';
  const mayComeNear = ({ points, findings }: Evidence) =>
    points > weighing.linked - FAR && findings.filter(differs).length < 2;

  type Resolvers = readonly string[];
  function* listsOf(handles: readonly Handle[], resolvers: Resolvers): Iterable<readonly Handle[]> {
    for (const handle of handles)
      for (const id of resolvers) for (const text of records[handle]![id]!) yield rarity.findSeveral(id, text);
  }
  function* allLists(resolvers: Resolvers): Iterable<readonly Handle[]> {
    for (const { id, index } of rarity.resolvers) if (resolvers.includes(id)) yield* index.lists();
  }
  function* strongLists(handles: readonly Handle[]): Iterable<readonly Handle[]> {
    yield* listsOf(handles, comparison.keyResolvers);
    for (const handle of handles)
      for (const key of comparison.strongKeysOf(records[handle]!)) yield strongKeys.findSeveral(key);
  }
  function* weakLists(handles: readonly Handle[]): Iterable<readonly Handle[]> {
    for (const handle of handles)
      for (const key of comparison.weakKeysOf(records[handle]!)) yield weakKeys.findSeveral(key);
  }
  function* allStrongLists(): Iterable<readonly Handle[]> {
    yield* allLists(comparison.keyResolvers);
    yield* strongKeys.lists();
  }
  const areAlike = (a: Values, b: Values) => comparison.markResolvers.every((id) => isSameList(a[id]!, b[id]!));
  /** Of those with one name and date, each home tells whether another date keeps them apart. */
  const isSaid = (marks: readonly Values[], values: Values) => {
    const alike = marks.filter((known) => areAlike(known, values));
    // Whoever is sent twice says no more for it.
    if (alike.some((known) => areEqual(known, values))) return true;
    return alike.length > 1 && (!hasHome(values) || alike.some((known) => areOneHome(known, values)));
  };

  /** Dozens of homes leave room for the one date that tells father and son apart. */
  const hasRoom = (marks: readonly Values[], values: Values) =>
    marks.length < MOST_MARKS || (marks.length < 2 * MOST_MARKS && !marks.some((known) => areAlike(known, values)));

  const alikeMarks = new WeakMap<Marks, boolean>();
  const areAllAlike = (marks: Marks): boolean => {
    const known = alikeMarks.get(marks);
    if (known !== undefined) return known;
    const areAll = marks.every((values) => areAlike(values, marks[0]!));
    if (marks.length > 2) alikeMarks.set(marks, areAll);
    return areAll;
  };
  /** Dozens of orders mostly tell the same of who has sent them, and it is asked of each two of them. */
  const sayTheSame = (a: Marks, b: Marks) =>
    a.length > 0 && b.length > 0 && areAlike(a[0]!, b[0]!) && areAllAlike(a) && areAllAlike(b);

  /** All who have what is the rarest of these. */
  const fewestWith = (values: Values): readonly Handle[] =>
    rarity.resolvers
      .flatMap(({ id, index }) => (id === UNCOMPARED ? [] : values[id]!.map((text) => index.find(text))))
      .toSorted((a, b) => a.length - b.length)[0] ?? [];
  const saysAll = (values: Values, of: Values) =>
    rarity.resolvers.every(({ id }) => id === UNCOMPARED || of[id]!.every((text) => values[id]!.includes(text)));

  const areLinked = (a: Values, b: Values) => evidenceOf(comparison.compare(a, b)).isEnough;
  /** By the names, and by what few have in common; or else by the rarest value given. */
  function findHits(values: Values, search: Search, isForRelated: boolean): Set<Handle> {
    const isOther = (record: Values) => !isForRelated && comparison.isSearchedOtherwise?.(values, record) === true;
    const isHit = (handle: Handle) => search.isHit(records[handle]!, areLinked) && !isOther(records[handle]!);
    const alike = values.latinName!.flatMap((name) =>
      names.find(name).filter((handle) => search.isAlike(records[handle]!)),
    );
    const telling = [...comparison.keyResolvers, 'sourceRecordID'].flatMap((id) =>
      values[id]!.filter((text) => !rarity.isCommon(id, text)).map((text) => rarity.find(id, text)),
    );
    const strong = comparison.strongKeysOf(values).flatMap((key) => {
      const handles = strongKeys.find(key);
      return handles.length > MOST_SEARCHED ? [] : [handles];
    });
    const found = new Set([...new Set([alike, ...telling, ...strong].flat())].filter(isHit));
    if (values.latinName!.length > 0 || found.size > 0) return found;
    const given = rarity.resolvers.flatMap(({ id }) => values[id]!.map((text) => rarity.find(id, text)));
    const rarest = given.toSorted((a, b) => a.length - b.length)[0] ?? [];
    // Tens of thousands may live in one country.
    return new Set(given.length === 1 ? rarest : rarest.filter(isHit));
  }

  return {
    add(handle, values) {
      const own = values as Record<string, Texts>;
      records[handle] = values;
      firstSight?.add(handle, values);
      ranks[handle] = rankOf(values);
      names.add(handle, own.latinName!);
      for (const { id, index } of rarity.resolvers) {
        const texts = own[id]!;
        for (const text of texts) {
          const other = index.add(text, handle);
          // Two thirds of all values are first names, cities and the like: one list in memory serves all their records.
          if (other !== undefined && texts.length === 1 && records[other]![id]!.length === 1)
            own[id] = records[other]![id]!;
        }
      }
      rarity.count(ranks[handle], values, 1);
      for (const key of new Set(comparison.strongKeysOf(values))) strongKeys.add(key, handle);
      for (const key of new Set(comparison.weakKeysOf(values))) weakKeys.add(key, handle);
    },
    remove(handle) {
      const values = records[handle];
      if (!values) return;
      for (const { id, index } of rarity.resolvers) for (const text of values[id]!) index.remove(text, handle);
      for (const key of new Set(comparison.strongKeysOf(values))) strongKeys.remove(key, handle);
      for (const key of new Set(comparison.weakKeysOf(values))) weakKeys.remove(key, handle);
      names.remove(handle, values.latinName!);
      firstSight?.remove(handle);
      records[handle] = undefined;
      rarity.count(ranks[handle]!, values, -1);
    },
    evidenceBetween: (a, b) => evidenceOf(comparison.compare(records[a]!, records[b]!)),
    knownNamesOf: (handle) => [...rarity.knownNamesOf(records[handle]!), ...namesAtHome(records[handle]!)],
    areSureWithout(names, a, b) {
      const [own, other] = [a, b].map((handle) => {
        const values = rarity.withoutKnownNames(names, records[handle]!);
        return namesAtHome(values).some((name) => names.includes(name)) ? withoutHome(values) : values;
      });
      const { isEnough, isGuess, isDoubtful } = evidenceOf(comparison.compare(own!, other!));
      return isEnough && !isGuess && !isDoubtful;
    },
    isBare,
    bareNamesakesOf(handle) {
      if (!comparison.isBare) return [];
      const shared = comparison.keyResolvers.flatMap((id) =>
        records[handle]![id]!.flatMap((text) => rarity.findSeveral(id, text)),
      );
      return shared.filter((other) => other !== handle && isBare(other));
    },
    valuesOf: (handle) => records[handle]!,
    partnersOf(handle, { areSureEnough } = { areSureEnough: false }) {
      const most = areSureEnough ? NEWEST_AT_FIRST : NEWEST;
      const own = records[handle]!;
      const partners = new Map<Handle, Evidence>();
      const seen = new Set([handle]);
      const compareWith = (handles: readonly Handle[], { isWeak } = { isWeak: false }) => {
        for (let place = Math.max(0, handles.length - most); place < handles.length; place++) {
          const other = handles[place]!;
          if (seen.has(other) || (isWeak && firstSight?.areNamesakes(handle, other))) continue;
          seen.add(other);
          if (firstSight?.areOthers(handle, other)) continue;
          rarity.comparedWith = other;
          const evidence = evidenceOf(comparison.compare(own, records[other]!));
          if (isNear(evidence)) partners.set(other, evidence);
        }
      };
      for (const id of comparison.keyResolvers) for (const text of own[id]!) compareWith(rarity.find(id, text));
      for (const key of comparison.strongKeysOf(own)) compareWith(strongKeys.find(key));
      for (const key of areSureEnough ? [] : new Set(comparison.weakKeysOf(own))) {
        const handles = weakKeys.find(key);
        if (areFew(handles)) compareWith(handles, { isWeak: true });
      }
      rarity.comparedWith = undefined;
      return partners;
    },
    *equalsOf(handle) {
      const rank = ranks[handle]!;
      if (!rarity.isRepeated(rank)) return;
      const values = records[handle]!;
      for (const other of fewestWith(values))
        if (other !== handle && ranks[other] === rank && areEqual(records[other]!, values)) yield other;
    },
    judge(handles, divide) {
      const areMost = 2 * handles.length > rarity.recordCount;
      return judgedRows({
        handles,
        divide,
        rankOf: (handle) => ranks[handle]!,
        valuesOf: (handle) => records[handle]!,
        strongLists: () => (areMost ? allStrongLists() : new Set(strongLists(handles))),
        weakLists: () => (areMost ? weakKeys.lists() : new Set(weakLists(handles))),
        areOthers: (a, b) => firstSight?.areOthers(a, b) === true,
        areNamesakes: (a, b) => firstSight?.areNamesakes(a, b) === true,
        *sayingAllOf(handle) {
          const own = records[handle]!;
          for (const other of fewestWith(own)) if (saysAll(records[other]!, own)) yield other;
        },
        isNear,
        mayComeNear,
        isOfGroups: comparison.sharedResolvers.length > 0,
        together,
        compare(a, b, ofA, ofB) {
          rarity.comparedWith = rarity.parties.sizeOf(b) > rarity.parties.sizeOf(a) ? b : a;
          const [own, other] = ofA && ofB ? atNearestHomes(ofA, ofB) : [records[a]!, records[b]!];
          const evidence = evidenceOf(comparison.compare(own, other));
          rarity.comparedWith = undefined;
          return evidence;
        },
        present,
        withParties(parties, work) {
          rarity.parties = parties;
          try {
            return work();
          } finally {
            rarity.parties = present;
          }
        },
      });
    },
    merge(a, b) {
      const merged = [...a];
      for (const values of b) if (hasRoom(merged, values) && !isSaid(merged, values)) merged.push(values);
      return merged;
    },
    fits(a, b, evidence) {
      if (sayTheSame(a, b)) return !evidence || evidence.points > weighing.linked;
      if (comparison.exclude(a, b)) return false;
      const against = comparison.against(a, b, evidence?.findings ?? []);
      return evidence ? evidence.points - against > weighing.linked : against === 0;
    },
    fitsByHand: (a, b) => !comparison.exclude(a, b),
    sharesNoMore(a, b, known) {
      const own = records[a]!;
      const other = records[b]!;
      const told = records[known]!;
      for (const { id } of rarity.resolvers) {
        const texts = told[id]!;
        // Nearly always: records share their lists.
        if (id === UNCOMPARED || own[id] === texts) continue;
        for (const text of own[id]!)
          if (other[id]!.includes(text) && !texts.includes(text) && !texts.some((one) => isShort(text, one)))
            return false;
      }
      return true;
    },
    isVague: ({ findings }) => findings.every(({ level }) => !level.ruleID || comparison.vague?.includes(level)),
    mayBeTwo,
    haveOneNumber: (a, b) => comparison.haveOneNumber?.(a, b) === true,
    tellsMore(a, b) {
      const isSaid = (marks: Marks, id: string) => marks.some((values) => values[id]!.length > 0);
      return comparison.tellingResolvers.some((id) => isSaid(a, id) && !isSaid(b, id));
    },
    leastOf: (marks) =>
      marks.map((values) => JSON.stringify(comparison.markResolvers.map((id) => values[id]))).toSorted()[0]!,
    searchRuleSetNames: [...searches.keys()],
    search(parameters, ruleSetName) {
      const rules = searches.get(ruleSetName);
      if (!rules) return null;
      const values = plan.valuesOfSearch(parameters);
      const search = createSearch(rules, names, values);
      const hits = findHits(values, search, rules.isForRelated);
      const mayBeSomebodyElse = !rules.isForRelated && !plan.knowledge.isForCompanies;
      const isHalf = (record: Values) => search.isHalf(record) && !areLinked(values, record);
      const isNamedOtherwise = (record: Values) => record.latinName!.length > 0 && !search.isAlike(record);
      return {
        hits,
        isSomebodyElse: (members) =>
          mayBeSomebodyElse &&
          members.every(({ handle }) => !hits.has(handle) || isHalf(records[handle]!)) &&
          (members.some(({ handle }) => !hits.has(handle) && isNamedOtherwise(records[handle]!)) ||
            search.isNobody(members.filter(({ handle }) => hits.has(handle)).map(({ handle }) => records[handle]!))),
        mostPoints: search.mostPoints,
        scoreOf: (handles) => search.scoreOf(handles.map((handle) => records[handle]!)),
        rulesOf: (handle) => search.rulesOf(records[handle]!),
      };
    },
  };
}
