import { setImmediate as nextTurn } from 'node:timers/promises';

/** Parsed in a millisecond or two. */
const PART_LENGTH = 100_000;

/**
 * Parses a long JSON list or map a part at a time, each part a list or map of some of its members. The process answers
 * others in between, where a whole file of a profile would hold it up for a second.
 */
export async function* jsonParts(text: string): AsyncGenerator<object> {
  const brackets = /^\s*\[/.test(text) ? '[]' : '{}';
  let start = text.indexOf(brackets[0]!) + 1;
  let depth = 0;
  // Strings are stepped over whole: what looks like structure in them is none.
  const tokens = /"(?:[^"\\]|\\.)*"|[[\]{},]/g;
  for (let token = tokens.exec(text); token; token = tokens.exec(text)) {
    const character = token[0];
    if (character === '{' || character === '[') depth++;
    else if (character === '}' || character === ']') depth--;
    else if (character === ',' && depth === 1 && token.index - start >= PART_LENGTH) {
      yield JSON.parse(brackets[0] + text.slice(start, token.index) + brackets[1]);
      start = tokens.lastIndex;
      await nextTurn();
    }
  }
  // With the file's own end, so that one that was cut off is noticed.
  yield JSON.parse(brackets[0] + text.slice(start));
}
