import type { TFunction } from 'i18next';

/** What a region or an intersection is called, by the letters of its datasets: "A Only", "A ∩ B". */
export function regionLabel(letters: readonly string[], t: TFunction): string {
  if (letters.length === 1) return t('exploration.charts.overlap.regionOnly', { letter: letters[0] });
  return letters.join(' ∩ ');
}
