/*
 * Holds the pictures of the fishing game as rows of characters with a palette, and draws them
 * pixel by pixel on a canvas. People are typed in by hand and entities are computed from a few
 * numbers; both get their border from outlined. All sprites are built once, when the module loads,
 * and drawSprite can then reuse the runs that runsOf remembers for their rows.
 */
import { type Bitmap, runsOf, type Sprite } from '../pixels.ts';
import { LEGS_TUCKED, RABBIT_BODY, RABBIT_PALETTE } from '../rabbit.ts';
import type { Tier } from './catch.ts';

/**
 * Doubles as a palette key and as the mark outlined puts round people, so both have to stay the
 * same character.
 */
const INK = 'i';

const PEOPLE = {
  [INK]: '#2b2d33',
  h: '#e8c170', // straw hat
  b: '#b5452f', // its band
  r: '#6b3e1f', // hair
  s: '#f2c29b', // skin
  e: '#2b2d33', // eyes
  t: '#d9433a', // shirt
  T: '#a8312b',
  j: '#3f6fb5', // trousers
  J: '#2f558c',
  w: '#5a3414', // boots
};

const ENTITY_PALETTE = {
  R: '#e5302c', // core
  D: '#8e1a17', // outline
  W: '#ffd4d2', // highlight
  P: '#f47f7c', // link
  S: '#ffffff', // record
  G: '#f5c542', // record and highlight of a legendary one
};

/**
 * Reads the first row only, which relies on all rows being equally long. A bitmap without rows is
 * 0 wide.
 */
export const spriteWidth = ({ rows }: Sprite): number => rows[0]?.length ?? 0;
export const spriteHeight = ({ rows }: Sprite): number => rows.length;

export function drawSprite(ctx: CanvasRenderingContext2D, { palette, rows }: Sprite, x: number, y: number): void {
  // Centring often yields half pixels; whole ones keep the picture sharp.
  const [left, top] = [Math.round(x), Math.round(y)];
  // Runs are remembered by the rows array itself, so a sprite must keep its array and not change
  // it. Rows built anew for each frame would be scanned each time.
  for (const run of runsOf(rows)) {
    const color = palette[run.character];
    if (!color) continue;
    ctx.fillStyle = color;
    ctx.fillRect(left + run.x, top + run.y, run.width, 1);
  }
}

/** The bitmap with a border of the mark along its edges, one pixel larger on each side. */
export function outlined(rows: Bitmap, mark: string): Bitmap {
  const width = (rows[0]?.length ?? 0) + 2;
  // Anything beyond the edge reads as transparent, so the new border cells can ask for neighbours
  // that don't exist.
  const at = (x: number, y: number) => rows[y]?.[x] ?? '.';
  return Array.from({ length: rows.length + 2 }, (_, row) =>
    Array.from({ length: width }, (_, column) => {
      const [x, y] = [column - 1, row - 1];
      const own = at(x, y);
      if (own !== '.') return own;
      // Only the four direct neighbours count, so corners stay open: a single "a" becomes ".i.",
      // "iai", ".i." with the mark "i".
      const isEdge = [at(x - 1, y), at(x + 1, y), at(x, y - 1), at(x, y + 1)].some((beside) => beside !== '.');
      return isEdge ? mark : '.';
    }).join(''),
  );
}

interface EntityShape {
  /**
   * Side of the square before the outline adds 2. An odd number puts the centre on a pixel.
   */
  size: number;
  /**
   * Radius of the core in pixels, not counting its middle one.
   */
  core: number;
  /** How many record dots stand round the core. */
  records: number;
  gold?: boolean;
}

/** A core, and its records linked to it all round. */
export function entityRows({ size, core, records, gold = false }: EntityShape): Bitmap {
  const grid = Array.from({ length: size }, () => Array<string>(size).fill('.'));
  const center = (size - 1) / 2;
  const set = (x: number, y: number, mark: string) => {
    const row = grid[Math.floor(y + 0.5)];
    // Rounds to the nearest cell. Columns need the range check because writing past the end would
    // lengthen the row; a row outside the grid is simply undefined.
    const column = Math.floor(x + 0.5);
    if (row && column >= 0 && column < size) row[column] = mark;
  };
  for (let i = 0; i < records; i++) {
    // Starts 36 degrees clockwise from straight up and spreads the records evenly, so a single one
    // sits at the upper right.
    const angle = -Math.PI / 2 + Math.PI / 5 + (i * 2 * Math.PI) / records;
    const setAt = (distance: number, mark: string) =>
      set(center + Math.cos(angle) * distance, center + Math.sin(angle) * distance, mark);
    // Half steps leave no gaps in a slanting link. The record is set after its link, so it stays
    // on top at the end.
    for (let distance = core; distance < center; distance += 0.5) setAt(distance, 'P');
    setAt(center, gold ? 'G' : 'S');
  }
  for (let y = 0; y < size; y++) {
    for (let x = 0; x < size; x++) {
      // The core covers the inner ends of the links, so it has to come after them. The extra half
      // pixel rounds it out: radius 1 gives a full 3 by 3 block, radius 2 a 5 by 5 one without its
      // corners.
      if ((x - center) ** 2 + (y - center) ** 2 <= (core + 0.5) ** 2) set(x, y, 'R');
    }
  }
  // A core of radius 1 has its highlight in the middle, one of radius 2 a pixel up and to the
  // left.
  const highlight = center - Math.max(0, core - 1);
  set(highlight, highlight, gold ? 'G' : 'W');
  return outlined(
    grid.map((row) => row.join('')),
    'D',
  );
}

const entitySprite = (shape: EntityShape): Sprite => ({ palette: ENTITY_PALETTE, rows: entityRows(shape) });

/**
 * With their outlines these are 9, 11, 13 and 15 pixels wide; the card leaves 15 rows, so a larger
 * one would not fit its band.
 */
const TIER_SHAPES: Record<Tier, EntityShape> = {
  calm: { size: 7, core: 1, records: 1 },
  mixed: { size: 9, core: 1, records: 3 },
  dart: { size: 11, core: 2, records: 5 },
  legendary: { size: 13, core: 2, records: 8, gold: true },
};

/** The caught entity: it grows with its tier. */
export const ENTITY_SPRITES: Record<Tier, Sprite> = {
  calm: entitySprite(TIER_SHAPES.calm),
  mixed: entitySprite(TIER_SHAPES.mixed),
  dart: entitySprite(TIER_SHAPES.dart),
  legendary: entitySprite(TIER_SHAPES.legendary),
};

/**
 * On the line all but the legendary tier look alike, so the size of the catch isn't given away
 * before it is landed.
 */
const LINE_RED = entitySprite({ size: 7, core: 1, records: 3 });
const LINE_GOLD = entitySprite({ size: 7, core: 1, records: 3, gold: true });

/** The catch while it is on the line. */
export const lineSprite = (tier: Tier): Sprite => (tier === 'legendary' ? LINE_GOLD : LINE_RED);

const person = (rows: Bitmap): Sprite => ({ palette: PEOPLE, rows: outlined(rows, INK) });

/** Looks at the pond; the hand with the rod is 11 to the right and 10 down. */
export const ANGLER = person([
  '....hhhh....',
  '...hhhhhh...',
  '...bbbbbb...',
  '.hhhhhhhhhh.',
  '..rrsssss...',
  '..rrssses...',
  '..rrssssss..',
  '...rssss....',
  '..Tttttttt..',
  '.Tttttttttss',
  '.TtTtttttts.',
  '.TTttttt....',
  '..Tttttt....',
  '..jjjjjj....',
  '..jjJjjj....',
  '..jj.Jjj....',
  '..jj..jj....',
  '..www.www...',
]);

/** Holds the catch up. */
export const ANGLER_CHEER = person([
  '.ss......ss.',
  '.ss.hhhh.ss.',
  '.tthhhhhhtt.',
  '.ttbbbbbbtt.',
  'hhhhhhhhhhhh',
  '.ttsssssstt.',
  '.ttsessestt.',
  '.tTssssssTt.',
  '..TtsiistT..',
  '..Tttssttt..',
  '...Ttttttt..',
  '...Tttttt...',
  '...Tttttt...',
  '...TTtttt...',
  '...jjjjjj...',
  '...jjJJjj...',
  '...jj..jj...',
  '...jj..jj...',
  '..www..www..',
]);

/**
 * Brings its own ink at top and bottom and isn't outlined, which keeps it 3 by 5 pixels. The
 * drawing offsets in the scene count on that.
 */
export const BOBBER: Sprite = {
  palette: { r: '#e5302c', w: '#ffffff', i: '#2b2d33' },
  rows: ['.i.', 'rrr', 'rrr', 'www', '.i.'],
};
/** What shows of it while something pulls at it. */
export const BOBBER_SUNK: Sprite = { ...BOBBER, rows: BOBBER.rows.slice(0, 3) };

export const BITE_BUBBLE: Sprite = {
  palette: { i: '#2b2d33', w: '#ffffff', r: '#e5302c' },
  rows: outlined(['wwwww', 'wwrww', 'wwrww', 'wwrww', 'wwwww', 'wwrww', 'wwwww', '.www.', '..w..'], INK),
};

/**
 * Already has its outline in the bitmap, so it doesn't go through outlined.
 */
export const RABBIT: Sprite = { palette: RABBIT_PALETTE, rows: [...RABBIT_BODY, ...LEGS_TUCKED] };
