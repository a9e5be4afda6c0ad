import anyAscii from 'any-ascii';
import { inLatinLetters } from './latin-letters.ts';

const onlyPlain = /^[a-z0-9]+(?: [a-z0-9]+)*$/;
const onlyAscii = /^[\0-\x7f]*$/;
/** Typed for each other all over the Arabic world. */
const sameInArabic: Record<string, string> = { ى: 'ي', ی: 'ي', ة: 'ه', ہ: 'ه', ک: 'ك' };

/** In South and East Asia, marks are vowels and voiced letters: सीता is no सुता. Only the dot below is often left out. */
const accents = /(?![\u0900-\u093b\u093d-\u1aaf\u3099\u309a])\p{M}/gu;

/** Lower case, without accents, all but letters and digits turned to single blanks. */
export function plainText(text: string): string {
  const lower = text.toLowerCase();
  // Most values are plain by now, and the rest of the way is long.
  if (onlyPlain.test(lower)) return lower;
  if (onlyAscii.test(lower)) return lower.replace(/[^a-z0-9]+/g, ' ').trim();
  return (
    inLatinLetters(lower)
      .replace(/[ßøæœłđðþı]/g, anyAscii)
      .replace(/[ىیةہک]/g, (letter) => sameInArabic[letter]!)
      // It only stretches Arabic words.
      .replaceAll('\u0640', '')
      // Also the wide letters of East Asian keyboards and the joined ones of typesetters.
      .normalize('NFKD')
      .replace(accents, '')
      // Korean syllables come apart above.
      .normalize('NFC')
      .replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
      .trim()
  );
}

/**
 * Plain text in which Müller and Mueller are the same. After another vowel the e stays: Bauer is no Baur,
 * and after a q: Queen is no Quen.
 */
export function fold(text: string): string {
  return plainText(text.toLowerCase().replace(/(?<![aeiouq])([aou])e/g, '$1'));
}

const umlauts: Record<string, string> = { ä: 'ae', ö: 'oe', ü: 'ue', ø: 'oe', å: 'aa' };

/** The ways in which people write a name with an umlaut where there is none on the keyboard: Müller, Muller, Mueller. */
export function spellings(name: string): string[] {
  const plain = plainText(name);
  if (plain === '') return [];
  if (onlyAscii.test(name)) return [plain];
  const written = plainText(
    name
      .normalize('NFC')
      .toLowerCase()
      .replace(/[äöüøå]/g, (letter) => umlauts[letter]!),
  );
  return written === plain ? [plain] : [plain, written];
}
