const OPENERS = '{[(';
const CLOSERS = '}])';

/** From the place of each opening bracket to the place of the one that closes it. */
export type BracketPairs = ReadonlyMap<number, number>;

/** Also of a text that is still being typed: what pairs up is paired. */
export function bracketPairs(text: string): BracketPairs {
  const pairs = new Map<number, number>();
  const open: number[] = [];
  let at = 0;
  // By hand: an answer may have millions of characters, and a pattern takes four times as long on its first one.
  while (at < text.length) {
    const char = text[at]!;
    if (char === '"') at = stringEnd(text, at);
    else if (char === '#') at = lineEnd(text, at);
    else {
      if (char === '{' || char === '[' || char === '(') open.push(at);
      else if (char === '}' || char === ']' || char === ')') {
        const innermost = open.at(-1);
        if (innermost !== undefined && OPENERS.indexOf(text[innermost]!) === CLOSERS.indexOf(char)) {
          open.pop();
          pairs.set(innermost, at);
        }
      }
      at++;
    }
  }
  return pairs;
}

function lineEnd(text: string, from: number): number {
  const end = text.indexOf('\n', from);
  return end < 0 ? text.length : end;
}

/** Where the string that begins here is over. One that nothing closes ends with its line, a block string nowhere. */
function stringEnd(text: string, from: number): number {
  if (text.startsWith('"""', from)) {
    const end = text.indexOf('"""', from + 3);
    return end < 0 ? text.length : end + 3;
  }
  for (let at = from + 1; at < text.length; at++) {
    const char = text[at];
    if (char === '"') return at + 1;
    if (char === '\n') return at;
    if (char === '\\' && text[at + 1] !== '\n') at++; // takes what follows along
  }
  return text.length;
}

/** What stands at a block's own level; all else is itself. */
type Token = 'value' | 'block' | 'spread' | 'variable' | 'on' | 'name' | (string & {});

const WORD = /[A-Za-z_$]\w*/y;
const NUMBER = /-?\d[\w.+-]*/y;

function* tokensOfBlock(text: string, from: number, to: number, pairs: BracketPairs): Generator<Token> {
  const read = (pattern: RegExp, at: number) => {
    pattern.lastIndex = at;
    return pattern.exec(text)?.[0];
  };
  let at = from;
  while (at < to) {
    const char = text[at]!;
    const word = read(WORD, at);
    const number = word === undefined ? read(NUMBER, at) : undefined;
    if (word !== undefined) {
      yield word.startsWith('$') ? 'variable' : word === 'on' ? 'on' : 'name';
      at += word.length;
    } else if (number !== undefined || char === '-') {
      yield 'value';
      at += number?.length ?? 1;
    } else if (char === '"') {
      yield 'value';
      at = stringEnd(text, at);
    } else if (char === '#') {
      at = lineEnd(text, at);
    } else if (OPENERS.includes(char)) {
      yield 'block';
      at = (pairs.get(at) ?? to) + 1;
    } else if (text.startsWith('...', at)) {
      yield 'spread';
      at += 3;
    } else {
      if (char.trim() !== '') yield char;
      at++;
    }
  }
}

/** After these stands the rest of an entry: a field's value or type, a directive's name, a default, a fragment's name. */
const GOES_ON = new Set<Token | undefined>([':', '@', '=', 'spread']);
const COUNTED = new Set<Token>(['name', 'on', 'value', 'variable', 'spread']);

/** How many entries a block has at its own level, and what its first one is. */
export function countEntries(
  text: string,
  opener: number,
  closer: number,
  pairs: BracketPairs,
): { count: number; first: Token | null } {
  let count = 0;
  let first: Token | null = null;
  let last: Token | undefined;
  let beforeLast: Token | undefined;
  for (const token of tokensOfBlock(text, opener + 1, closer, pairs)) {
    first ??= token;
    const isTypeCondition = last === 'on' && beforeLast === 'spread';
    // Elsewhere a block belongs to the entry before it: its arguments, or what is selected of it.
    const isEntry = token === 'block' ? last === undefined || last === ',' : COUNTED.has(token);
    if (isEntry && !GOES_ON.has(last) && !isTypeCondition) count++;
    beforeLast = last;
    last = token;
  }
  return { count, first };
}
