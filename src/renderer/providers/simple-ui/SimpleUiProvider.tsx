/*
 * Lets `useDecision` run in one place and shares its result through a context, which gives the
 * full interface where no provider stands above.
 */
import { createContext, type ReactNode, use } from 'react';
import { FULL_UI, type SimpleUiDecision } from './simple-ui-decision.ts';
import { useDecision } from './use-decision.ts';

const SimpleUiContext = createContext<SimpleUiDecision>(FULL_UI);

export function useSimpleUi(): SimpleUiDecision {
  return use(SimpleUiContext);
}

export function SimpleUiProvider({ children }: { children: ReactNode }) {
  return <SimpleUiContext value={useDecision()}>{children}</SimpleUiContext>;
}
