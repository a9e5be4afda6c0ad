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

/** Texts keep their size on screen when a drawing shrinks, so at its narrowest they need so much more room. */
export const MOST_GROWTH = 1.22;

/** How much that is in a drawing of this width on screen, in px; 0 is not known yet. */
export function textGrowth(drawnWidth: number): number {
  return drawnWidth === 0 ? MOST_GROWTH : Math.min(MOST_GROWTH, Math.max(1, 1100 / drawnWidth));
}

/** Above the grid of a matrix, where names stand on end, leaning to the right. */
export const ROOM_ABOVE_GRID = 92 / Math.sin(Math.PI / 3);

export interface TextRoom {
  width: number;
  size: number;
  isMono?: boolean;
}

export function textWidth(text: string, { size, isMono = false }: Omit<TextRoom, 'width'>): number {
  return [...text].reduce((sum, character) => sum + widthOf(character, isMono) * size, 0);
}

/** Cuts a text so that it fits, with "…" in place of the rest. */
export function fitText(text: string, { width, size, isMono = false }: TextRoom): string {
  if (textWidth(text, { size, isMono }) <= width) return text;
  const characters = [...text];
  const room = width - widthOf('…', isMono) * size;
  let used = 0;
  const end = characters.findIndex((character) => {
    used += widthOf(character, isMono) * size;
    return used > room;
  });
  return `${characters.slice(0, end).join('').trimEnd()}…`;
}
