/** What flows between transformers, and is compared at the end: a set of texts, usually one or none. */
export type Texts = readonly string[];

/** What matching compares of a record: the texts of each resolver of the configuration. */
export type Values = Readonly<Record<string, Texts>>;

export function shareText(a: Texts, b: Texts): boolean {
  for (let i = 0; i < a.length; i++) {
    for (let j = 0; j < b.length; j++) if (a[i] === b[j]) return true;
  }
  return false;
}

export function someFit(a: Texts, b: Texts, areFitting: (text: string, other: string) => boolean): boolean {
  for (let i = 0; i < a.length; i++) {
    for (let j = 0; j < b.length; j++) if (areFitting(a[i]!, b[j]!)) return true;
  }
  return false;
}

/** No name or street has more; comparing takes longer with each letter. */
export const MAX_LETTERS = 100;

/**
 * The same first names, streets and cities come again and again: looking one up takes a fraction of reading it, and all
 * records with it hold the same lists.
 */
export function rememberTexts<Result>(read: (text: string) => Result, most = 10_000): (text: string) => Result {
  const known = new Map<string, Result>();
  return (text) => {
    const result = known.get(text);
    if (result !== undefined) return result;
    const fresh = read(text);
    if (known.size === most) known.clear();
    if (text.length <= MAX_LETTERS) known.set(text, fresh);
    return fresh;
  };
}
