import { type ReactNode, useMemo } from 'react';
import { vandrelBridge } from '../lib/bridge.ts';
import { createRequiredContext } from '../lib/required-context.ts';
import { useStartPreference } from '../lib/start-preference.ts';

interface AutoHideUI {
  enabled: boolean;
  /** Takes effect at once; rejects and changes nothing when it can't be stored. */
  setEnabled(enabled: boolean): Promise<void>;
}

const [AutoHideContextProvider, useAutoHideUI] = createRequiredContext<AutoHideUI>(
  'useAutoHideUI',
  'AutoHideUIProvider',
);

export { useAutoHideUI };

export const readAutoHide = () => vandrelBridge().autoHideUI.get();

/** Whether sidebar and status bar leave the whole window to the page. */
export function AutoHideUIProvider({ start, children }: { start: boolean | undefined; children: ReactNode }) {
  const [enabled, setStored] = useStartPreference(start, readAutoHide, false);
  const value = useMemo(
    () => ({ enabled, setEnabled: async (next: boolean) => setStored(await vandrelBridge().autoHideUI.set(next)) }),
    [enabled, setStored],
  );
  return <AutoHideContextProvider value={value}>{children}</AutoHideContextProvider>;
}
