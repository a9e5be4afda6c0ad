export interface ComparedValue {
  text: string;
  /** The words of the value that the other side has too, in its order. */
  matched: string[];
}

export interface ValueComparison {
  a: ComparedValue[];
  b: ComparedValue[];
  /** Whether the two sides share any word. */
  hit: boolean;
}

/** The values that one cell packs. A comma splits only before a blank, so "1,5" stays one value. */
export function splitValues(raw: string): string[] {
  return raw
    .split(/[;|]|,(?=\s)/)
    .map((value) => value.trim())
    .filter((value) => value !== '');
}

/** Those of European scripts. The marks of others make another word: राम isn't रमा. */
const ACCENTS = /[\u0300-\u036f]/g;

/**
 * The comparable words of a value, without accents. Single letters are initials and tell too little, but a single
 * character may be a whole Chinese name.
 */
export function tokens(raw: string): string[] {
  return raw
    .normalize('NFD')
    .replace(ACCENTS, '')
    .toLowerCase()
    .split(/[^\p{L}\p{M}\p{N}]+/u)
    .filter((token) => token.length > 1 || /\p{Ideographic}/u.test(token));
}

export function tokenSet(values: readonly string[]): Set<string> {
  return new Set(values.flatMap(tokens));
}

export function sharedTokens(a: readonly string[], b: readonly string[]): Set<string> {
  const other = tokenSet(b);
  return new Set([...tokenSet(a)].filter((token) => other.has(token)));
}

const MIN_PHONE_DIGITS = 7;

/** The engine writes phone numbers with their country, "+494315550107"; a file may leave it out, "0431 5550107". */
export function phoneNumbersLike(normalized: string, texts: readonly string[]): string[] {
  if (!/^\+\d+$/.test(normalized)) return [];
  return texts.filter((text) => {
    const digits = text.replace('(0)', '').replace(/\D/g, '').replace(/^0+/, '');
    return digits.length >= MIN_PHONE_DIGITS && normalized.endsWith(digits);
  });
}

function samePhoneNumbers(a: readonly string[], b: readonly string[]): string[] {
  const pairs = (numbers: readonly string[], others: readonly string[]) =>
    numbers.flatMap((number) => phoneNumbersLike(number, others).flatMap((like) => [number, like]));
  return [...pairs(a, b), ...pairs(b, a)];
}

/**
 * `same` are values of both sides that are known to mean the same, such as a phone number with and without its country:
 * their words count as shared where no other ones are.
 */
export function compareValues(
  a: readonly string[],
  b: readonly string[],
  same: readonly string[] = samePhoneNumbers(a, b),
): ValueComparison {
  const common = sharedTokens(a, b);
  const shared = common.size > 0 ? common : tokenSet(same);
  const marked = (values: readonly string[]) =>
    values.map((text) => ({ text, matched: tokens(text).filter((token) => shared.has(token)) }));
  return { a: marked(a), b: marked(b), hit: shared.size > 0 };
}
