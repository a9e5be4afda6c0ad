/** From 0 on; "-" where there is no word, or one that mostly means something else: I, V and X are letters. */
const units = [
  '- one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen',
  '- first second third fourth fifth sixth seventh eighth ninth tenth',
  '- eins zwei drei vier funf sechs sieben acht neun zehn elf zwolf dreizehn vierzehn funfzehn sechzehn siebzehn achtzehn neunzehn',
  '- - ii iii iv - vi vii viii ix - xi xii xiii xiv xv',
];
const germanTens = 'zwanzig dreissig vierzig funfzig sechzig siebzig achtzig neunzig';
const tens = ['- - twenty thirty forty fifty sixty seventy eighty ninety', '- - - - fourty', `- - ${germanTens}`];
const counted = (words: string, step: number) =>
  words.split(' ').map((word, at): [string, string] => [word, String(step * at)]);
const numbers = new Map([
  ...units.flatMap((words) => counted(words, 1)),
  ...tens.flatMap((words) => counted(words, 10)),
  ...counted(`- - ${germanTens}`, 10).flatMap(([ten, tenfold]) =>
    counted('- ein zwei drei vier funf sechs sieben acht neun', 1).map(([unit, single]): [string, string] => [
      `${unit}und${ten}`,
      String(Number(tenfold) + Number(single)),
    ]),
  ),
]);

/** In digits, if the word is a number: First, 1st and One are 1, and so no typing errors of Two. */
export const inDigits = (word: string): string => numbers.get(word) ?? word.replace(/^(\d+)(?:st|nd|rd|th)$/, '$1');

/** Forty-Four, as 40 and 4. */
export const areOneNumber = (ten: string | undefined, unit: string): ten is string =>
  ten !== undefined && /^[2-9]0$/.test(ten) && /^[1-9]$/.test(unit);
