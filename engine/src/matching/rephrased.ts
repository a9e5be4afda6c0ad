import { isMisspelt } from './misspelt-names.ts';

const isNumber = (word: string) => /^(?:\d+(?:st|nd|rd|th)?|first|second|third|fourth|fifth|sixth)$/.test(word);
/** One letter may be wrong, in long words two: with more, north is south and men are women. */
const isSameWord = (a: string, b: string) =>
  a === b || (!isNumber(a) && !isNumber(b) && isMisspelt(a, b, Math.min(a.length, b.length) < 9 ? 1 : 2));

/** They say as little as the name of the city: Norwich Museum of Art, Museum of Natural History, Norwich. */
const joiners = new Set(['for', 'fur', 'of', 'de', 'des', 'der', 'del', 'di', 'du']);

/**
 * Tells whether one name can be the other in other words, as lists of places have it: "Firman West", "Friends of Firman".
 * The names of sister companies differ in one word each or in a number, or one of them has a word such as "holding".
 */
export function rephrasedTest(sharedWords: number, sisterWords: ReadonlySet<string>) {
  return (a: string, b: string, cities: readonly string[] = []): boolean => {
    const [wordsA, wordsB] = [new Set(a.split(' ')), new Set(b.split(' '))].map((words) => [...words]) as [
      string[],
      string[],
    ];
    const onlyA = wordsA.filter((word) => !wordsB.some((other) => isSameWord(word, other)));
    const onlyB = wordsB.filter((word) => !wordsA.some((other) => isSameWord(word, other)));
    const other = [...onlyA, ...onlyB];
    if (other.length === 0) return true;
    if ((onlyA.length === 1 && onlyB.length === 1) || other.every(isNumber)) return false;
    // The first church's day care isn't the second church.
    if (onlyA.some(isNumber) && onlyB.some(isNumber)) return false;
    if (other.some((word) => sisterWords.has(word))) return false;
    if (onlyA.length === 0 || onlyB.length === 0) return true;
    const isTelling = (word: string) => !joiners.has(word) && !cities.some((city) => city.split(' ').includes(word));
    return wordsA.filter((word) => isTelling(word) && !onlyA.includes(word)).length >= sharedWords;
  };
}
