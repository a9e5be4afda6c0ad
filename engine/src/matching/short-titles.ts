import type { PeopleAtFirstSight } from './first-sight.ts';
import type { PersonValues } from './person-fields.ts';
import type { Texts } from './texts.ts';
import { pairs } from './transformers/name.ts';

const TITLES = ['m', 'd'];
/** No name begins that often with either: where more of all initials are this one, it is a title. */
const USUAL_SHARE = 0.4;
/** Among fewer, nobody can tell. */
const FEW_INITIALS = 20;

/**
 * In France, M. is Monsieur, and in Spain D. is Don: M. Leroy may be Thierry Leroy, and M. Thierry is called Thierry. Beside
 * Martine, he may be called so, too: other lists have other initials.
 */
export function withoutShortTitle(
  countInitials: PeopleAtFirstSight['countInitials'],
  formsOf: (name: string) => Texts,
): (values: PersonValues, other: PersonValues) => PersonValues {
  const isTitle = (letter: string) => countInitials(letter) > USUAL_SHARE * Math.max(countInitials(), FEW_INITIALS);
  return (values, other) => {
    const letter = values.ownName[0];
    // Each of millions of comparisons asks.
    if (letter?.length !== 1 || !TITLES.includes(letter) || !isTitle(letter)) return values;
    if (other.ownName.some((name) => name.startsWith(letter))) return values;
    const [name, ...furtherName] = values.furtherName;
    if (name === undefined) return { ...values, ownName: [], firstName: [], fullName: [], furtherName: ['sir'] };
    const firstName = formsOf(name);
    return { ...values, ownName: [name], firstName, furtherName, fullName: pairs(firstName, values.surname) };
  };
}
