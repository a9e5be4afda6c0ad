/** Nothing for a text that is no JSON. The parser's own error would quote it, and answers may hold tokens. */
export function parsedJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
