import type { CompanyFields, CompanyValues } from './company-fields.ts';
import { type Finding, type Levels, plain } from './evidence.ts';
import { fold } from './letters/folding.ts';
import { isMisspelt } from './letters/misspelt-names.ts';
import { areTextsSimilar } from './letters/typing-errors.ts';
import type { Rarity } from './rarity.ts';
import type { ReferenceLists } from './reference-lists.ts';
import { someFit, type Texts } from './texts.ts';

/** One name in 25 has it: Hotel, Café. */
const KIND_OF_BUSINESS = 1 / 25;
/** Fewer may have it by chance: it can be a company's own. */
const OWN_WORD = 1 / 80;

/** So much more does the same name say in one house than a part of it: Berg is rather Berg GmbH than Berg Logistik GmbH. */
const MORE_THAN_PART = 0.5;

const isNumber = (word: string) => /^\d+$/.test(word);
/** Deli and Delicatessen. */
const isShort = (a: string, b: string) => Math.min(a.length, b.length) > 3 && (a.startsWith(b) || b.startsWith(a));
/** One letter may be wrong: with more, north is south and men are women. */
const isSameWord = (a: string, b: string) =>
  a === b || isShort(a, b) || (!isNumber(a) && !isNumber(b) && isMisspelt(a, b, 1));

/** Who trade under one name may have another one each. */
function onlyTradeAlike(a: Texts, b: Texts): boolean {
  const [fewer, more] = a.length < b.length ? [a, b] : [b, a];
  return fewer.length > 1 && !fewer.every((name) => more.some((other) => areTextsSimilar(name, other, {})));
}

/** Alpina Spa GmbH tells that the Spa of another record is a word of its name. Longer forms mean nothing else. */
const isWordOfName = (form: string, a: CompanyValues, b: CompanyValues) =>
  form.length < 4 &&
  a.companyName.some((name) => b.companyName.some((other) => other === name + form || other === form + name));
export const areNamesWithForm = (a: CompanyValues, b: CompanyValues) =>
  a.legalForm.some((form) => isWordOfName(form, a, b)) || b.legalForm.some((form) => isWordOfName(form, b, a));

const sum = (numbers: readonly number[]) => numbers.reduce((all, one) => all + one, 0);
const most = (numbers: readonly number[]) => Math.max(0, ...numbers);

export function companyNameComparison(
  { name }: Pick<Levels<CompanyFields>, 'name'>,
  lists: ReferenceLists,
  { rarityOf, rarestShared, shareOf }: Rarity<CompanyValues>,
): (a: CompanyValues, b: CompanyValues) => Finding | undefined {
  const sisterWords = new Set(lists.entries('sister-words').map(fold));
  const wordsOf = ({ spacedName, houseNumber }: CompanyValues) =>
    [...new Set(fold(spacedName[0]!).split(' '))].filter((word) => !houseNumber.includes(word));

  /** Sisters at one address have names that differ in a number, in "holding", or in one word each. */
  function areSisters(a: CompanyValues, b: CompanyValues, onlyA: readonly string[], onlyB: readonly string[]): boolean {
    const others = [...onlyA, ...onlyB];
    const forms = [a, b].filter(({ legalForm }) => legalForm.length > 0).length;
    const haveOwnWords = onlyA.length > 0 && onlyB.length > 0;
    return (
      forms === 2 ||
      (forms === 1 && haveOwnWords) ||
      // Men's and Women's Shelter; but a Hotel may be an Inn.
      (onlyA.length === 1 && onlyB.length === 1 && others.every((word) => shareOf('nameWords', word) < OWN_WORD)) ||
      others.some((word) => sisterWords.has(word)) ||
      (others.length > 0 && others.every(isNumber)) ||
      (onlyA.some(isNumber) && onlyB.some(isNumber))
    );
  }

  /** How much a word of both names tells. */
  function tellingOf(a: CompanyValues, b: CompanyValues): (word: string) => number {
    const places = [a.city, b.city, a.street, b.street].flat();
    const isPlace = (word: string) => places.some((place) => place.includes(word));
    return (word) => {
      const isTelling = (a.nameWords.includes(word) || b.nameWords.includes(word)) && !isPlace(word);
      if (!isTelling) return 0.5;
      return shareOf('nameWords', word) > KIND_OF_BUSINESS ? 1 : rarityOf('nameWords', word);
    };
  }
  /** In one house the name has to tell alone: the rarest word counts most. */
  const nearbyOf = (told: readonly number[]) => most(told) + 0.3 * (sum(told) - most(told));
  function compareSame(a: CompanyValues, b: CompanyValues, rarity: number): Finding {
    const ofPart = name.part.weights[1] + nearbyOf(wordsOf(a).map(tellingOf(a, b)));
    return { level: name.same, rarity, rarityNearby: Math.max(0, ofPart + MORE_THAN_PART - name.same.weights[1]) };
  }

  function compareWords(a: CompanyValues, b: CompanyValues): Finding {
    const [wordsA, wordsB] = [wordsOf(a), wordsOf(b)];
    const partnerOf = (word: string, others: readonly string[]) => others.find((other) => isSameWord(word, other));
    const common = wordsA.filter((word) => partnerOf(word, wordsB) !== undefined);
    if (common.length === 0) return plain(name.other);
    const onlyA = wordsA.filter((word) => partnerOf(word, wordsB) === undefined);
    const onlyB = wordsB.filter((word) => partnerOf(word, wordsA) === undefined);
    const tells = tellingOf(a, b);
    // An error makes a rare word.
    const told = common.map((word) => Math.min(tells(word), tells(partnerOf(word, wordsB)!)));
    const rarity = sum(told);
    if (areSisters(a, b, onlyA, onlyB)) return { level: name.sister, rarity };
    // Less the rarest that each has for itself.
    const own = Math.min(most(onlyA.map(tells)), most(onlyB.map(tells)));
    return { level: name.part, rarity, rarityNearby: nearbyOf(told) - 0.7 * own };
  }

  return (a, b) => {
    if (a.companyName.length === 0 || b.companyName.length === 0) return undefined;
    if (onlyTradeAlike(a.latinName, b.latinName)) return plain(name.sister);
    const rarity = rarestShared('companyName', a.companyName, b.companyName);
    if (rarity !== undefined) return compareSame(a, b, rarity);
    if (areNamesWithForm(a, b))
      return compareSame(a, b, Math.min(...[a, b].map(({ companyName }) => rarityOf('companyName', companyName[0]!))));
    const isMisspeltName = someFit(a.spacedName, b.spacedName, (text, other) =>
      areTextsSimilar(text, other, { initials: true }),
    );
    return isMisspeltName ? plain(name.misspelt) : compareWords(a, b);
  };
}
