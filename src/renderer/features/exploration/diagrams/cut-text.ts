/** Keeps so many characters at most, the last one "…" where something was cut. */
export function cutText(text: string, length: number): string {
  return text.length > length ? `${text.slice(0, length - 1)}…` : text;
}
