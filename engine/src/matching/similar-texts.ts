import { areTextsSimilar } from './typing-errors.ts';

/**
 * Finds the texts that are one typing error away. An error in one half of a word leaves the other half as it was,
 * so each word is filed under its two halves: that takes a tenth of the memory of filing each form with a letter left out.
 */
export class SimilarTexts {
  readonly #byHalf = new Map<string, string | string[]>();

  add(text: string): void {
    for (const half of halvesOfWords(text)) {
      const found = this.#byHalf.get(half);
      if (found === undefined) this.#byHalf.set(half, text);
      else if (typeof found === 'string') this.#byHalf.set(half, [found, text]);
      else found.push(text);
    }
  }

  remove(text: string): void {
    for (const half of halvesOfWords(text)) {
      const found = this.#byHalf.get(half);
      if (typeof found === 'string' || found?.length === 1) this.#byHalf.delete(half);
      else found?.splice(found.indexOf(text), 1);
    }
  }

  /** The text itself among them, when it is there. */
  find(text: string): Set<string> {
    const word = text.split(' ').reduce((longest, other) => (other.length > longest.length ? other : longest));
    const similar = new Set<string>();
    for (const length of [word.length - 1, word.length, word.length + 1]) {
      for (const half of halves(word, length)) {
        const found = this.#byHalf.get(half) ?? [];
        for (const other of typeof found === 'string' ? [found] : found) {
          if (!similar.has(other) && areTextsSimilar(text, other, {})) similar.add(other);
        }
      }
    }
    return similar;
  }
}

/** The letter or two in the middle stay out: neighbours that changed places there would spoil both halves. */
function halves(word: string, length: number): [string, string] {
  const half = Math.floor((length - 1) / 2);
  return [`${length}<${word.slice(0, half)}`, `${length}>${word.slice(word.length - half)}`];
}

const halvesOfWords = (text: string) => new Set(text.split(' ').flatMap((word) => halves(word, word.length)));
