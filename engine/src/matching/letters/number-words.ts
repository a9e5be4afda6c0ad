/** From 0 on; "-" where there is no word, or one that mostly means something else: I, V and X are letters. */
const units = [
  '- one two three four five six seven eight nine ten eleven twelve',
  '- first second third fourth fifth sixth seventh eighth ninth tenth',
  '- eins zwei drei vier funf sechs sieben acht neun zehn elf zwolf',
  '- - ii iii iv - vi vii viii ix - xi xii xiii xiv xv',
];
const tens = ['- - twenty thirty forty fifty sixty seventy eighty ninety', '- - - - fourty'];
const counted = (words: string, step: number) =>
  words.split(' ').map((word, at): [string, string] => [word, String(step * at)]);
const numbers = new Map([
  ...units.flatMap((words) => counted(words, 1)),
  ...tens.flatMap((words) => counted(words, 10)),
]);

/** In digits, if the word is a number: First, 1st and One are 1, and so no typing errors of Two. */
export const inDigits = (word: string): string => numbers.get(word) ?? word.replace(/^(\d+)(?:st|nd|rd|th)$/, '$1');

/** Forty-Four, as 40 and 4. */
export const areOneNumber = (ten: string | undefined, unit: string): ten is string =>
  ten !== undefined && /^[2-9]0$/.test(ten) && /^[1-9]$/.test(unit);
