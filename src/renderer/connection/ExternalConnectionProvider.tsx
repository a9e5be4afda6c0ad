import { replaceEqualDeep } from '@tanstack/react-query';
import { type ReactNode, useMemo, useState } from 'react';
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

/**
 * An instance is described only while it is connected. What was read of it stays in view when it goes away and while it
 * is connected again, and can't be shown without its fields. These stay the same object until they change: tables read
 * all their entities anew for other ones.
 */
function useKnownSchema(state: ExternalState): ExternalState {
  const [known, setKnown] = useState(state);
  const isSame = state.instance !== undefined && state.instance.instanceId === known.instance?.instanceId;
  const schema = useMemo(
    () => (isSame && known.schema ? replaceEqualDeep(known.schema, state.schema ?? known.schema) : state.schema),
    [isSame, known, state],
  );
  const shown = useMemo(() => (schema ? { ...state, schema } : state), [state, schema]);
  if (state.schema && shown.schema !== known.schema) setKnown(shown);
  return shown;
}

export function ExternalConnectionProvider({
  start = IDLE,
  children,
}: {
  /** What was known before the first paint. */
  start?: ExternalState | undefined;
  children: ReactNode;
}) {
  const state = useKnownSchema(usePushedState(connectionState, start));
  const value = useMemo(() => ({ state, ...operations }), [state]);
  return <ExternalContextProvider value={value}>{children}</ExternalContextProvider>;
}
