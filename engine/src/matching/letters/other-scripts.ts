import anyAscii from 'any-ascii';
import { asPinyin } from './latin-letters.ts';

export function isArabic(word: string): boolean {
  const letter = word.charCodeAt(0);
  return letter >= 0x0600 && letter < 0x0700;
}

const chinese = /^[\u4e00-\u9fff]/;
export const isChinese = (word: string) => chinese.test(word);

/** Arabic leaves out most vowels, and everybody fills them in in another way: محمد is Mohammed and Muhamad. */
const consonantsOf = (word: string): string =>
  anyAscii(word)
    .replaceAll('q', 'k')
    .replace(/[aeiouyw'`]+/g, '')
    .replace(/(.)\1+/g, '$1')
    .replace(/h$/, '');

/** Alif and ayn, with which names begin that others begin with a vowel. */
const vowelFirst = /^[\u0622\u0623\u0625\u0627\u0639]/;
/** Behind the first syllable, it is written: محمود is Mahmoud. */
const longVowel = /^[^aeiou]*[aeiou]+[^aeiou]+(?:ou|oo)/;
/** What Arabic does write of the vowels: محمد is no Mahmoud, and أحمد no Hamid. */
const mayHaveVowelsOf = (arabic: string, latin: string) =>
  vowelFirst.test(arabic) === /^[aeiou]/.test(latin) && (!longVowel.test(latin) || arabic.includes('\u0648'));

/** Undefined: both words are in the same script, and may differ in a typing error. A Chinese letter is a word. */
export function haveSameSound(a: string, b: string): boolean | undefined {
  // Nearly all are Latin.
  if (a < ARABIC && b < ARABIC) return undefined;
  if (isArabic(a) !== isArabic(b)) {
    const [own, other] = [consonantsOf(a), consonantsOf(b)];
    // Of Ali, a single one is left.
    if (own !== other || (own.length < 2 && Math.max(a.length, b.length) > 3)) return false;
    return isArabic(a) ? mayHaveVowelsOf(a, b) : mayHaveVowelsOf(b, a);
  }
  if (isChinese(a) !== isChinese(b)) return isChinese(a) ? asPinyin(a) === b : asPinyin(b) === a;
  return isChinese(a) ? false : undefined;
}

const ARABIC = '\u0600';

const EAST_ASIAN = '\u3000';

/** A. is short for Anna; 伟 is a whole name. */
export const isInitial = (name: string) => name.length === 1 && name > '9' && name < EAST_ASIAN;

/** Without tones, all syllables of Chinese, and few others. */
const syllable =
  '(?:[bcdfghj-np-tw-z]|[csz]h)?(?:a(?:i|o|ng?)?|e(?:i|r|ng?)?|o(?:u|ng)?|i(?:an?g?|ao|e|u|ng?|ong)?|u(?:an?g?|ai|o|i|n|e)?)';
const pinyin = new RegExp(`^(?:${syllable}){1,2}$`);
const pinyinSurnames = new Set(
  (
    'wang li zhang liu chen yang huang zhao wu zhou xu sun ma zhu hu guo he lin gao luo zheng liang xie song tang han feng ' +
    'deng cao peng zeng xiao tian dong pan yuan cai jiang yu du ye cheng wei su lu lyu ding ren shen yao cui zhong tan fan ' +
    'jin shi liao dai jia xia qiu fang hou zou xiong meng qin bai yan xue lei hao kong mao shao wan gu lai wen qian'
  ).split(' '),
);

/** Whether Latin names can be Chinese ones: Wei Wang, but neither Anna Lee nor Wei Berger. */
export const arePinyin = (givenNames: readonly string[], surnames: readonly string[]) =>
  surnames.some((name) => pinyinSurnames.has(name)) && givenNames.some((name) => pinyin.test(name));
