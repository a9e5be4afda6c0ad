const NARROW = /[iljtfr.,:;'|!()[\] ]/;
const WIDE = /[MWmw@%…]/;
const CAPITAL = /[A-Z0-9]/;
/** As wide as it is high, in any typeface. */
const SQUARE = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Extended_Pictographic}]/u;
/** Accents over the letter before, and what joins pictures. */
const WITHIN = /[\p{Mn}\u200b-\u200f]/u;

/** In widths of the letter size. Estimated rather too wide than too narrow: measuring would take the browser's layout. */
function widthOf(character: string, isMono: boolean): number {
  if (character > '\u02ff') {
    if (SQUARE.test(character)) return 1;
    if (WITHIN.test(character)) return 0;
  }
  if (isMono) return 0.6;
  if (NARROW.test(character)) return 0.34;
  if (WIDE.test(character)) return 0.92;
  return CAPITAL.test(character) ? 0.7 : 0.58;
}

export interface Letters {
  size: number;
  isMono?: boolean;
}

export function textWidth(text: string, { size, isMono = false }: Letters): number {
  return [...text].reduce((sum, character) => sum + widthOf(character, isMono) * size, 0);
}
