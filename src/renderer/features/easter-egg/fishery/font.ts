/*
 * Writes text with a pixel font of capitals, digits and some signs. Any text first goes through
 * `foldText` or `fitText`, which leave only characters that have a glyph; measuring and drawing
 * expect such folded text. Both advance by a glyph's own width plus the spacing, so what is
 * measured is what gets drawn. Glyphs differ in width, hence a text's width can't be told from its
 * length.
 */
import { type Bitmap, runsOf } from '../pixels.ts';

/** Seven rows each: "#" is ink. */
const GLYPHS = new Map<string, Bitmap>(
  Object.entries({
    A: '.###. #...# #...# ##### #...# #...# #...#',
    B: '####. #...# #...# ####. #...# #...# ####.',
    C: '.###. #...# #.... #.... #.... #...# .###.',
    D: '####. #...# #...# #...# #...# #...# ####.',
    E: '##### #.... #.... ####. #.... #.... #####',
    F: '##### #.... #.... ####. #.... #.... #....',
    G: '.###. #...# #.... #.### #...# #...# .###.',
    H: '#...# #...# #...# ##### #...# #...# #...#',
    I: '### .#. .#. .#. .#. .#. ###',
    J: '..### ...#. ...#. ...#. ...#. #..#. .##..',
    K: '#...# #..#. #.#.. ##... #.#.. #..#. #...#',
    L: '#.... #.... #.... #.... #.... #.... #####',
    M: '#...# ##.## #.#.# #.#.# #...# #...# #...#',
    N: '#...# ##..# ##..# #.#.# #..## #..## #...#',
    O: '.###. #...# #...# #...# #...# #...# .###.',
    P: '####. #...# #...# ####. #.... #.... #....',
    Q: '.###. #...# #...# #...# #.#.# #..#. .##.#',
    R: '####. #...# #...# ####. #.#.. #..#. #...#',
    S: '.#### #.... #.... .###. ....# ....# ####.',
    T: '##### ..#.. ..#.. ..#.. ..#.. ..#.. ..#..',
    U: '#...# #...# #...# #...# #...# #...# .###.',
    V: '#...# #...# #...# #...# #...# .#.#. ..#..',
    W: '#...# #...# #...# #.#.# #.#.# ##.## #...#',
    X: '#...# #...# .#.#. ..#.. .#.#. #...# #...#',
    Y: '#...# #...# .#.#. ..#.. ..#.. ..#.. ..#..',
    Z: '##### ....# ...#. ..#.. .#... #.... #####',
    0: '.###. #...# #..## #.#.# ##..# #...# .###.',
    1: '..#.. .##.. ..#.. ..#.. ..#.. ..#.. .###.',
    2: '.###. #...# ....# ...#. ..#.. .#... #####',
    3: '####. ....# ....# .###. ....# ....# ####.',
    4: '...#. ..##. .#.#. #..#. ##### ...#. ...#.',
    5: '##### #.... ####. ....# ....# #...# .###.',
    6: '.###. #.... #.... ####. #...# #...# .###.',
    7: '##### ....# ...#. ..#.. .#... .#... .#...',
    8: '.###. #...# #...# .###. #...# #...# .###.',
    9: '.###. #...# #...# .#### ....# ....# .###.',
    '?': '.###. #...# ....# ...#. ..#.. ..... ..#..',
    '+': '..... ..#.. ..#.. ##### ..#.. ..#.. .....',
    '/': '....# ....# ...#. ..#.. .#... #.... #....',
    '&': '.##.. #..#. #.#.. .#... #.#.# #..#. .##.#',
    '@': '.###. #...# #.### #.#.# #.### #.... .###.',
    '#': '.#.#. .#.#. ##### .#.#. ##### .#.#. .#.#.',
    '*': '..... ..#.. #.#.# .###. #.#.# ..#.. .....',
    _: '..... ..... ..... ..... ..... ..... #####',
    ' ': '... ... ... ... ... ... ...',
    '"': '#.# #.# ... ... ... ... ...',
    '-': '... ... ... ### ... ... ...',
    ',': '.. .. .. .. .. .# #.',
    '(': '.# #. #. #. #. #. .#',
    ')': '#. .# .# .# .# .# #.',
    '!': '# # # # # . #',
    '.': '. . . . . . #',
    ':': '. . # . # . .',
    "'": '# # . . . . .',
  }).map(([character, rows]) => [character, rows.split(' ')]),
);
/**
 * Also serves unfolded text: a small letter has no glyph and would be drawn as "?".
 */
const FALLBACK = GLYPHS.get('?')!;

/** Columns between two glyphs. */
const SPACING = 1;

const DOTS = '...';

/** Characters that the font spells with its own glyphs. */
const LIGATURES: { readonly [character: string]: string } = {
  ß: 'SS',
  Æ: 'AE',
  Œ: 'OE',
  Ø: 'O',
  Ł: 'L',
  Đ: 'D',
  Þ: 'TH',
  '…': '...',
  '–': '-',
  '—': '-',
  '‘': "'",
  '’': "'",
  '“': '"',
  '”': '"',
};

/** The text in capitals that the font has: without accents, and with "?" for what it can't write. */
export function foldText(text: string): string {
  // Capitals come first, so the tables need no small letters. Splitting by code point makes an
  // emoji one "?" instead of two.
  return Array.from(text.toUpperCase(), (character) => {
    // Looked up before the accents go, since letters such as Ł and Ø don't decompose into a base
    // letter and a mark.
    const spelling = LIGATURES[character];
    if (spelling) return spelling;
    // NFD splits Ü into U and its dots, and the marks are then removed, which leaves the U.
    const bare = character.normalize('NFD').replace(/\p{M}/gu, '');
    if (GLYPHS.has(bare)) return bare;
    // A tab or line break has no glyph, but still separates words.
    return /\s/.test(character) ? ' ' : '?';
  }).join('');
}

const glyphOf = (character: string) => GLYPHS.get(character) ?? FALLBACK;

export function textWidth(folded: string): number {
  // Starts one gap below zero because each glyph adds a gap, though the last has none after it:
  // "A." is -1 + 6 + 2 = 7. Empty text would be -1, so the result is raised to 0.
  let width = -SPACING;
  for (const character of folded) width += glyphOf(character)[0]!.length + SPACING;
  return Math.max(0, width);
}

/** Folded, and cut where it would be wider than that. */
export function fitText(text: string, maxWidth: number): string {
  const folded = foldText(text);
  if (textWidth(folded) <= maxWidth) return folded;
  // The dots' 5 columns are set aside first. Each glyph kept then adds itself and the gap after
  // it.
  let width = textWidth(DOTS);
  let length = 0;
  for (const character of folded) {
    width += glyphOf(character)[0]!.length + SPACING;
    // For INA OST in 36 columns the width runs 9, 15, 21, 25, 31, and the S would make it 37: INA
    // O... remains.
    if (width > maxWidth) break;
    length++;
  }
  // Counting characters suits `slice` here, as folded text has only characters of one code unit. A
  // blank at the cut is dropped, so the dots follow a letter.
  return folded.slice(0, length).trimEnd() + DOTS;
}

/** With a shadow colour, the text throws one to the right and down. */
export function drawText(
  ctx: CanvasRenderingContext2D,
  folded: string,
  x: number,
  y: number,
  color: string,
  shadow?: string,
): void {
  // The shadow goes first so that the text covers it. The inner call gets no shadow and so ends
  // the recursion, but it leaves its colour on the context, which is why `fillStyle` is set only
  // afterwards.
  if (shadow) drawText(ctx, folded, x + 1, y + 1, shadow);
  ctx.fillStyle = color;
  let left = x;
  for (const character of folded) {
    const glyph = glyphOf(character);
    // One rectangle per run of ink in a row, rather than one per pixel.
    for (const run of runsOf(glyph)) ctx.fillRect(left + run.x, y + run.y, run.width, 1);
    left += glyph[0]!.length + SPACING;
  }
}

export function drawTextCentered(
  ctx: CanvasRenderingContext2D,
  folded: string,
  cx: number,
  y: number,
  color: string,
  shadow?: string,
): void {
  // An odd width would start the text on half a pixel and blur it: 37 columns around 50 start at
  // 31.5, rounded to 32. The shadow doesn't count towards the width.
  drawText(ctx, folded, Math.round(cx - textWidth(folded) / 2), y, color, shadow);
}
