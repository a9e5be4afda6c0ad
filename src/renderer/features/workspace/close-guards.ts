/** Answers, perhaps after asking the user, whether a tab may close. */
type CloseGuard = () => boolean | Promise<boolean>;

/** The views that want to be asked before their tab closes, by tab id. */
export function closeGuards() {
  const guards = new Map<string, CloseGuard>();
  /** What the user is being asked. */
  const questions = new Map<CloseGuard, Promise<boolean>>();
  return {
    registerCloseGuard(tabId: string, guard: CloseGuard): () => void {
      guards.set(tabId, guard);
      return () => {
        if (guards.get(tabId) === guard) guards.delete(tabId);
      };
    },
    /** Agents may want to close a tab that the user is already asked about: one answer is for all. */
    async confirmCloseTab(tabId: string): Promise<boolean> {
      const guard = guards.get(tabId);
      if (!guard) return true;
      const question = questions.get(guard) ?? Promise.resolve(guard()).finally(() => questions.delete(guard));
      questions.set(guard, question);
      return question;
    },
  };
}
