import type { NormalizedContent } from '../../record.ts';
import type { ReferenceLists } from '../reference-lists.ts';
import type { Texts } from '../texts.ts';

export const NONE: Texts = Object.freeze([]);

/** A type of node in the graph of a configuration. Pins are handed over and given back in the order named here. */
export interface TransformerType {
  readonly inputs: readonly string[];
  readonly outputs: readonly string[];
  create(lists: ReferenceLists): Transformer;
}

export interface Transformer {
  run(...inputs: Texts[]): readonly Texts[];
  /** The copy that users read: it keeps accents, and what can't be read stays as given. */
  readable(...inputs: Texts[]): NormalizedContent;
}

const MAX_VALUES = 16;

/** Exports of other systems pack several values into one cell. More than 16 would make one cell slow down everything. */
export function valuesOfCell(texts: Texts): Texts {
  const [text] = texts;
  if (text === undefined || !(text.includes(';') || text.includes('|'))) return texts;
  return text
    .split(/[;|]/)
    .flatMap((part) => part.trim() || [])
    .slice(0, MAX_VALUES);
}

export function distinct(texts: readonly string[]): Texts {
  if (texts.length === 0) return NONE;
  if (texts.length === 1) return texts;
  if (texts.length === 2) return texts[0] === texts[1] ? [texts[0]!] : texts;
  return [...new Set(texts)];
}

/** A record's readable copy and its values are asked for one after the other, and begin with the same reading of its text. */
export function rememberLatest<Result>(
  read: (a: string | undefined, b: string | undefined) => Result,
): (a: string | undefined, b?: string | undefined) => Result {
  let latest: { a: string | undefined; b: string | undefined; result: Result } | undefined;
  return (a, b) => {
    if (latest === undefined || latest.a !== a || latest.b !== b) latest = { a, b, result: read(a, b) };
    return latest.result;
  };
}
