/** Keeps so many characters at most, the last one "…" where something was cut. */
export function cutText(text: string, length: number, kept = length - 1): string {
  return text.length > length ? `${text.slice(0, kept).replace(HALF, '')}…` : text;
}

/** What a cut leaves of a character that takes two places, as an emoji does. */
const HALF = /[\uD800-\uDBFF]$/;
