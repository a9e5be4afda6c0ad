/*
 * Scores how well the records that a search has hit agree with what was searched for. The places
 * of the scored fields within Values are looked up once per configuration, and the returned
 * function works by these positions. The best agreement among the hit records earns a share of a
 * field's weight, and the sum is set against what could have been earned. A field that the
 * configuration doesn't have is left out altogether.
 */
import type { Configuration } from './configuration.ts';
import { isContained } from './matchers.ts';
import type { Values } from './rule-book.ts';
import { shareText } from './share-text.ts';
import { areDigitsNear, areTextsSimilar, isDate } from './typing-errors.ts';

/** The fields of a search by the output that holds them, and how much each tells. */
const scoredFields = [
  { type: 'normalizename', pin: 'family', weight: 3, wholePin: 'full' },
  { type: 'normalizename', pin: 'given', weight: 2, ownPin: 'own', wholePin: 'full', furtherPin: 'further' },
  { type: 'normalizename', pin: 'further', weight: 1, isPreference: true },
  { type: 'normalizedate', pin: 'main', weight: 3 },
  { type: 'normalizeemail', pin: 'mailbox', weight: 3 },
  { type: 'normalizephonenumber', pin: 'line', weight: 2 },
  { type: 'normalizecompany', pin: 'key', weight: 4, wordsPin: 'words' },
  { type: 'normalizecompany', pin: 'legalForm', weight: 1, isPreference: true },
  { type: 'normalizeregister', pin: 'number', weight: 5 },
  { type: 'field', pin: 'main', weight: 3 },
  { type: 'normalizeaddress', pin: 'street', weight: 1 },
  { type: 'normalizeaddress', pin: 'houseNumber', weight: 1 },
  { type: 'normalizeaddress', pin: 'postalCode', weight: 1 },
  { type: 'normalizeaddress', pin: 'city', weight: 1 },
  { type: 'normalizecountry', pin: 'main', weight: 1 },
] as const;

/**
 * Positions are -1 where the configuration has no such output, so wordsAt, wholeAt and furtherAt
 * must be checked before use. The other two are never negative: without `at` there is no entry,
 * and ownAt falls back to it.
 */
interface ScoredField {
  weight: number;
  at: number;
  /** Names as delivered, without the full names that a nickname may stand for. */
  ownAt: number;
  wordsAt: number;
  /** Both names, whichever stands first: in one field nobody can tell which is which, and some swap the two. */
  wholeAt: number;
  /** Anna is short for Anna-Maria, too. */
  furtherAt: number;
  /** Doesn't speak against an entity that has none: half of all sources leave legal forms out. */
  isPreference: boolean;
}

/**
 * The score is the bare sum of points and grows with the number of fields that agree; hitScore is
 * its share of what was possible, 0 to 1. Two entities may both reach hitScore 1 with 5 and 4
 * points.
 */
export interface SearchScore {
  score: number;
  hitScore: number;
}

export function createSearchScore(config: Configuration) {
  const resolverOf = (type: string, pin: string | undefined) =>
    config.resolvers.findIndex(({ inputPin }) => {
      const source = config.transformers.find(({ id }) => id === inputPin.sourceID);
      // A missing sourcePin is read as 'main', so an undefined `pin` equals none and gives -1.
      return source?.type === type && (inputPin.sourcePin ?? 'main') === pin;
    });
  const fields = scoredFields.flatMap((field): ScoredField[] => {
    const at = resolverOf(field.type, field.pin);
    if (at < 0) return [];
    const ownAt = resolverOf(field.type, 'ownPin' in field ? field.ownPin : field.pin);
    const wordsAt = resolverOf(field.type, 'wordsPin' in field ? field.wordsPin : undefined);
    const wholeAt = resolverOf(field.type, 'wholePin' in field ? field.wholePin : undefined);
    const furtherAt = resolverOf(field.type, 'furtherPin' in field ? field.furtherPin : undefined);
    const isPreference = 'isPreference' in field;
    return [{ weight: field.weight, at, ownAt: ownAt < 0 ? at : ownAt, wordsAt, wholeAt, furtherAt, isPreference }];
  });

  return (search: Values, hit: readonly Values[], all: readonly Values[]): SearchScore => {
    let score = 0;
    let possible = 0;
    for (const field of fields) {
      if (search[field.at]!.length === 0) {
        const { wholeAt, weight } = field;
        // Whoever types "Robert Berger" into one field leaves the other empty. If the full names
        // agree, the empty field earns its whole weight, too; otherwise it changes neither sum.
        const isWholeShared = wholeAt >= 0 && hit.some((record) => shareText(search[wholeAt]!, record[wholeAt]!));
        if (isWholeShared) {
          score += weight;
          possible += weight;
        }
        continue;
      }
      const best = hit.reduce(
        (highest, record) => (highest === 1 ? 1 : Math.max(highest, agreement(field, search, record))),
        0,
      );
      // Leaves both sums alone: with weights 4 and 1, a company without a legal form gets 4 / 4,
      // and one whose form disagrees 4 / 5.
      if (best < 1 && field.isPreference && hit.some((record) => record[field.at]!.length === 0)) continue;
      score += field.weight * best;
      // Looks at `all`, not just at the hits: what another record contradicts costs the whole
      // weight, what nobody tells costs half. Family and given name found, but no date known: 5 /
      // (3 + 2 + 1.5) = 0.77; with a wrong date 5 / 8 = 0.63.
      const isKnown = best > 0 || all.some((record) => record[field.at]!.length > 0);
      possible += isKnown ? field.weight : field.weight / 2;
    }
    // If no field counted, 0 / 0 would be NaN.
    return { score, hitScore: possible === 0 ? 0 : score / possible };
  };
}

/**
 * From the strictest test to the loosest, and the first that holds decides: 1, 0.8, 0.6 or 0. A
 * name equal as delivered gives 1, one that is equal by way of a nickname's full forms 0.8.
 */
function agreement({ at, ownAt, wordsAt, wholeAt, furtherAt }: ScoredField, search: Values, record: Values): number {
  const texts = record[at]!;
  if (texts.length === 0) return 0;
  if (shareText(search[ownAt]!, record[ownAt]!)) return 1;
  const isAny = (areAlike: (text: string, other: string) => boolean) =>
    search[at]!.some((text) => texts.some((other) => areAlike(text, other)));
  const isClose =
    shareText(search[at]!, texts) ||
    (furtherAt >= 0 && shareText(search[at]!, record[furtherAt]!)) ||
    (wholeAt >= 0 && shareText(search[wholeAt]!, record[wholeAt]!)) ||
    (wordsAt >= 0 && isContained(search[wordsAt]!, record[wordsAt]!)) ||
    isAny((text, other) => areTextsSimilar(text, other, { initials: true }));
  if (isClose) return 0.8;
  // Near digits count for dates only: in a phone or register number, one other digit earns nothing
  // here. A wrong day gives 0.6 × 3 = 1.8 points.
  const isLikely =
    isAny((text, other) => isDate(text) && areDigitsNear(text, other, 1)) ||
    (wordsAt >= 0 && isContained(search[wordsAt]!, record[wordsAt]!, true));
  return isLikely ? 0.6 : 0;
}
