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

export const readExternalState = () => vandrelBridge().external.getState();

const connectionState = {
  name: 'external connection',
  read: readExternalState,
  follow: (onChange: (state: ExternalState) => void) => vandrelBridge().external.onChanged(onChange),
};

const operations = {
  connect: async (instanceId: string) => void (await vandrelBridge().external.connect(instanceId)),
  disconnect: async () => void (await vandrelBridge().external.disconnect()),
};

export function ExternalConnectionProvider({
  start = IDLE,
  children,
}: {
  /** What was known before the first paint. */
  start?: ExternalState | undefined;
  children: ReactNode;
}) {
  const state = usePushedState(connectionState, start);
  const value = useMemo(() => ({ state, ...operations }), [state]);
  return <ExternalContextProvider value={value}>{children}</ExternalContextProvider>;
}
