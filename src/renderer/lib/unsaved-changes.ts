const pages = new Set<symbol>();

/** For a page whose changes would be lost if it were left now. Returns the way to take it back. */
export function tellUnsavedChanges(): () => void {
  const page = Symbol();
  pages.add(page);
  return () => void pages.delete(page);
}

/** Whether somebody would be asked before the route changes. */
export const hasUnsavedChanges = () => pages.size > 0;
