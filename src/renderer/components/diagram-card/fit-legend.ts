/** Between two entries of a legend, and between a description and its legend; the stylesheet has the same. */
export const ENTRY_GAP = 14;
export const DESCRIPTION_GAP = 16;

export type LegendWidths = {
  available: number;
  description: number | null;
  entries: number[];
  /** The text that counts the entries left over. */
  more: number;
};

export type LegendFit = {
  /** The legend has a line of its own under the description. */
  below: boolean;
  shown: number;
};

export function fitLegend({ available, description, entries, more }: LegendWidths): LegendFit {
  if (available <= 0) return { below: false, shown: entries.length };
  const widthOf = (count: number) =>
    entries.slice(0, count).reduce((sum, width) => sum + width, 0) + ENTRY_GAP * Math.max(count - 1, 0);
  const all = widthOf(entries.length);
  if (description === null && all <= available) return { below: false, shown: entries.length };
  if (description !== null) {
    if (description + DESCRIPTION_GAP + all <= available) return { below: false, shown: entries.length };
    if (all <= available) return { below: true, shown: entries.length };
  }
  let shown = Math.max(entries.length - 1, 0);
  while (shown > 0 && widthOf(shown) + ENTRY_GAP + more > available) shown--;
  return { below: description !== null, shown };
}
