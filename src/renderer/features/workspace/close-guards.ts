/** Answers, perhaps after asking the user, whether a tab may close. */
type CloseGuard = () => boolean | Promise<boolean>;

/** The views that want to be asked before their tab closes, by tab id. */
export function closeGuards() {
  const guards = new Map<string, CloseGuard>();
  return {
    registerCloseGuard(tabId: string, guard: CloseGuard): () => void {
      guards.set(tabId, guard);
      return () => {
        if (guards.get(tabId) === guard) guards.delete(tabId);
      };
    },
    confirmCloseTab: async (tabId: string) => (await guards.get(tabId)?.()) ?? true,
  };
}
