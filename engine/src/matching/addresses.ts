import { type Finding, type Level, plain } from './evidence.ts';
import { isMisspelt } from './letters/misspelt-names.ts';
import { isMostlyContained, isOneTypingError } from './letters/typing-errors.ts';
import type { Rarity } from './rarity.ts';
import { someFit, type Texts } from './texts.ts';

export const addressResolvers = [
  'street',
  'houseNumber',
  'postalCode',
  'city',
  'door', // the house number with its place: what is left of an address whose street is misspelt
] as const;
type AddressValues = Readonly<Record<(typeof addressResolvers)[number], Texts>>;

export const addressLevels = [
  'same',
  'like', // no house number is known, or the street is hardly to be known again
  'otherHouse',
  'elsewhere', // the same house, as far as its city or postal code isn't wrong
  'place', // no street is known
  'nearPlace', // nor is the place spelled the same
  'other',
] as const;

/** A misspelt street is as rare as most are. */
const RARITY_OF_STREET = 2;

/** A street tells its city, and a postal code its place: what depends on each other counts little more than the rarer one. */
const together = (a: number, b: number | undefined) =>
  b === undefined ? a : Math.max(a, b) + 0.4 * Math.max(0, Math.min(a, b));

/** In place of a street. Whoever has a post-office box has a house, too, and another source may know its street. */
export const POST_BOX = 'pobox';
export const areStreetsKnown = (a: AddressValues, b: AddressValues) =>
  a.street.length > 0 && b.street.length > 0 && a.street[0]!.startsWith(POST_BOX) === b.street[0]!.startsWith(POST_BOX);

/** Some give only what it begins with: 330 and 33067 */
const isLikeCode = (a: string, b: string) =>
  isOneTypingError(a, b) || (Math.min(a.length, b.length) > 2 && (a.startsWith(b) || b.startsWith(a)));

const isLikeStreet = (a: string, b: string) =>
  isMostlyContained(a, b) ||
  isOneTypingError(a, b) ||
  (Math.min(a.length, b.length) > 2 && (a.includes(b) || b.includes(a)));

export const areStreetsLike = (a: AddressValues, b: AddressValues) => someFit(a.street, b.street, isLikeStreet);

const areKnown = (part: keyof AddressValues, a: AddressValues, b: AddressValues) =>
  a[part].length > 0 && b[part].length > 0;

export function addressComparison<Values extends AddressValues>(
  levels: Readonly<Record<(typeof addressLevels)[number], Level>>,
  { rarestShared }: Rarity<Values>,
): (a: Values, b: Values) => Finding | undefined {
  const sharedIn = (part: keyof AddressValues, a: Values, b: Values) => rarestShared(part, a[part], b[part]);
  return (a, b) => {
    const areCodesKnown = areKnown('postalCode', a, b);
    const isPlaceKnown = areCodesKnown || areKnown('city', a, b);
    const isStreetKnown = areStreetsKnown(a, b);
    if (!isPlaceKnown && !isStreetKnown) return undefined;
    const code = sharedIn('postalCode', a, b);
    const city = sharedIn('city', a, b);
    const place = code === undefined ? city : together(code, city);
    if (!isStreetKnown && place !== undefined) return { level: levels.place, rarity: place };
    const isCodeNear = code === undefined && someFit(a.postalCode, b.postalCode, isLikeCode);
    const isNear = place !== undefined || isCodeNear || someFit(a.city, b.city, isMisspelt);
    if (!isStreetKnown) return plain(isNear ? levels.nearPlace : levels.other);
    const street = sharedIn('street', a, b);
    const house = sharedIn('houseNumber', a, b);
    const rarityOfStreet = street ?? RARITY_OF_STREET;
    if (street === undefined && !areStreetsLike(a, b)) {
      // A street may have two names.
      const isHouse = code !== undefined && house !== undefined;
      return isHouse ? { level: levels.like, rarity: code + house } : plain(levels.other);
    }
    const isOtherCode = areCodesKnown && code === undefined && !isCodeNear;
    if (isOtherCode || (isPlaceKnown && !isNear)) {
      // A city may have two streets of one name. But where either code or city fits, the other one may be wrong.
      const isHouse = house !== undefined && isOtherCode === isNear;
      return isHouse ? { level: levels.elsewhere, rarity: rarityOfStreet + house } : plain(levels.other);
    }
    const rarity = together(rarityOfStreet, place);
    if (!areKnown('houseNumber', a, b)) return { level: levels.like, rarity };
    if (house !== undefined) return { level: levels.same, rarity: rarity + house };
    // Villages share a postal code, and each has its church street.
    const isOtherCity = areKnown('city', a, b) && city === undefined && !someFit(a.city, b.city, isMisspelt);
    return isOtherCity ? plain(levels.other) : { level: levels.otherHouse, rarity };
  };
}
