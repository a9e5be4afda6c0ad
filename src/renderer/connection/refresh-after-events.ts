import { useQueryClient } from '@tanstack/react-query';
import { useQuietChanges } from './use-quiet-changes.ts';

const REFRESH_PAUSE_MS = 600;
const LONGEST_WAIT_MS = 2_000;

/** Reads all answers whose keys begin so again after the engine's changes: at once where they are shown. */
export function useRefreshAfterEvents(root: string): void {
  const queryClient = useQueryClient();
  useQuietChanges(REFRESH_PAUSE_MS, () => queryClient.invalidateQueries({ queryKey: [root] }), {
    longestWaitMs: LONGEST_WAIT_MS,
  });
}
