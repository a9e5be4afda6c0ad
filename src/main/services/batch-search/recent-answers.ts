const KEPT_MS = 5000;
const MAX_ANSWERS = 500;

/**
 * Gives the same question the same answer for some seconds. Rows that are searched by little more than a country ask the
 * same again and again, and it takes the engine a tenth of a second each time.
 */
export class RecentAnswers<Answer> {
  /** The oldest first. */
  readonly #answers = new Map<string, { answer: Promise<Answer>; askedAt: number }>();

  ask(question: string, find: () => Promise<Answer>): Promise<Answer> {
    const now = performance.now();
    for (const [old, { askedAt }] of this.#answers) {
      if (now - askedAt < KEPT_MS && this.#answers.size < MAX_ANSWERS) break;
      this.#answers.delete(old);
    }
    const known = this.#answers.get(question);
    if (known) return known.answer;
    const answer = find();
    this.#answers.set(question, { answer, askedAt: now });
    // What failed once may work with the next row.
    answer.catch(() => this.#answers.delete(question));
    return answer;
  }
}
