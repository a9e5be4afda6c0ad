import { firstNamesIn, formalNamesIn } from '../first-names.ts';
import { plainText } from '../letters/folding.ts';
import type { ReferenceLists } from '../reference-lists.ts';

const and = /\s*[&+]\s*|\s(?:und|and|et|og|och|oraz|u\.)\s/i;
/** Where an initial or a Chinese name may be meant, both sides have to be names. */
const mayBeAnd = /\s(?:y|e|i|en|ou|és)\s|(?<=\p{Lu}{3})\s(?:Y|E|I|EN|OU|ÉS)\s(?=\p{Lu}{3})/u;

/** The two sides of "Klaus und Heike": of such a record, nobody can tell whose it is. */
export function couplesIn(lists: ReferenceLists): (text: string) => readonly string[] | undefined {
  const givenNames = new Set(lists.entries('given-names').map(plainText));
  const nicknames = formalNamesIn(lists);
  const { isKnown } = firstNamesIn(lists);
  const isName = (word: string) => {
    const name = plainText(word);
    return givenNames.has(name) || nicknames.has(name) || isKnown(name);
  };
  return (text) => {
    const sides = text.split(and);
    if (sides.length > 1) return sides.every((side) => /\p{L}/u.test(side)) ? sides : undefined;
    const names = text.split(mayBeAnd);
    return names.length === 2 && names.every((side) => side.split(/[\s-]+/).every(isName)) ? names : undefined;
  };
}
