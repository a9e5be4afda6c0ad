import anyAscii from 'any-ascii';
import { rememberTexts } from '../texts.ts';

export function isArabic(word: string): boolean {
  const letter = word.charCodeAt(0);
  return letter >= 0x0600 && letter < 0x0700;
}

/** Those that English, French, German and others write in other ways than one. */
const consonants: Record<string, string> = {
  ث: 'th?|s',
  ج: 'dj|j|g',
  خ: 'kh|ch',
  ذ: 'dh|z|d',
  ژ: 'zh|j',
  س: 's|c',
  ش: 'sh|sch|ch',
  ض: 'dh?|z',
  ظ: 'dh|z',
  غ: 'gh?',
  ف: 'f|ph',
  ق: 'q|k|g|c',
  ك: 'k|c',
};

/** Not written in Arabic: everybody fills them in in another way. In French, the first one may be longer: Mouhamed. */
const short = '[aeiou]?';
const firstShort = '(?:[aeiou]|ou)?';

/** What is written of the vowels, in the middle of a name, at its beginning and at its end. */
const vowels: Record<string, string> = {
  ا: 'aa?|e|ae|ea',
  و: '[aeo]?[ouwv]{1,3}[ae]?',
  ي: '[aeo]?(?:[iy]{1,3}|ee)[ae]?',
  ع: '[aeou]{0,2}',
  ء: '',
};
const firstVowels: Record<string, string> = {
  ا: '[aeiou]|ou',
  و: `(?:[wv]|ou)${short}`,
  ي: `[yij]${firstShort}`,
  ع: '[aeiou]|ou',
};
const lastVowels: Record<string, string> = {
  و: '[ouw]{0,2}',
  ي: '[aei]?[iy]|ee|ie|[ae]',
  ه: '(?:[aeou]|ou)h?|h',
};

const lettersFor = (consonant: string) => consonants[consonant] ?? anyAscii(consonant).replace(/[^a-z]/g, '');

const latinFormsOf = rememberTexts((name: string): RegExp => {
  const letters = [...name.replace(/([^وي])\1+/g, '$1')];
  const last = letters.length - 1;
  const isVowel = (at: number) => letters[at]! in vowels || (at === last && letters[at]! in lastVowels);
  const isArticle = (at: number) => at > 2 && letters[at] === 'ا' && letters[at + 1] === 'ل';
  const forms = letters.map((letter, at) => {
    if (!isVowel(at)) {
      // Abdullah, but Abderrahman
      const consonant = `(?:${lettersFor(letter)})${isArticle(at - 1) && at < last ? '*' : '+'}`;
      if (at === last) return `${consonant}e?`;
      return isVowel(at + 1) ? consonant : `${consonant}${at === 0 ? firstShort : short}`;
    }
    if (at === 0) return `(?:${firstVowels[letter] ?? ''})${at < last && isVowel(1) ? '?' : ''}`;
    if (at === last && letter in lastVowels) return `(?:${lastVowels[letter]})`;
    if (isArticle(at)) return '(?:[aeiu]|ou)';
    // Rabia
    if (letter === 'ع' && at === last - 1 && isVowel(last)) return '[aeiou]{0,2}';
    // Ismael
    return `(?:${vowels[letter]}${letter === 'ي' && isVowel(at - 1) ? '|e' : ''})`;
  });
  return new RegExp(`^${forms.join('')}$`);
});

/** No name is longer, and a row of vowels can be read in millions of ways. */
const MOST_LETTERS = 14;

/** Whether a name can be another one in Latin letters: محمد is Mohammed and Muhamad, but no Mahmoud, and سمير no Samira. */
export const isInLatin = (arabic: string, latin: string): boolean =>
  arabic.length <= MOST_LETTERS && latinFormsOf(arabic).test(latin);

/** محمد may be M. */
export function isInitialInLatin(arabic: string, initial: string): boolean {
  const first = arabic.charAt(0);
  if (first === 'ا' || first === 'ع') return /[aeiou]/.test(initial);
  return lettersFor(first)
    .split('|')
    .some((letters) => letters.startsWith(initial));
}
