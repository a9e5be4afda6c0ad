import { type Letters, textWidth } from '../../../lib/text-width.ts';

/** Texts keep their size on screen when a drawing shrinks, so at its narrowest they need so much more room. */
export const MOST_GROWTH = 1.22;

/** How much that is in a drawing of this width on screen, in px; 0 is not known yet. */
export function textGrowth(drawnWidth: number): number {
  return drawnWidth === 0 ? MOST_GROWTH : Math.min(MOST_GROWTH, Math.max(1, 1100 / drawnWidth));
}

/** Above the grid of a matrix, where names stand on end, leaning to the right. */
export const ROOM_ABOVE_GRID = 92 / Math.sin(Math.PI / 3);

export interface TextRoom extends Letters {
  width: number;
}

/** Cuts a text so that it fits, with "…" in place of the rest. */
export function fitText(text: string, { width, ...letters }: TextRoom): string {
  if (textWidth(text, letters) <= width) return text;
  const characters = [...text];
  const room = width - textWidth('…', letters);
  let used = 0;
  const end = characters.findIndex((character) => {
    used += textWidth(character, letters);
    return used > room;
  });
  return `${characters.slice(0, end).join('').trimEnd()}…`;
}
