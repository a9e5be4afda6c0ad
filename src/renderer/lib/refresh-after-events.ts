import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { useEntityEvents } from '../app/EntityEventBus.tsx';

/** An import sends events in bursts: what it changes is read again once they pause. */
const REFRESH_PAUSE_MS = 600;

/** Reads all answers whose keys begin so again after the engine's events: at once where they are shown. */
export function useRefreshAfterEvents(root: string): void {
  const queryClient = useQueryClient();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEntityEvents(() => {
    clearTimeout(timer.current);
    timer.current = setTimeout(() => queryClient.invalidateQueries({ queryKey: [root] }), REFRESH_PAUSE_MS);
  });
  useEffect(() => () => clearTimeout(timer.current), []);
}
