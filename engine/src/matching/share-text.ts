/**
 * Whether two lists share an identical text; an empty list shares none.
 */
export function shareText(a: readonly string[], b: readonly string[]): boolean {
  for (let i = 0; i < a.length; i++) {
    for (let j = 0; j < b.length; j++) if (a[i] === b[j]) return true;
  }
  return false;
}
