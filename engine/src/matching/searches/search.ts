import { getOrMake } from '../../get-or-make.ts';
import { type Finding, type Level, type Levels, rulesIn } from '../evidence.ts';
import { shareText, type Texts, type Values } from '../texts.ts';
import type { NameIndex } from './name-index.ts';

/** What is compared in searches only. */
export const searchFields = {
  words: [
    'same', // in any order and letters
    'like',
    'part', // one name in common
    'other',
  ],
  country: ['same', 'other'],
  sourceID: ['same', 'other'],
} as const;
export const searchResolvers = ['latinName', 'countryCode', 'sourceRecordID'] as const;

/** Names are alike from here on. Half of a name is that of many others. */
const ALIKE = 0.65;
const HALF = 0.35;
/** Alpha Air and Air Alpha may be two. */
const IN_ANOTHER_ORDER = 0.99;
/** The same day of another year is another day. */
const LEAST_SHARE = 0.25;
/** A field that a record lacks says little against it. */
const SHARE_OF_MISSING = 0.5;

export interface SearchScore {
  score: number;
  /** 1: all that was searched for agrees. */
  hitScore: number;
}

export interface Search {
  /** Of an entity that agrees in everything. */
  mostPoints: number;
  /** By its names alone. */
  isAlike(record: Values): boolean;
  /** It has one name of the two that are searched for: of "Berger" nobody knows whether she is Anna. */
  isHalf(record: Values): boolean;
  /** All records of an entity that were found have one half of the name, and agree in nothing else. */
  isNobody(records: readonly Values[]): boolean;
  /** Something is as searched for, and nothing is different, unless the two would be linked all the same. */
  isHit(record: Values, areLinked: (search: Values, record: Values) => boolean): boolean;
  /** Of an entity by its records: the best of each field counts. */
  scoreOf(records: readonly Values[]): SearchScore;
  rulesOf(record: Values): readonly string[];
}

export interface SearchRules {
  levels: Levels<typeof searchFields>;
  compareDetails(a: Values, b: Values): Finding[];
  /** How much each field counts. */
  importance: ReadonlyMap<string, number>;
  /** Also finds who shares something, whatever differs. */
  isForRelated: boolean;
}

/** What one party has for itself, whatever its name is by now. */
const ownNumbers = ['registerNumber', 'sourceRecordID'];
/** A company is searched for by another legal form as by another spelling. */
const formalities = ['legalForm'];

interface Agreement {
  level: Level;
  share: number;
}

/** Of people: a first and a last name. */
const isWhole = ({ fullName = [] }: Values) => fullName.length > 0;

/** Beside half of a name. All of a list may live in one country. */
const tellsMore = ({ level: { field, ruleID }, share }: Agreement) =>
  ruleID !== undefined && share > 0 && field !== 'words' && field !== 'country';

const differs = ({ level: { field, counts }, share }: Agreement) =>
  counts && !formalities.includes(field) && share === 0;

export function createSearch(
  { levels, compareDetails, importance, isForRelated }: SearchRules,
  names: NameIndex,
  search: Values,
): Search {
  const likenessTo = search.latinName!.map((name) => names.likenessTo(name));
  const known = new Map<string, number>();
  const likenessOf = (other: string) =>
    getOrMake(known, other, () => {
      const words = other.split(' ');
      return Math.max(...likenessTo.map((compare) => compare(words)));
    });
  const likenessOfAll = (others: Texts) => others.reduce((most, other) => Math.max(most, likenessOf(other)), 0);
  function compareNames(others: Texts): Finding[] {
    if (likenessTo.length === 0 || others.length === 0) return [];
    const likeness = likenessOfAll(others);
    const name = likeness === 1 ? 'same' : likeness >= ALIKE ? 'like' : likeness >= HALF ? 'part' : 'other';
    const share = shareText(search.latinName!, others) ? 1 : Math.min(likeness, IN_ANOTHER_ORDER);
    return [{ level: levels.words[name], rarity: share - 1 }];
  }
  const compareTexts = (texts: Texts, others: Texts, { same, other }: Levels<typeof searchFields>['country']) =>
    texts.length === 0 || others.length === 0 ? [] : [{ level: shareText(texts, others) ? same : other, rarity: 0 }];

  const likenessToWords = isWhole(search)
    ? search.latinName!.flatMap((name) => name.split(' ')).map((word) => names.likenessTo(word))
    : [];
  /** The words searched for that half of a name has. Georgsteinfeld is a whole one: it is like neither half. */
  function wordsInHalf(record: Values): readonly unknown[] {
    if (isWhole(record)) return [];
    const others = record.latinName!.map((name) => name.split(' '));
    const found = likenessToWords.filter((likenessOf) => others.some((words) => likenessOf(words) >= ALIKE));
    return found.length < likenessToWords.length ? found : [];
  }
  const hasDetails = compareDetails(search, search).length > 0;
  const findingsIn = (record: Values): Finding[] => [
    ...compareNames(record.latinName!),
    ...compareTexts(search.countryCode!, record.countryCode!, levels.country),
    ...compareTexts(search.sourceRecordID!, record.sourceRecordID!, levels.sourceID),
    ...(hasDetails ? compareDetails(search, record) : []),
  ];

  const pointsOf = ({ level, rarity }: Finding) => (level.ruleID === undefined ? 0 : level.weights[0] + rarity);
  const reach = new Map(
    findingsIn(search).flatMap((finding): [string, number][] =>
      finding.level.ruleID === undefined ? [] : [[finding.level.field, pointsOf(finding)]],
    ),
  );
  const isPlace = (record: Values) =>
    shareText(search.city!, record.city!) || shareText(search.postalCode!, record.postalCode!);
  /** How much of each field is as searched for, from 0 to 1: an error says more than a value that is missing. */
  const shareOf = (finding: Finding, record: Values): number => {
    const { field } = finding.level;
    const share = Math.max(0, Math.min(1, pointsOf(finding) / (reach.get(field) || 1)));
    if (field === 'words') return share;
    // Whoever lives there may have another street by now.
    if (field === 'address') return (share + (isPlace(record) ? 1 : 0)) / 2;
    return share < LEAST_SHARE ? 0 : (1 + share) / 2;
  };
  const compare = (record: Values): Agreement[] =>
    findingsIn(record).flatMap((finding) =>
      reach.has(finding.level.field) ? { level: finding.level, share: shareOf(finding, record) } : [],
    );

  return {
    mostPoints: [...reach.keys()].reduce((sum, field) => sum + importance.get(field)!, 0),
    isAlike: ({ latinName }) => likenessOfAll(latinName!) >= ALIKE,
    isHalf: (record) => wordsInHalf(record).length > 0,
    isNobody(records) {
      const known = new Set<unknown>();
      for (const record of records) {
        const words = wordsInHalf(record);
        if (words.length === 0 || compare(record).some(tellsMore)) return false;
        for (const word of words) known.add(word);
      }
      return known.size < likenessToWords.length;
    },
    isHit(record, areLinked) {
      const isOwn = ownNumbers.some((id) => shareText(search[id] ?? [], record[id] ?? []));
      const isSomebodyElse = compareNames(record.latinName!).some(({ level }) => level.ruleID === undefined);
      // Most who share nothing but a date end here.
      if (isSomebodyElse && !isForRelated && !isOwn && !areLinked(search, record)) return false;
      const agreements = compare(record);
      const agreeing = agreements.filter(({ level, share }) => level.ruleID !== undefined && share > 0);
      if (agreeing.length === 0) return false;
      if (isForRelated || isOwn || isSomebodyElse || !agreements.some(differs)) return true;
      // Where few have the name, linking takes it alone for enough.
      return agreeing.length > 1 && areLinked(search, record);
    },
    scoreOf(records) {
      const best = new Map<string, number>();
      for (const record of records) {
        for (const { level, share } of compare(record)) {
          best.set(level.field, Math.max(best.get(level.field) ?? 0, share));
        }
      }
      let [score, possible] = [0, 0];
      for (const field of reach.keys()) {
        const [share, most] = [best.get(field), importance.get(field)!];
        score += most * (share ?? 0);
        possible += share === undefined ? SHARE_OF_MISSING * most : most;
      }
      return { score, hitScore: possible === 0 ? 0 : score / possible };
    },
    rulesOf: (record) => rulesIn(findingsIn(record)),
  };
}
