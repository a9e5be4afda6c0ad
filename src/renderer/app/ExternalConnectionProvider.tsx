/*
 * Shares the state of the external connection together with the operations that open and close it.
 * The state comes from the bridge through `usePushedState`; the operations never touch it
 * themselves.
 */
import { type ReactNode, useMemo } from 'react';
import type { ExternalState } from '../../shared/external-state.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { createRequiredContext } from '../lib/required-context.ts';
import { usePushedState } from '../lib/use-pushed-state.ts';

interface ExternalConnection {
  state: ExternalState;
  /** The outcome arrives as a state. */
  connect(instanceId: string): Promise<void>;
  disconnect(): Promise<void>;
}

const [ExternalContextProvider, useExternalConnection] = createRequiredContext<ExternalConnection>(
  'useExternalConnection',
  'ExternalConnectionProvider',
);

export { useExternalConnection };

const IDLE: ExternalState = { status: 'idle' };

/**
 * Made once for the module, so that the hook gets the same object at each render.
 */
const connectionState = {
  name: 'external connection',
  read: () => vandrelBridge().external.getState(),
  follow: (onChange: (state: ExternalState) => void) => vandrelBridge().external.onChanged(onChange),
};

const operations = {
  // The bridge's answer is dropped, but a rejection still reaches the caller.
  connect: async (instanceId: string) => void (await vandrelBridge().external.connect(instanceId)),
  disconnect: async () => void (await vandrelBridge().external.disconnect()),
};

export function ExternalConnectionProvider({ children }: { children: ReactNode }) {
  const state = usePushedState(connectionState, IDLE);
  // The operations are constants, so the shared value changes with the state alone.
  const value = useMemo(() => ({ state, ...operations }), [state]);
  return <ExternalContextProvider value={value}>{children}</ExternalContextProvider>;
}
