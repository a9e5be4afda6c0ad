import { createContext, useContext } from 'react';

/** The workspace tab that a page stands in. */
export type WorkspaceTabHandle = {
  /** Whether it is the one shown. */
  active: boolean;
  activate: () => void;
  /** Has the guard asked before the tab closes: it answers whether it may. Returns the way to take it back. */
  guardClose: (guard: () => Promise<boolean>) => () => void;
};

export const WorkspaceTabContext = createContext<WorkspaceTabHandle | null>(null);
export const WorkspaceTabProvider = WorkspaceTabContext.Provider;

/** Null on a page that has a route of its own. */
export function useWorkspaceTab(): WorkspaceTabHandle | null {
  return useContext(WorkspaceTabContext);
}
