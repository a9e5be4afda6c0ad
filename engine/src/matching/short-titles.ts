import type { PersonValues } from './person-fields.ts';
import type { Rarity } from './rarity.ts';
import type { Texts } from './texts.ts';
import { pairs } from './transformers/name.ts';

const TITLES = ['m', 'd'];
const LETTERS = [...'abcdefghijklmnopqrstuvwxyz'];
/** No name begins that often with either: where more of all initials are this one, it is a title. */
const USUAL_SHARE = 0.4;
/** Among fewer, nobody can tell. */
const FEW_INITIALS = 20;

/** In France, M. is Monsieur, and in Spain D. is Don: M. Thierry Leroy is called Thierry, and M. Leroy has no first name here. */
export function withoutShortTitles(
  { countOf }: Rarity<PersonValues>,
  formsOf: (name: string) => Texts,
): (values: PersonValues) => PersonValues {
  function isTitle(letter: string): boolean {
    const all = LETTERS.reduce((sum, other) => sum + countOf('firstName', other), 0);
    return countOf('firstName', letter) > USUAL_SHARE * Math.max(all, FEW_INITIALS);
  }
  return (values) => {
    const [letter = ''] = values.ownName;
    if (letter.length !== 1 || !TITLES.includes(letter) || !isTitle(letter)) return values;
    const [name, ...furtherName] = values.furtherName;
    if (name === undefined) return { ...values, ownName: [], firstName: [], fullName: [], furtherName: ['sir'] };
    const firstName = formsOf(name);
    return { ...values, ownName: [name], firstName, furtherName, fullName: pairs(firstName, values.surname) };
  };
}
