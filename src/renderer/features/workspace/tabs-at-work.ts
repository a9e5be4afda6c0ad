type IsAtWork = (tabId: string) => boolean;
const witnesses = new Set<IsAtWork>();

/** For whoever knows of jobs in tabs, or of what was entered there and isn't stored. Returns the way to take it back. */
export function tellTabsAtWork(isAtWork: IsAtWork): () => void {
  witnesses.add(isAtWork);
  return () => void witnesses.delete(isAtWork);
}

/** Whether something would be lost with the tab. */
export const isTabAtWork: IsAtWork = (tabId) => [...witnesses].some((isAtWork) => isAtWork(tabId));
