/** Written in a millisecond or two. */
const PIECE_LENGTH = 100_000;

/** Joins texts to pieces worth a write each; others are served between them. */
export function* inPieces(texts: Iterable<string>): Generator<string> {
  let piece = '';
  for (const text of texts) {
    piece += text;
    if (piece.length < PIECE_LENGTH) continue;
    yield piece;
    piece = '';
  }
  yield piece;
}
