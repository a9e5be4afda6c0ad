/** The records that an entity has from one dataset or source. */
export interface CompositionSegment {
  letter: string;
  count: number;
  /** The place that decides the shade; the letter where there is none. */
  slot?: string | undefined;
  /** What the letter stands for. */
  title?: string | undefined;
}

/** In the order of their letters, "AA" after "Z", and shaded in that order. */
export function compositionOf(parts: readonly Omit<CompositionSegment, 'slot'>[]): CompositionSegment[] {
  return parts
    .toSorted((a, b) => a.letter.length - b.letter.length || a.letter.localeCompare(b.letter))
    .map((part, at) => ({ ...part, slot: String.fromCharCode('A'.charCodeAt(0) + at) }));
}

/** Stands for all segments after the first three. */
export const OTHER = 'other';

export function drawnSegments(segments: readonly CompositionSegment[]): readonly CompositionSegment[] {
  if (segments.length <= 3) return segments;
  const count = segments.slice(3).reduce((sum, segment) => sum + segment.count, 0);
  return [...segments.slice(0, 3), { letter: OTHER, slot: OTHER, count }];
}
