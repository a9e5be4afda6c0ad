/** Where the typing of a list of words stands. */
export interface Typing {
  text: string;
  word: number;
  isDeleting: boolean;
}

export interface TypingPace {
  typeMs: number;
  deleteMs: number;
  /** How long a whole word stands. */
  holdMs: number;
}

/** What comes next, and when: each word is typed, held and deleted, and after the last one the first begins again. */
export function nextTyping(
  { text, word, isDeleting }: Typing,
  words: readonly string[],
  { typeMs, deleteMs, holdMs }: TypingPace,
): { afterMs: number; typing: Typing } {
  const whole = words[word] ?? '';
  if (!isDeleting && text === whole) return { afterMs: holdMs, typing: { text, word, isDeleting: true } };
  if (isDeleting && text === '') {
    return { afterMs: 0, typing: { text, word: (word + 1) % words.length, isDeleting: false } };
  }
  const length = text.length + (isDeleting ? -1 : 1);
  return { afterMs: isDeleting ? deleteMs : typeMs, typing: { text: whole.slice(0, length), word, isDeleting } };
}
