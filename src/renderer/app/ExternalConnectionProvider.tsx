import { type ReactNode, useEffect, useMemo, useState } from 'react';
import type { ExternalState } from '../../shared/external-state.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { createRequiredContext } from '../lib/required-context.ts';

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

export function ExternalConnectionProvider({ children }: { children: ReactNode }) {
  const [bridge] = useState(vandrelBridge);
  const [state, setState] = useState<ExternalState>({ status: 'idle' });

  useEffect(() => {
    const stopFollowing = bridge.external.onChanged(setState);
    let isMounted = true;
    bridge.external.getState().then(
      (first) => isMounted && setState(first),
      () => {},
    );
    return () => {
      isMounted = false;
      stopFollowing();
    };
  }, [bridge]);

  const operations = useMemo(
    () => ({
      connect: async (instanceId: string) => void (await bridge.external.connect(instanceId)),
      disconnect: async () => void (await bridge.external.disconnect()),
    }),
    [bridge],
  );
  const value = useMemo(() => ({ state, ...operations }), [state, operations]);
  return <ExternalContextProvider value={value}>{children}</ExternalContextProvider>;
}
