import type { ComparedValue } from '../../../shared/value-compare.ts';

/**
 * Whether sides that all hold values have nothing in common: no word of their own that the others share, nor an equal
 * value. The latter covers what has no comparable words, such as a house number or a name in another script.
 */
export function isConflict(sides: ComparedValue[][]): boolean {
  if (sides.length === 0 || sides.some((values) => values.length === 0)) return false;
  if (sides.every((values) => values.some(({ matched }) => matched.length > 0))) return false;
  const [first, ...others] = sides.map((values) => new Set(values.map(({ text }) => plain(text))));
  return ![...first!].some((text) => others.every((values) => values.has(text)));
}

function plain(text: string): string {
  return text.normalize().trim().toLowerCase();
}
