import { isChinese, isInitial } from './other-scripts.ts';

/** One letter changed, missing or added, or two neighbours swapped. */
export function isOneTypingError(a: string, b: string): boolean {
  const added = a.length - b.length;
  if (added > 1 || added < -1) return false;
  let start = 0;
  while (start < a.length && start < b.length && a.charCodeAt(start) === b.charCodeAt(start)) start++;
  let endA = a.length - 1;
  let endB = b.length - 1;
  while (endA >= start && endB >= start && a.charCodeAt(endA) === b.charCodeAt(endB)) {
    endA--;
    endB--;
  }
  if (added === 1) return endA === start && endB < start;
  if (added === -1) return endB === start && endA < start;
  if (endA <= start) return true;
  return endA === start + 1 && a[start] === b[endB] && a[endA] === b[start];
}

export interface WordRules {
  /** Two of its entries are never typing errors of each other. */
  distinctWords?: ReadonlySet<string> | undefined;
  /** A single letter fits a word that begins with it. */
  initials?: boolean | undefined;
}

const digit = /\d/;

function areWordsSimilar(a: string, b: string, { distinctWords, initials }: WordRules): boolean {
  if (a === b) return true;
  if (a.length < 3 || b.length < 3) return initials === true && (isInitial(a) || isInitial(b)) && a[0] === b[0];
  if (a.length < 4 && b.length < 4) return false;
  if (!isOneTypingError(a, b) || isChinese(a)) return false;
  if (distinctWords && (isOtherGender(a, b) || (distinctWords.has(a) && distinctWords.has(b)))) return false;
  return !(digit.test(a) || digit.test(b)) || a.replace(/\D+/g, ' ') === b.replace(/\D+/g, ' ');
}

/** Stanisław and Stanisława, Adriano and Adriana: lists of names never hold them all. */
function isOtherGender(a: string, b: string): boolean {
  const [shorter, longer] = a.length <= b.length ? [a, b] : [b, a];
  if (longer.length > shorter.length) return /[ae]$/.test(longer) && longer.startsWith(shorter);
  return a.slice(0, -1) === b.slice(0, -1) && /[ao]$/.test(a) && /[ao]$/.test(b);
}

/** The words pair off in any order, each pair equal or one typing error apart. */
export function areTextsSimilar(a: string, b: string, rules: WordRules): boolean {
  if (a === b) return true;
  const blankA = a.indexOf(' ');
  const blankB = b.indexOf(' ');
  if (blankA < 0 && blankB < 0) return areWordsSimilar(a, b, rules);
  const difference = a.length - b.length;
  if (!rules.initials && (difference > 8 || difference < -8)) return false;
  const isPair = (text: string, blank: number) => blank > 0 && text.indexOf(' ', blank + 1) < 0;
  if (isPair(a, blankA) && isPair(b, blankB)) {
    const [a1, a2, b1, b2] = [a.slice(0, blankA), a.slice(blankA + 1), b.slice(0, blankB), b.slice(blankB + 1)];
    return (
      (areWordsSimilar(a1, b1, rules) && areWordsSimilar(a2, b2, rules)) ||
      (areWordsSimilar(a1, b2, rules) && areWordsSimilar(a2, b1, rules))
    );
  }
  const wordsA = a.split(' ');
  const wordsB = b.split(' ');
  if (wordsA.length === wordsB.length) return pairsOff(wordsA, wordsB, rules);
  // The error may have hit the blank between two words. A short word more is no error: Berg Bau, Berg Bau II.
  const areLong = [...wordsA, ...wordsB].every((word) => word.length > 2);
  return areLong && areWordsSimilar(wordsA.join(''), wordsB.join(''), rules);
}

/** Equal words go first: what is left is too little for the order of the others to matter. */
function pairsOff(wordsA: readonly string[], wordsB: readonly string[], rules: WordRules): boolean {
  const left = [...wordsB];
  const take = (isFitting: (word: string) => boolean) => {
    const at = left.findIndex(isFitting);
    if (at >= 0) left.splice(at, 1);
    return at >= 0;
  };
  const changed = wordsA.filter((word) => !take((other) => other === word));
  return changed.every((word) => take((other) => areWordsSimilar(word, other, rules)));
}

/** Whether so few letters are changed, missing or added, or neighbours swapped. */
export function isWithinErrors(a: string, b: string, limit: number): boolean {
  if (a === b) return true;
  if (limit === 1) return isOneTypingError(a, b);
  if (Math.abs(a.length - b.length) > limit || Math.max(a.length, b.length) > LONGEST) return false;
  if (countOtherLetters(a, b) > 2 * limit) return false;
  // Only rows of short words are left to fill, and none of them makes garbage.
  let [beforeLast, last, row] = rows;
  for (let j = 0; j <= b.length; j++) last![j] = j;
  for (let i = 1; i <= a.length; i++) {
    row![0] = i;
    let fewest = i;
    for (let j = 1; j <= b.length; j++) {
      const isSame = a.charCodeAt(i - 1) === b.charCodeAt(j - 1);
      let errors = Math.min(last![j]! + 1, row![j - 1]! + 1, last![j - 1]! + (isSame ? 0 : 1));
      const isSwapped = i > 1 && j > 1 && a[i - 1] === b[j - 2] && a[i - 2] === b[j - 1];
      if (!isSame && isSwapped) errors = Math.min(errors, beforeLast![j - 2]! + 1);
      row![j] = errors;
      if (errors < fewest) fewest = errors;
    }
    if (fewest > limit) return false;
    [beforeLast, last, row] = [last, row, beforeLast];
  }
  return last![b.length]! <= limit;
}

/** No name is longer. */
const LONGEST = 100;
const rows = [0, 1, 2].map(() => new Uint8Array(LONGEST + 1));

/** Letters that only one of the words has: it takes a look at each letter, not at each pair of them. */
function countOtherLetters(a: string, b: string): number {
  let other = lettersOf(a) ^ lettersOf(b);
  let count = 0;
  for (; other !== 0; other &= other - 1) count++;
  return count;
}

function lettersOf(word: string): number {
  let letters = 0;
  for (let at = 0; at < word.length; at++) letters |= 1 << (word.charCodeAt(at) & 31);
  return letters;
}

const letterPairs = new Uint8Array(1024);
const pairAt = (text: string, at: number) => (31 * text.charCodeAt(at - 1) + text.charCodeAt(at)) & 1023;

/**
 * Whether most of the shorter text stands in the longer one, by pairs of neighbouring letters: wherever its parts stand,
 * and whatever is misspelt or left out.
 */
export function isMostlyContained(a: string, b: string): boolean {
  if (a === b) return true;
  const [shorter, longer] = a.length <= b.length ? [a, b] : [b, a];
  const count = shorter.length - 1;
  if (count < 3) return false;
  letterPairs.fill(0);
  for (let at = 1; at < longer.length; at++) letterPairs[pairAt(longer, at)]!++;
  let found = 0;
  for (let at = 1; at < shorter.length; at++) {
    const pair = pairAt(shorter, at);
    if (letterPairs[pair]! === 0) continue;
    letterPairs[pair]!--;
    found++;
  }
  return found >= 0.75 * count;
}
