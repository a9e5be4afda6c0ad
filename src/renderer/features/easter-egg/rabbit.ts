/*
 * Holds the rabbit as a palette and bitmaps 15 characters wide: a body of 11 rows, to be put on
 * top of either pair of leg rows, so both poses are equally large.
 */
import type { Bitmap } from './pixels.ts';

export const RABBIT_PALETTE = { o: '#2b2d33', w: '#ffffff', p: '#f4a6b8', e: '#2b2d33' };

export const RABBIT_BODY: Bitmap = [
  '........oo.oo..',
  '.......owpowpo.',
  '.......owpowpo.',
  '.......owpowpo.',
  '.......owwwwwo.',
  '..ooooowwwwwwwo',
  '.owwwwwwwwwewwo',
  'oowwwwwwwwwwwpo',
  'owowwwwwwwwwwo.',
  'oowwwwwwwwwwo..',
  '.owwwwwwwwwwo..',
];

/** Under the body, while it rests. */
export const LEGS_TUCKED: Bitmap = ['..owwwooowwwo..', '...ooo...ooo...'];

/** While it leaps. */
export const LEGS_STRETCHED: Bitmap = ['owwwoooooowwwo.', '.ooo......ooo..'];
