import { isOneTypingError } from '../letters/typing-errors.ts';

/** In fewer letters, another one makes another word. */
const SHORTEST = 4;

/**
 * Finds the words that are one typing error away. An error in one half of a word leaves the other half as it was, so each
 * word is filed under its two halves: that takes a tenth of the memory of filing each form with a letter left out.
 */
export class SimilarWords {
  readonly #byHalf = new Map<string, string | string[]>();

  add(word: string): void {
    for (const half of halves(word, word.length)) {
      const found = this.#byHalf.get(half);
      if (found === undefined) this.#byHalf.set(half, word);
      else if (typeof found === 'string') this.#byHalf.set(half, [found, word]);
      else found.push(word);
    }
  }

  remove(word: string): void {
    for (const half of halves(word, word.length)) {
      const found = this.#byHalf.get(half);
      if (typeof found === 'string' || found?.length === 1) this.#byHalf.delete(half);
      else found?.splice(found.indexOf(word), 1);
    }
  }

  /** Without the word itself. */
  find(word: string): Set<string> {
    const similar = new Set<string>();
    for (const length of [word.length - 1, word.length, word.length + 1]) {
      if (Math.max(length, word.length) < SHORTEST) continue;
      for (const half of halves(word, length)) {
        const found = this.#byHalf.get(half);
        if (found === undefined) continue;
        if (typeof found === 'string') {
          if (isOneTypingError(word, found)) similar.add(found);
        } else for (const other of found) if (isOneTypingError(word, other)) similar.add(other);
      }
    }
    similar.delete(word);
    return similar;
  }
}

/** The letter or two in the middle stay out: neighbours that changed places there would spoil both halves. */
function halves(word: string, length: number): [string, string] {
  const half = Math.floor((length - 1) / 2);
  return [`${length}<${word.slice(0, half)}`, `${length}>${word.slice(word.length - half)}`];
}
