import { createContext, useContext } from 'react';

export const InDialogContext = createContext(false);
export const InDialogProvider = InDialogContext.Provider;

/** A frame inside a dialog is one too many: what has its own drops it there. */
export function useInDialog(): boolean {
  return useContext(InDialogContext);
}
