import anyAscii from 'any-ascii';

const onlyAscii = /^[\0-\x7f]*$/;

/** Greek, Cyrillic, Armenian and Georgian: the sound of each letter is written in one way in other languages. */
const alphabets = /[\u0370-\u058f\u10a0-\u10ff\u1f00-\u1fff]/;
/** What several of their letters say together. */
const groups: [RegExp, string][] = [
  [/[иы]й(?!\p{L})/gu, 'y'],
  [/ия(?!\p{L})/gu, 'ia'],
  [/ου|ού|ու/g, 'ou'],
  [/([αεη])[υύ](?=[αεηιουωβγδζλμνρ])/g, '$1v'],
  [/([αεη])[υύ]/g, '$1f'],
  [/γγ/g, 'ng'],
  [/(?<!\p{L})μπ/gu, 'b'],
  [/(?<!\p{L})ντ/gu, 'd'],
];

/** Names in other alphabets as passports write them: Иван Петров is Ivan Petrov. */
export function inLatinLetters(lower: string): string {
  if (!alphabets.test(lower)) return lower;
  const grouped = groups.reduce((text, [group, latin]) => text.replace(group, latin), lower.normalize('NFC'));
  return grouped.replace(new RegExp(alphabets, 'g'), (letter) => anyAscii(letter).replace(/['`]/g, ''));
}

/** Letters that are read in a way of their own where a surname begins with them. */
const surnames = new Map(
  '曾 Zeng 单 Shan 解 Xie 仇 Qiu 区 Ou 查 Zha 翟 Zhai 覃 Qin 缪 Miao 盖 Ge 이 Lee 박 Park 임 Lim 노 Roh 유 Ryu'
    .split(' ')
    .flatMap((letter, at, all) => (at % 2 === 0 ? [[letter, all[at + 1]!] as const] : [])),
);
/** Each syllable of Chinese and Korean with a capital: 王小明 is WangXiaoMing. */
const syllablesOf = (name: string) => anyAscii((surnames.get(name[0]!) ?? name[0]!) + name.slice(1));

/** How passports write a Chinese name: 伟 is wei and 小明 xiaoming. */
export const asPinyin = (name: string): string => syllablesOf(name).toLowerCase();

/** What is read from all other scripts is written in many ways, its vowels most of all. */
const hasOtherSounds =
  /[^\P{L}\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\p{Script=Armenian}\p{Script=Georgian}\p{Script=Han}]/u;
/** 贝拉克·奥巴马: Chinese names have no dot. */
const isForeignInChinese = /\p{Script=Han}[·・‧]/u;

/**
 * The words of a name in Latin letters, whatever alphabet it came in: names are searched for by people who can't type the
 * others. In capitals stands what others may write in many ways.
 */
export function latinWords(text: string): string[] {
  if (text.length > LONGEST) return latinWords(text.slice(0, LONGEST));
  // GeorgSteinfeld; but McDonald and eBay are one word.
  const spaced = /\s/.test(text) ? text : text.replace(/(?<=\p{L}{3}\p{Ll})(?=\p{Lu})/gu, ' ');
  if (onlyAscii.test(spaced)) return split(spaced.toLowerCase());
  return inLatinLetters(spaced.toLowerCase())
    .normalize('NFC')
    .split(/[^\p{L}\p{M}\p{N}'’`´]+/u)
    .flatMap((word) => (onlyAscii.test(word) ? split(word) : transliterate(word, spaced)));
}

/** No name is longer, and comparing takes time with each letter. */
const LONGEST = 300;

const split = (latin: string) =>
  latin
    .replace(/['`"]+/g, '')
    .split(/[^A-Za-z0-9]+/)
    .filter((word) => word !== '');

function transliterate(word: string, name: string): string[] {
  const latin = syllablesOf(word);
  // Without a blank, the first syllable is the surname.
  const syllables = word === name ? latin.replace(/(?=[A-Z])/g, ' ') : latin;
  const isRough = hasOtherSounds.test(word) || isForeignInChinese.test(name);
  return split(isRough ? syllables.toUpperCase() : syllables.toLowerCase());
}
