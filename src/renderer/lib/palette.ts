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

/** The colour of a rule, a source or a field value: the same in every diagram and on every day. */
export function ruleColor(key: string): string {
  if (key === '') return PALETTE[0];
  let hash = 5381;
  for (let i = 0; i < key.length; i++) hash = (Math.imul(hash, 33) + key.charCodeAt(i)) | 0;
  return PALETTE[(hash >>> 0) % PALETTE.length]!;
}
