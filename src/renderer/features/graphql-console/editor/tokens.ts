/** One painted range of a text. */
export interface PaintedToken {
  from: number;
  to: number;
  /** One style class, or two with a blank between them. */
  cls: string;
  /** The entity that the text names. */
  eid?: string;
}

/** A quote that nothing closes opens no string. Unrolled, since an answer may hold texts of megabytes. */
const STRING = String.raw`"[^"\\]*(?:\\[^][^"\\]*)*"`;

// The first that matches takes its text, so their order matters.
const GQL_RULES: readonly [cls: string | null, pattern: string][] = [
  ['tok-c', '#.*'],
  ['tok-s', STRING],
  ['tok-var', String.raw`\$[A-Za-z_]\w*`],
  ['tok-n', String.raw`-?\b\d+(?:\.\d+)?\b`],
  ['tok-k', String.raw`\b(?:query|mutation|subscription|fragment|on)\b`],
  ['tok-b', String.raw`\b(?:true|false|null)\b`],
  ['tok-enum', String.raw`\b[A-Z][A-Z0-9_]+\b`],
  ['tok-prop', String.raw`[A-Za-z_]\w*(?=\s*:)`],
  [null, String.raw`[A-Za-z_]\w*`],
  ['tok-p', String.raw`[{}()[\]!=@.,|&]`],
];
const GQL_CLASSES = GQL_RULES.map(([cls]) => cls);
const GQL_RE = new RegExp(GQL_RULES.map(([, pattern]) => `(${pattern})`).join('|'), 'g');

/** Paints queries, and the JSON that is written beside them. */
export function gqlTokens(text: string): PaintedToken[] {
  const tokens: PaintedToken[] = [];
  for (const match of text.matchAll(GQL_RE)) {
    const cls = GQL_CLASSES[match.findIndex((group, at) => at > 0 && group !== undefined) - 1];
    if (cls) tokens.push({ from: match.index, to: match.index + match[0].length, cls });
  }
  return tokens;
}

const JSON_RE = new RegExp(
  String.raw`(${STRING})(\s*:)?|(-?\b\d+(?:\.\d+)?(?:[eE][+-]?\d+)?\b)|(\b(?:true|false|null)\b)|[{}[\],]`,
  'g',
);

/** Paints an answer; texts that equal one of the ids become links. */
export function jsonTokens(text: string, entityIds: ReadonlySet<string> = new Set()): PaintedToken[] {
  const tokens: PaintedToken[] = [];
  for (const match of text.matchAll(JSON_RE)) {
    const [whole, string, colon, number, word] = match;
    const from = match.index;
    const to = from + whole.length;
    if (string === undefined) {
      tokens.push({ from, to, cls: number !== undefined ? 'tok-n' : word !== undefined ? 'tok-b' : 'tok-p' });
    } else if (colon !== undefined) {
      tokens.push(
        { from, to: from + string.length, cls: 'tok-prop' },
        { from: from + string.length, to, cls: 'tok-p' },
      );
    } else {
      const value = string.slice(1, -1);
      tokens.push(entityIds.has(value) ? { from, to, cls: 'tok-s tok-id', eid: value } : { from, to, cls: 'tok-s' });
    }
  }
  return tokens;
}
