/** Where what is dragged out of a row lands: it has passed each neighbour whose centre its own one has passed. */
export function landingPlace(centres: readonly number[], from: number, centre: number): number {
  let to = from;
  while (to > 0 && centre < centres[to - 1]!) to--;
  while (to < centres.length - 1 && centre > centres[to + 1]!) to++;
  return to;
}
