/*
 * Shares the stored auto-hide setting and the operation that changes it. It is read once after
 * mounting.
 */
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { vandrelBridge } from '../lib/bridge.ts';
import { createRequiredContext } from '../lib/required-context.ts';

interface AutoHideUI {
  enabled: boolean;
  setEnabled(enabled: boolean): Promise<void>;
}

const [AutoHideContextProvider, useAutoHideUI] = createRequiredContext<AutoHideUI>(
  'useAutoHideUI',
  'AutoHideUIProvider',
);

export { useAutoHideUI };

/** Whether sidebar and status bar leave the whole window to the page. */
export function AutoHideUIProvider({ children }: { children: ReactNode }) {
  // The fixed layout is shown until the stored value arrives, and it stays when the read fails.
  const [enabled, setStored] = useState(false);

  useEffect(() => {
    let isMounted = true;
    vandrelBridge()
      .autoHideUI.get()
      .then(
        (stored) => isMounted && setStored(stored),
        () => {},
      );
    return () => {
      isMounted = false;
    };
  }, []);

  // Takes over what the bridge answers, not the value asked for. A rejection reaches the caller
  // and leaves the setting as it was.
  const value = useMemo(
    () => ({ enabled, setEnabled: async (next: boolean) => setStored(await vandrelBridge().autoHideUI.set(next)) }),
    [enabled],
  );
  return <AutoHideContextProvider value={value}>{children}</AutoHideContextProvider>;
}
