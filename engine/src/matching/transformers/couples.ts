import { firstNamesIn, formalNamesIn } from '../first-names.ts';
import { plainText } from '../letters/folding.ts';
import type { ReferenceLists } from '../reference-lists.ts';

const and = /\s*[&+]\s*|\s(?:und|and|et|og|och|oraz|u\.)\s/i;
/** An initial may be meant, a Chinese name, or either of two titles: only names stand on both sides of it. */
const mayBeAnd = /\s*\/\s*|\s(?:y|e|ed|i|en|ou|u|és)\s|(?<=\p{Lu}{3})\s(?:Y|E|I|EN|OU|ÉS)\s(?=\p{Lu}{3})/u;

/**
 * The names on the two sides of "Klaus und Heike": of such a record, nobody can tell whose it is. Müller & Söhne is a firm,
 * and so is Johnson & Johnson.
 */
export function couplesIn(
  lists: ReferenceLists,
  { wordsOf, isTitle }: { wordsOf: (text: string) => string[]; isTitle: (word: string) => boolean },
): (text: string) => string[][] | undefined {
  const givenNames = new Set(lists.entries('given-names').map(plainText));
  const nicknames = formalNamesIn(lists);
  const { isKnown } = firstNamesIn(lists);
  const isName = (word: string) => {
    const name = plainText(word);
    return word.length > 2 && (givenNames.has(name) || nicknames.has(name) || name.split(' ').every(isKnown));
  };
  const mayBeName = (word: string) => /^\p{L}\.?$/u.test(word) || isTitle(word) || isName(word);
  return (text) => {
    const sides = text.split(and);
    if (sides.length > 1) {
      const names = sides.map(wordsOf);
      const isFirm = names.some(([word]) => word === undefined || !mayBeName(word)) || names[0]![0] === names[1]![0];
      if (isFirm) return undefined;
      // Mr & Mrs John & Mary
      const called = names.filter(([word]) => !isTitle(word!));
      return called.length > 1 ? called : names;
    }
    const names = text.split(mayBeAnd).map(wordsOf);
    return names.length === 2 && names.every(([word]) => word !== undefined && isName(word)) ? names : undefined;
  };
}
