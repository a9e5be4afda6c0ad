import { rememberTexts } from '../texts.ts';

/** With 10,000, a search among many records would read most of their words anew. */
const remembering = (read: (word: string) => string) => rememberTexts(read, 20_000);

/** Without what people write in their own ways: Nuristani and Nooristani, Sergej and Sergey, Maier and Meyer. */
export const soundOf = remembering((word) =>
  word
    .toLowerCase()
    // Schroeder, as in fold()
    .replace(/(?<![aeiouq])([aou])e/g, '$1')
    .replaceAll('ph', 'f')
    .replace(/tsch|sch|sh|ch|sz|cz|zh|dzh|z|x/g, 's')
    .replace(/kh|ck|q|c/g, 'k')
    // but Schukowski is Zhukovsky
    .replace(/ow(?=[^aeiouy])(?!sk)/g, 'u')
    .replaceAll('w', 'v')
    .replace(/(?<=.)h/g, '')
    .replace(/oo|ou/g, 'u')
    .replace(/a?[eijy]+/g, 'i')
    .replaceAll('dt', 't')
    .replace(/(.)\1+/g, '$1'),
);

/** One name as its bearers and clerks write it: Jürgen, Juergen and Jurgen, Nikolai and Nikolaj. Lina is no Lena. */
export const writingOf = remembering((word) =>
  word
    .replace(/(?<![aeiouq])([aou])e/g, '$1')
    .replaceAll('ph', 'f')
    .replaceAll('th', 't')
    .replaceAll('w', 'v')
    .replaceAll('x', 'ks')
    .replace(/[jy]/g, 'i')
    .replaceAll('c', 'k')
    .replace(/(.)\1+/g, '$1')
    // Petr, Alexandr
    .replace(/er$/, 'r'),
);

/** What stays of a name on its way through any script: Barack, バラク and باراك are one. */
export const consonantsOf = remembering((word) =>
  word
    .toLowerCase()
    .replace(/ng|m(?=[pb]|dh)/g, 'n')
    .replace(/[csz]h?(?=[eiy])|[tds]?[csz]h|ts|[jszx]/g, 's')
    .replace(/ph|[bfv]/g, 'p')
    .replace(/[kg]h|ck|[cgq]/g, 'k')
    .replace(/th|d/g, 't')
    .replaceAll('r', 'l')
    .replace(/[aeiouywh]+/g, '')
    .replace(/(.)\1+/g, '$1'),
);

/** Some scripts leave them out. */
const vowelsOf = remembering((word) =>
  (word.toLowerCase().match(/[aeiou]+/g) ?? []).join(' ').replaceAll('ee', 'i').replaceAll('u', 'o'),
);

/** Of two words of which one came in another script. */
export function soundAlike(a: string, b: string): boolean {
  const consonants = consonantsOf(a);
  if (consonants !== consonantsOf(b)) return false;
  const [vowels, others] = [vowelsOf(a), vowelsOf(b)];
  if (vowels === '' || others === '') return true;
  // A syllable has its consonants in common with many others.
  if (vowels.includes(' ') || others.includes(' ')) return consonants.length > 1;
  return Array.from(vowels).some((vowel) => others.includes(vowel));
}
