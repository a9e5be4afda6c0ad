/*
 * Shares the state of program updates with the views, along with the calls to look for one and
 * install it. The state is read and followed through the bridge; the calls go straight there and
 * don't touch the state here.
 */
import { type ReactNode, useMemo } from 'react';
import type { UpdateState } from '../../shared/update-state.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { createRequiredContext } from '../lib/required-context.ts';
import { usePushedState } from '../lib/use-pushed-state.ts';

interface Updates {
  state: UpdateState;
  check(): Promise<void>;
  /** Ends the program, installs the update and starts it again. */
  install(): Promise<void>;
}

const [UpdatesContextProvider, useUpdates] = createRequiredContext<Updates>('useUpdates', 'UpdatesProvider');

export { useUpdates };

const updater = {
  name: 'update state',
  read: () => vandrelBridge().updates.getState(),
  follow: (onChange: (state: UpdateState) => void) => vandrelBridge().updates.onChanged(onChange),
};

/**
 * Stands in until the bridge has told the real state, so views needn't handle a missing one.
 */
const NOT_YET_KNOWN: UpdateState = { status: 'idle', currentVersion: '' };

/**
 * Made once, outside the component: the context value then changes only with `state`.
 */
const operations = {
  check: async () => void (await vandrelBridge().updates.check()),
  install: () => vandrelBridge().updates.install(),
};

export function UpdatesProvider({ children }: { children: ReactNode }) {
  const state = usePushedState(updater, NOT_YET_KNOWN);
  const value = useMemo(() => ({ state, ...operations }), [state]);
  return <UpdatesContextProvider value={value}>{children}</UpdatesContextProvider>;
}
