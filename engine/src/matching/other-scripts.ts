import { asPinyin, isChinese } from './chinese-letters.ts';

/** How passports write the letters of other alphabets, for text in lower case. */
const letters = new Map(
  (
    'а a б b в v г g ґ g д d ђ dj е e ё e є ye ж zh з z и i і i ї i й y ј j к k л l љ lj м m н n њ nj о o п p р r с s ' +
    'т t ћ c у u ў u ф f х kh ц ts ч ch џ dz ш sh щ shch ъ _ ы y ь _ э e ю yu я ya ' +
    'α a β v γ g δ d ε e ζ z η i θ th ι i κ k λ l μ m ν n ξ x ο o π p ρ r σ s ς s τ t υ y φ f χ ch ψ ps ω o'
  )
    .split(' ')
    .reduce<[string, string][]>((pairs, part, at, all) => {
      if (at % 2 === 0) pairs.push([part, all[at + 1]!.replace('_', '')]);
      return pairs;
    }, []),
);

const groups: [RegExp, string][] = [
  [/[иы]й(?!\p{L})/gu, 'y'],
  [/ия(?!\p{L})/gu, 'ia'],
  [/ου/g, 'ou'],
  [/([αεη])υ(?=[αεηιουωβγδζλμνρ])/g, '$1v'],
  [/([αεη])υ/g, '$1f'],
  [/γγ/g, 'ng'],
  [/(?<!\p{L})μπ/gu, 'b'],
  [/(?<!\p{L})ντ/gu, 'd'],
];

const hasOtherLetters = /[\u0370-\u04ff]/;

/** Cyrillic and Greek names in the letters that other systems have: Иван Петров is Ivan Petrov. */
export function inLatinLetters(lower: string): string {
  if (!hasOtherLetters.test(lower)) return lower;
  // The accents of Greek only tell how it is spoken; those of Cyrillic make other letters.
  const plain = lower
    .normalize('NFC')
    .replace(/[\u0370-\u03ff\u1f00-\u1fff]/g, (letter) => letter.normalize('NFD').replace(/\p{M}/gu, ''));
  const grouped = groups.reduce((text, [group, latin]) => text.replace(group, latin), plain);
  return grouped.replace(/[\u0370-\u04ff]/g, (letter) => letters.get(letter) ?? letter);
}

const consonants = new Map(
  'ب b ت t ث th ج j ح h خ kh د d ذ dh ر r ز z س s ش sh ص s ض d ط t ظ z غ gh ف f ق k ك k ک k گ g ل l م m ن n ه h پ p چ ch ژ zh'
    .split(' ')
    .flatMap((letter, at, all) => (at % 2 === 0 ? [[letter, all[at + 1]!] as const] : [])),
);

export function isArabic(word: string): boolean {
  const letter = word.charCodeAt(0);
  return letter >= 0x0600 && letter < 0x0700;
}

/** Arabic leaves out most vowels, and everybody fills them in in another way: محمد is Mohammed and Muhamad. */
function consonantsOf(word: string): string {
  const latin = isArabic(word)
    ? Array.from(word, (letter) => consonants.get(letter) ?? '').join('')
    : word.replaceAll('q', 'k').replace(/[aeiouyw]+/g, '');
  return latin.replace(/(.)\1+/g, '$1').replace(/h$/, '');
}

/** Undefined: both words are in the same script, and may differ in a typing error. A Chinese letter is a word. */
export function haveSameSound(a: string, b: string): boolean | undefined {
  // Nearly all are Latin.
  if (a < ARABIC && b < ARABIC) return undefined;
  if (isArabic(a) !== isArabic(b)) {
    const [own, other] = [consonantsOf(a), consonantsOf(b)];
    // Of Ali, a single one is left.
    return own === other && (own.length > 1 || Math.max(a.length, b.length) < 4);
  }
  if (isChinese(a) !== isChinese(b)) return isChinese(a) ? asPinyin(a) === b : asPinyin(b) === a;
  return isChinese(a) ? false : undefined;
}

const ARABIC = '\u0600';

const EAST_ASIAN = '\u3000';

/** A. is short for Anna; 伟 is a whole name. */
export const isInitial = (name: string) => name.length === 1 && name > '9' && name < EAST_ASIAN;
