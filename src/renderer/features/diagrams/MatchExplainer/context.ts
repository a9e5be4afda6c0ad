import { createContext, useContext } from 'react';
import type { MatchConnection } from './match-path.ts';

/** The two records whose connection the user wants explained, and how diagrams let them be chosen. */
export interface MatchExplainerSelection {
  /** In the diagram shown now. */
  enabled: boolean;
  setEnabled: (on: boolean) => void;
  /** A click on a record while it is enabled. */
  selectNode: (recordId: string) => void;
  /** A click on a link while it is enabled, or both sides as the panel changes them. */
  selectEdge: (recordIdA: string | null, recordIdB: string | null) => void;
  selA: string | null;
  selB: string | null;
  connection: MatchConnection | null;
}

/** A diagram that stands by itself explains nothing. */
const MatchExplainerContext = createContext<MatchExplainerSelection>({
  enabled: false,
  setEnabled() {},
  selectNode() {},
  selectEdge() {},
  selA: null,
  selB: null,
  connection: null,
});

export const MatchExplainerProvider = MatchExplainerContext.Provider;

export function useMatchExplainerSelection(): MatchExplainerSelection {
  return useContext(MatchExplainerContext);
}
