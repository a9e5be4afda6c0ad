/** Rows of equal length; what each character means is for the reader to say. */
export type Bitmap = readonly string[];

/** A character that isn't in the palette, "." by convention, is transparent. */
export interface Sprite {
  readonly palette: { readonly [character: string]: string };
  readonly rows: Bitmap;
}

/** Equal pixels side by side: each run is drawn as one rectangle. */
interface Run {
  readonly character: string;
  readonly x: number;
  readonly y: number;
  readonly width: number;
}

const known = new WeakMap<Bitmap, readonly Run[]>();

export function runsOf(bitmap: Bitmap): readonly Run[] {
  let runs = known.get(bitmap);
  if (!runs) {
    runs = bitmap.flatMap((row, y) =>
      Array.from(row.matchAll(/([^.])\1*/g), ({ 0: { length: width }, 1: character = '', index: x }) => ({
        character,
        x,
        y,
        width,
      })),
    );
    known.set(bitmap, runs);
  }
  return runs;
}
