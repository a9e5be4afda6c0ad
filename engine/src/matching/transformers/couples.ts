import { firstNamesIn, formalNamesIn } from '../first-names.ts';
import { plainText } from '../letters/folding.ts';
import type { ReferenceLists } from '../reference-lists.ts';

const and = /\s*[&+]\s*|\s(?:und|and|et|og|och|oraz|u\.)\s/i;
/** An initial or a Chinese name may be meant: only names stand on both sides of it. */
const mayBeAnd = /\s(?:y|e|ed|i|en|ou|u|és)\s/;
/** MARY E JANE has an initial, and so has JOSE Y MARTIN with his surname in the same field. */
const mayBeLargeAnd = /(?<=\p{Lu}{3})\s(?:Y|EN|OU)\s(?=\p{Lu}{3})/u;

interface Reading {
  wordsOf(text: string): string[];
  isTitle(word: string): boolean;
}

/**
 * The names on the two sides of "Klaus und Heike": of such a record, nobody can tell whose it is. Where their surname stands
 * in the same field, Müller & Söhne may be a firm, and so is Johnson & Johnson.
 */
export function couplesIn(
  lists: ReferenceLists,
  { wordsOf, isTitle }: Reading,
): (text: string, hasSurname: boolean) => string[][] | undefined {
  const givenNames = new Set(lists.entries('given-names').map(plainText));
  const nicknames = formalNamesIn(lists);
  const { isKnown } = firstNamesIn(lists);
  const isName = (word = '') => {
    const name = plainText(word);
    return givenNames.has(name) || nicknames.has(name) || name.split(' ').every(isKnown);
  };
  const mayBeName = (word: string) => /^\p{L}\.?$/u.test(word) || isTitle(word) || isName(word);

  return (text, hasSurname) => {
    const sides = text.split(and).map(wordsOf);
    if (sides.length > 1) {
      if (sides.some((side) => side.length === 0)) return undefined;
      const isFirm = !sides.every(([word]) => mayBeName(word!)) || sides[0]![0] === sides[1]![0];
      if (hasSurname && isFirm) return undefined;
      // Mr & Mrs John & Mary
      const called = sides.filter(([word]) => !isTitle(word!));
      return called.length > 1 ? called : sides;
    }
    const isLarge = !hasSurname && !mayBeAnd.test(text);
    const names = text.split(isLarge ? mayBeLargeAnd : mayBeAnd).map(wordsOf);
    const [one = [], other = []] = names;
    const areNames = one.every(isName) && (hasSurname ? isName(other[0]) : other.every(isName));
    return names.length === 2 && one.length > 0 && other.length > 0 && areNames ? names : undefined;
  };
}
