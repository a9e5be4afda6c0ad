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
