export const PALETTE = [
  '#e5302c',
  '#2563eb',
  '#16a34a',
  '#d97706',
  '#7c3aed',
  '#0d9488',
  '#db2777',
  '#ca8a04',
  '#0ea5e9',
  '#059669',
] as const;

/** Of groups of records, by their rank; the eighth takes the first colour again. */
export const GROUP_PALETTE = PALETTE.slice(0, 7);
/** Of the records that belong to no group. */
export const UNKNOWN_COLOR = '#94a3b8';

export function groupColor(rank: number): string {
  return GROUP_PALETTE[rank % GROUP_PALETTE.length]!;
}

/** For words in a group's colour, which alone would be too light or too dark to read. */
export function inkOf(color: string): string {
  return color === UNKNOWN_COLOR ? 'var(--vr-fg-muted)' : `color-mix(in srgb, ${color}, var(--vr-fg) 25%)`;
}

/** The colour of a rule, a source or a field value: the same in every diagram and on every day. */
export function ruleColor(key: string): string {
  if (key === '') return PALETTE[0];
  let hash = 5381;
  for (let i = 0; i < key.length; i++) hash = (Math.imul(hash, 33) + key.charCodeAt(i)) | 0;
  return PALETTE[(hash >>> 0) % PALETTE.length]!;
}
