/** Between two chips; the stylesheet has the same. */
export const GAP = 6;

/** How many chips stand on a line of this width, with the more-text after them when some are left over. */
export function fitChips(available: number, chips: number[], more: number): number {
  if (available <= 0) return chips.length;
  const widthOf = (count: number) =>
    chips.slice(0, count).reduce((sum, width) => sum + width, 0) +
    GAP * Math.max(count - 1, 0) +
    (count < chips.length ? more + GAP : 0);
  let count = chips.length;
  while (count > 0 && widthOf(count) > available) count--;
  return count;
}
