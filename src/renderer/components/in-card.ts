import { createContext, useContext } from 'react';

const InCardContext = createContext(false);
export const InCardProvider = InCardContext.Provider;

/** A frame inside a card is one too many: what has its own drops it there. */
export function useInCard(): boolean {
  return useContext(InCardContext);
}
