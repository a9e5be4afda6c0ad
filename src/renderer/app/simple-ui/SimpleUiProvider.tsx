/*
 * Makes one decision and hands the same object to the connecting and landing components and,
 * through the context, to everything below them; outside the provider `useSimpleUi` falls back to
 * `FULL_UI`, the context's default.
 */
import { createContext, type ReactNode, use } from 'react';
import { SimpleUiConnection } from './SimpleUiConnection.tsx';
import { SimpleUiLanding } from './SimpleUiLanding.tsx';
import { FULL_UI, type SimpleUiDecision } from './simple-ui-decision.ts';
import { useDecision } from './use-decision.ts';

const SimpleUiContext = createContext<SimpleUiDecision>(FULL_UI);

export function useSimpleUi(): SimpleUiDecision {
  return use(SimpleUiContext);
}

export function SimpleUiProvider({ children }: { children: ReactNode }) {
  const decision = useDecision();
  return (
    <SimpleUiContext value={decision}>
      <SimpleUiConnection decision={decision} />
      <SimpleUiLanding decision={decision} />
      {children}
    </SimpleUiContext>
  );
}
