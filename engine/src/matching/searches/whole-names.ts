import { getOrMake } from '../../get-or-make.ts';
import { consonantsOf, soundAlike, soundOf } from '../letters/name-sounds.ts';
import { isWithinErrors } from '../letters/typing-errors.ts';
import { areInitials, type WordKnowledge } from '../transformers/name-words.ts';

type Words = readonly string[];

/** Words that nobody wrote apart, or that a blank fell into: Ramimakhlouf, Patr ushev. */
const MOST_JOINED = 3;
/** When each of two names has a word of its own, they are mostly those of two. */
const COST_OF_OTHERS = 1.6;
const WEIGHT_OF_PLACE = 0.2;
/** Of words that are spelled in two ways. */
const SAME_SOUND = 0.9;
const OTHER_SCRIPT = 0.8;

/** How likely it is that other names are of the party that is searched for by this one: 0 to 1. All are words in Latin letters. */
export function likenessTo(name: Words, knowledge: WordKnowledge): (other: Words) => number {
  // Thousands are compared with one name, and they have most of their words in common.
  const weights = new Map<string, number>();
  const weightOf = (word: string) => getOrMake(weights, word, () => knowledge.weightOf(word));
  const { isPlace, costOfMissing, costOfFurther } = knowledge;
  const sumOf = (words: Words) => words.reduce((sum, word) => sum + weightOf(word), 0);
  const known = new Map(name.map((word) => [word, new Map<string, number>()]));
  const likenessOf = (word: string, other: string) =>
    getOrMake(known.get(word)!, other, () => likenessOfWords(word, other, knowledge));

  const lacksVowels = lackVowels(name);
  const together = soundTogether(name);

  return (other) => {
    if (together !== undefined && lacksVowels !== lackVowels(other) && together === soundTogether(other))
      return OTHER_SCRIPT;
    let [matched, lost] = [0, 0];
    const rest = name.filter((word) => !other.includes(word));
    const others = other.filter((word) => !name.includes(word));
    for (const word of name) if (other.includes(word)) matched += weightOf(word);
    while (rest.length > 0 && others.length > 0) {
      let pair = likestPair(rest, others, likenessOf);
      // Donald is like McDonald, but Mc Donald is McDonald.
      if (pair === undefined || pair.likeness < SAME_SOUND) {
        const joined = likestJoined(rest, others, matched > 0, knowledge);
        if (joined !== undefined && joined.likeness > (pair?.likeness ?? 0)) pair = joined;
      }
      if (pair === undefined) break;
      const weight = Math.min(sumOf(pair.words), sumOf(pair.others));
      matched += pair.likeness * weight;
      lost += (1 - pair.likeness) * weight;
      for (const word of pair.words) rest.splice(rest.indexOf(word), 1);
      for (const word of pair.others) others.splice(others.indexOf(word), 1);
    }
    if (matched === 0) return 0;
    // Nordwerk Schweiz is a part of Nordwerk, but not of Nordwerk Austria.
    const isPart = rest.length === 0 || others.length === 0;
    const left = (words: Words) =>
      words.reduce((sum, word) => sum + (isPart && isPlace(word) ? WEIGHT_OF_PLACE : 1) * weightOf(word), 0);
    const [missing, further] = [left(rest), left(others)];
    const more = missing > further ? costOfMissing * (missing - further) : costOfFurther(name) * (further - missing);
    return matched / (matched + lost + COST_OF_OTHERS * Math.min(missing, further) + more);
  };
}

interface Pair {
  words: Words;
  others: Words;
  likeness: number;
}

function likestPair(
  words: Words,
  others: Words,
  likenessOf: (word: string, other: string) => number,
): Pair | undefined {
  let best: Pair | undefined;
  for (const word of words) {
    for (const other of others) {
      const likeness = likenessOf(word, other);
      if (likeness > (best?.likeness ?? 0)) best = { words: [word], others: [other], likeness };
    }
  }
  return best;
}

function likestJoined(
  words: Words,
  others: Words,
  isMatched: boolean,
  { isPlace, isForCompanies }: WordKnowledge,
): Pair | undefined {
  const pairs: Pair[] = [];
  const consider = (alone: Words, apart: Words, pairOf: (word: string, row: Words, likeness: number) => Pair) => {
    for (const row of [...inRow(apart, 2), ...inRow(apart, MOST_JOINED)]) {
      const joined = row.join('');
      for (const word of alone) {
        // Of longer names, many words are an error away from two others, or sound like them: Jansen and Yan Şahin.
        const isAll = row.length === apart.length && alone.every((other) => other === word || isPlace(other));
        // Two letters begin the words of many names: HP is no Harbour Pilots.
        const mayBeInitials = isForCompanies ? isAll && row.length > 2 : isMatched;
        const isSame = word === joined || (mayBeInitials && areInitials(word, row));
        pairs.push(pairOf(word, row, isSame ? SAME_SOUND : isAll ? likenessOfWrittenWords(word, joined, 1) : 0));
      }
    }
  };
  consider(words, others, (word, row, likeness) => ({ words: [word], others: row, likeness }));
  consider(others, words, (word, row, likeness) => ({ words: row, others: [word], likeness }));
  return pairs.reduce<Pair | undefined>(
    (best, pair) => (pair.likeness > (best?.likeness ?? 0) ? pair : best),
    undefined,
  );
}

export const inRow = (words: Words, count: number): Words[] =>
  words.length < count ? [] : words.slice(count - 1).map((_word, at) => words.slice(at, at + count));

function likenessOfWords(a: string, b: string, { formsOf, isCommon, isForCompanies }: WordKnowledge): number {
  if (a.length === 1 || b.length === 1) return a[0] === b[0] && !hasDigit(a) ? 0.6 : 0;
  // Each letter begins a word of its own: IIT is no ETH.
  if (isForCompanies && Math.max(a.length, b.length) < 4) return 0;
  const forms = formsOf(b);
  if (formsOf(a).some((form) => forms.includes(form))) return SAME_SOUND;
  const [sound, other] = [soundOf(a), soundOf(b)];
  const areOne = sound === other || (isForCompanies && (`${sound}s` === other || `${other}s` === sound));
  return isCommon(a) && isCommon(b) && !areOne ? 0 : likenessOfWrittenWords(a, b);
}

const hasDigit = (word: string) => /\d/.test(word);
/** Read from a script whose sounds others write in many ways. */
export const isRough = (word: string) => word < 'a';

function likenessOfWrittenWords(a: string, b: string, mostErrors = 3): number {
  if (hasDigit(a) || hasDigit(b)) return 0;
  if (isRough(a) !== isRough(b)) return a.toLowerCase() === b.toLowerCase() ? 1 : soundAlike(a, b) ? OTHER_SCRIPT : 0;
  const length = Math.max(a.length, b.length);
  if (length - Math.min(a.length, b.length) > 4) return 0;
  const [soundA, soundB] = [soundOf(a), soundOf(b)];
  if (soundA === soundB && Math.min(a.length, b.length) > 1) return SAME_SOUND;
  const errors = Math.min(mostErrors, errorsIn(length));
  const errorsInSound = errorsIn(Math.max(soundA.length, soundB.length));
  for (let count = 1; count <= errors; count++) {
    // Phoenix and Jones sound more alike than they are written.
    const isLikeSound =
      count <= errorsInSound && isWithinErrors(a, b, count + 1) && isWithinErrors(soundA, soundB, count);
    if (isLikeSound || isWithinErrors(a, b, count)) return 1 - (1.6 * count) / length;
  }
  return 0;
}

/** As those of Arabic do. */
const lackVowels = (words: Words) => isRough(words[0]!) && !/[AEIOU].*[AEIOU]/.test(words.join(''));

/**
 * The consonants of a whole name, unless others have them too: Arabic has blanks of its own, and عبد الرحمن القحطاني is
 * Abdulrahman Al Qahtani.
 */
export function soundTogether(words: Words): string | undefined {
  const consonants = words
    .map(consonantsOf)
    .join('')
    .replace(/(.)\1+/g, '$1');
  return consonants.length > 3 ? consonants : undefined;
}

const errorsIn = (length: number) => (length < 4 ? 0 : length < 7 ? 1 : length < 11 ? 2 : 3);
