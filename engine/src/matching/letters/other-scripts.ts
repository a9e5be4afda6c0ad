import { isArabic, isInitialInLatin, isInLatin } from './arabic-names.ts';
import { asPinyin } from './latin-letters.ts';

const chinese = /^[\u4e00-\u9fff]/;
export const isChinese = (word: string) => chinese.test(word);

/** Undefined: both words are in the same script, and may differ in a typing error. A Chinese letter is a word. */
export function haveSameSound(a: string, b: string): boolean | undefined {
  // Nearly all are Latin.
  if (a < ARABIC && b < ARABIC) return undefined;
  if (isArabic(a) !== isArabic(b)) return isArabic(a) ? isInLatin(a, b) : isInLatin(b, a);
  if (isChinese(a) !== isChinese(b)) return isChinese(a) ? asPinyin(a) === b : asPinyin(b) === a;
  return isChinese(a) ? false : undefined;
}

const ARABIC = '\u0600';

const EAST_ASIAN = '\u3000';

/** A. is short for Anna; 伟 is a whole name. */
export const isInitial = (name: string) => name.length === 1 && name > '9' && name < EAST_ASIAN;

/** Of two names, one of which may be no more than that. */
export function haveSameInitial(a: string, b: string): boolean {
  if (a[0] === b[0]) return true;
  if (a < ARABIC === b < ARABIC) return false;
  const [name, initial] = a < ARABIC ? [b, a] : [a, b];
  return isArabic(name) ? isInitialInLatin(name, initial[0]!) : isChinese(name) && asPinyin(name)[0] === initial[0];
}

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

export const isPinyin = (name: string) => pinyin.test(name);

/** Whether Latin names can be Chinese ones: Wei Wang, but neither Anna Lee nor Wei Berger. */
export const arePinyin = (givenNames: readonly string[], surnames: readonly string[]) =>
  surnames.some((name) => pinyinSurnames.has(name)) && givenNames.some(isPinyin);
