import { createContext, useContext } from 'react';

export type DiagramHeight = {
  /** In whole pixels; null leaves the diagram its own height. */
  height: number | null;
  /** Takes the element that the diagram draws in, as a ref. */
  target: (element: Element | null) => void;
};

const DiagramHeightContext = createContext<DiagramHeight | null>(null);
export const DiagramHeightProvider = DiagramHeightContext.Provider;

/** The height that a diagram's drawing must take; null where the user can't change it. */
export function useDiagramHeight(): DiagramHeight | null {
  return useContext(DiagramHeightContext);
}
