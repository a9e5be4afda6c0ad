import { addressComparison, areStreetsKnown, areStreetsLike } from './addresses.ts';
import type { CompanyFields, CompanyValues } from './company-fields.ts';
import { areNamesWithForm, companyNameComparison } from './company-names.ts';
import { type Comparison, type Finding, type Levels, plain } from './evidence.ts';
import type { Rarity } from './rarity.ts';
import type { ReferenceLists } from './reference-lists.ts';
import { shareText, someFit, type Texts } from './texts.ts';

/** Lists of suppliers may hold nothing but names. */
const isBare = ({ registerNumber, street, postalCode, city }: CompanyValues) =>
  registerNumber.length + street.length + postalCode.length + city.length === 0;

/**
 * Of 196 companies found by such a word, all were the right ones; by commoner words, one in ten was another one. Among
 * fewer than 2,000 companies, nobody can tell how rare a word is.
 */
const RARE_WORD = 3.2;

const areOther = (a: Texts, b: Texts) => a.length > 0 && b.length > 0 && !shareText(a, b);
/**
 * The letters in front belong to the register: HRB123 and DE999 are numbers of two. Two letters name it; a third one is
 * its section, and no company is in two of them. Without letters, the length tells registers apart.
 */
const registerOf = (number: string) => /^[A-Z]{1,2}/.exec(number)?.[0] ?? String(number.length);
const areOtherEntries = (a: Texts, b: Texts) =>
  areOther(a, b) && someFit(a, b, (number, other) => registerOf(number) === registerOf(other));

/** A company may go by another legal form in another language, but not by one that its country has besides. */
function legalFormTest(lists: ReferenceLists): (a: CompanyValues, b: CompanyValues) => boolean {
  const names = new Map<string, string[]>();
  for (const [name, forms] of lists.pairs('translated-forms')) {
    for (const form of [name, ...forms]) names.set(form, [...(names.get(form) ?? [form]), name]);
  }
  const namesOf = (form: string) => names.get(form) ?? [form];
  const areTranslated = (form: string, other: string) => shareText(namesOf(form), namesOf(other));
  return (a, b) =>
    areOther(a.legalForm, b.legalForm) && !someFit(a.legalForm, b.legalForm, areTranslated) && !areNamesWithForm(a, b);
}

export function companyComparison(
  levels: Levels<CompanyFields>,
  lists: ReferenceLists,
  rarity: Rarity<CompanyValues>,
): Comparison<CompanyValues> {
  const { name, legalForm, register, address } = levels;
  const areOtherForms = legalFormTest(lists);
  const compareNames = companyNameComparison(levels, lists, rarity);
  const compareAddresses = addressComparison(address, rarity);
  const places = Object.values(address).filter((level) => level !== address.other);

  function compareRegisters(a: CompanyValues, b: CompanyValues): Finding | undefined {
    const number = rarity.rarestShared('registerNumber', a.registerNumber, b.registerNumber);
    if (number !== undefined) return { level: register.same, rarity: number };
    return areOtherEntries(a.registerEntry, b.registerEntry) ? plain(register.other) : undefined;
  }
  function compareForms(a: CompanyValues, b: CompanyValues): Finding | undefined {
    if (a.legalForm.length === 0 || b.legalForm.length === 0) return undefined;
    return plain(areOtherForms(a, b) ? legalForm.other : legalForm.same);
  }
  const compareDetails = (a: CompanyValues, b: CompanyValues): Finding[] =>
    [compareRegisters(a, b), compareForms(a, b), compareAddresses(a, b)].filter((finding) => finding !== undefined);

  /** Nobody else has this name: where others do, two who are nothing but a name may be any of them. */
  function haveOwnName(a: CompanyValues, b: CompanyValues): boolean {
    const name = a.companyName.find((text) => b.companyName.includes(text));
    if (name === undefined) return false;
    // A list of names may have each in several spellings, and one of the customers is called so.
    const placeOf = (other: CompanyValues) => (isBare(other) ? undefined : [other.city, other.street].join());
    const isOnlyListed = () => rarity.countKinds('companyName', name, placeOf) <= 1;
    return rarity.countWithBoth('companyName', name, 'companyName', name) <= 2 || isOnlyListed();
  }
  /** It also holds a word that hardly another has. */
  const haveRareName = (a: CompanyValues, b: CompanyValues) =>
    shareText(a.legalForm, b.legalForm) &&
    a.nameWords.some((word) => rarity.rarityOf('nameWords', word) > RARE_WORD) &&
    haveOwnName(a, b);

  function compare(a: CompanyValues, b: CompanyValues): Finding[] {
    const details = compareDetails(a, b);
    // Whatever their names are, it may be a branch. Most comparisons end here.
    const isSomewhere = details.some(
      ({ level }) => level.counts && (level === register.same || places.includes(level)),
    );
    if (!isSomewhere && !isBare(a) && !isBare(b)) return [];
    const names = compareNames(a, b);
    if (isSomewhere) return [...(names ? [names] : []), ...details];
    if (names?.level !== name.same) return [];
    const isEnough = isBare(a) && isBare(b) ? haveOwnName(a, b) : haveRareName(a, b);
    return [{ ...names, level: isEnough ? name.alone : name.bare }, ...details];
  }

  const anyPair = (
    a: readonly CompanyValues[],
    b: readonly CompanyValues[],
    areFitting: (one: CompanyValues, other: CompanyValues) => boolean,
  ) => a.some((one) => b.some((other) => areFitting(one, other)));

  /** Sisters' names keep apart, and so do names of which most are others, unless two are the same. */
  function haveOtherNames(a: readonly CompanyValues[], b: readonly CompanyValues[]): boolean {
    let same = 0;
    let sisters = 0;
    let inFull = 0;
    let others = 0;
    for (const one of a) {
      for (const other of b) {
        const level = compareNames(one, other)?.level;
        if (level === name.same || level === name.misspelt) same++;
        else if (level === name.sister) {
          sisters++;
          if (one.legalForm.length > 0 && other.legalForm.length > 0) inFull++;
        } else if (level !== undefined) others += level === name.part ? -1 : 1;
      }
    }
    // Berg Bau GmbH and Berg Service GmbH may both be called Berg.
    return same > 0 ? inFull >= same : sisters > 0 || others > 0;
  }
  const haveOneNumber = (a: readonly CompanyValues[], b: readonly CompanyValues[]) =>
    anyPair(a, b, (one, other) => shareText(one.registerNumber, other.registerNumber));
  const haveOtherStreets = (a: readonly CompanyValues[], b: readonly CompanyValues[]) =>
    anyPair(a, b, areStreetsKnown) &&
    !anyPair(a, b, (one, other) => areStreetsLike(one, other) || compareAddresses(one, other)?.level === address.like);

  return {
    compare,
    compareDetails,
    keyResolvers: ['registerNumber', 'companyName', 'door'],
    strongKeysOf: () => [],
    weakKeysOf({ postalCode, houseNumber, city, nameWords }) {
      const places = postalCode.length > 0 ? postalCode : [...houseNumber, ...city];
      return places.flatMap((place) => nameWords.map((word) => `${place} ${word}`));
    },
    orderResolvers: ['companyName', 'street', 'postalCode'],
    markResolvers: ['spacedName', 'legalForm', 'registerNumber', 'countryCode', 'street'],
    tellingResolvers: ['legalForm', 'registerEntry', 'countryCode'],
    sharedResolvers: [],
    identifyingResolvers: ['registerNumber'],
    nameResolvers: ['companyName'],
    homeResolvers: [],
    doubtful: [],
    isBare,
    exclude: (a, b) =>
      anyPair(
        a,
        b,
        (one, other) =>
          areOther(one.countryCode, other.countryCode) ||
          areOtherForms(one, other) ||
          areOtherEntries(one.registerEntry, other.registerEntry),
      ),
    haveOneNumber,
    against: (a, b) =>
      !haveOneNumber(a, b) && (haveOtherStreets(a, b) || haveOtherNames(a, b)) ? Number.POSITIVE_INFINITY : 0,
  };
}
