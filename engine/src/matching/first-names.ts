import { writingOf } from './letters/name-sounds.ts';
import type { PersonValues } from './person-fields.ts';
import { shareText, type Texts } from './texts.ts';

/** Two names of people, as numbers: 0 is a name that only a whole comparison can judge. */
export interface NameNumbers<V> {
  numberOf(values: V): number;
  areOthers(number: number, other: number): boolean;
}

const ARE_OTHERS = 1;
const MAY_BE_ONE = 2;

/**
 * Most of those who share a house or a birthday are others by their first names. Of names in the list, numbers tell so:
 * the records lie scattered in memory, and a look at one takes longer than what there is to compare.
 */
export function firstNameNumbers(givenNames: ReadonlySet<string>): NameNumbers<PersonValues> {
  const numbers = new Map(Array.from(givenNames, (name, at) => [name, at + 1]));
  const names = ['', ...givenNames];
  /** With the names that each stands for. */
  const forms: (Texts | undefined)[] = [];
  const verdicts = new Uint8Array(names.length ** 2);

  return {
    numberOf({ ownName, firstName, furtherName, surname }) {
      const [name] = ownName;
      if (name === undefined || ownName.length > 1 || furtherName.length > 0) return 0;
      // The names may be in each other's columns.
      if (surname.some((text) => givenNames.has(text))) return 0;
      const number = numbers.get(name);
      if (number === undefined) return 0;
      forms[number] ??= firstName;
      const known = forms[number];
      return known.length === firstName.length && known.every((text, at) => text === firstName[at]) ? number : 0;
    },
    areOthers(number, other) {
      if (number === 0 || other === 0 || number === other) return false;
      const place = number * names.length + other;
      if (verdicts[place] === 0) {
        const isOne =
          shareText(forms[number]!, forms[other]!) || writingOf(names[number]!) === writingOf(names[other]!);
        verdicts[place] = isOne ? MAY_BE_ONE : ARE_OTHERS;
      }
      return verdicts[place] === ARE_OTHERS;
    },
  };
}
