import { useEffect, useEffectEvent, useRef } from 'react';
import { useLatestCallback } from './use-latest-callback.ts';
import { useWorkspaceTab } from './workspace-tab.ts';

/**
 * Gives a function that calls back at once or, in a hidden tab, when that is shown again: once, however often it was
 * called meanwhile. `isOnHold` puts it off as well.
 */
export function useWhenInView(callback: () => void, { isOnHold = false }: { isOnHold?: boolean } = {}): () => void {
  const isInView = useWorkspaceTab()?.active ?? true;
  const isFollowing = isInView && !isOnHold;
  const isWaiting = useRef(false);
  const call = useEffectEvent(callback);
  useEffect(() => {
    if (!isFollowing || !isWaiting.current) return;
    isWaiting.current = false;
    call();
  }, [isFollowing]);
  return useLatestCallback(() => {
    if (isFollowing) callback();
    else isWaiting.current = true;
  });
}
