/*
 * Reads the screening lists and the retention days as one query per connection, and changes lists
 * by pinning or deleting them. Both changes run through one wrapper that turns a failure into a
 * message tied to the reading in the cache at that moment. The message is shown only while that
 * reading is the latest, so nothing has to clear it.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { isPinned, type ScreeningList } from '../../../shared/screening-list.ts';
import { useConnectionStorageKey } from '../../connection/active-connection.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ipcErrorMessage } from '../../lib/ipc-error-message.ts';
import { EACH_VISIT } from '../../lib/query-options.ts';
import { track } from '../../lib/track.ts';
import { useWorkspaceTab } from '../../lib/workspace-tab.ts';

/** The lists of the connection, read again whenever the tab is shown. */
export function useScreeningHistory() {
  // Outside a workspace tab the lists count as shown.
  const isActive = useWorkspaceTab()?.active ?? true;
  const queryClient = useQueryClient();
  const queryKey = ['screening-lists', useConnectionStorageKey()];
  const { data, error, refetch, dataUpdatedAt } = useQuery({
    queryKey,
    queryFn: readHistory,
    enabled: isActive,
    ...EACH_VISIT,
  });
  /** Of the lists as they were read then: it is over with the next reading. */
  const [refusal, setRefusal] = useState<{ message: string; of: number | undefined }>();
  // The time is taken from the cache when the change fails, since the value from the render may be
  // out of date by then.
  const attempt = (change: () => Promise<unknown>) =>
    change().catch((failure) =>
      setRefusal({ message: ipcErrorMessage(failure), of: queryClient.getQueryState(queryKey)?.dataUpdatedAt }),
    );

  return {
    lists: data?.lists ?? null,
    keepDays: data?.keepDays ?? null,
    error: refusal?.of === dataUpdatedAt ? refusal.message : error && ipcErrorMessage(error),
    togglePin: (list: ScreeningList) =>
      attempt(async () => {
        const permanent = !isPinned(list);
        track('Screening List Pinned', { permanent: permanent ? 'yes' : 'no' });
        const updated = await vandrelBridge().screeningLists.setPermanent(list.id, permanent);
        // Puts the answer in place of the old list without reading all of them again. This also
        // renews dataUpdatedAt, which ends an earlier refusal.
        queryClient.setQueryData(
          queryKey,
          (shown: typeof data) =>
            shown && { ...shown, lists: shown.lists.map((other) => (other.id === updated.id ? updated : other)) },
        );
      }),
    remove: ({ id }: ScreeningList) =>
      attempt(async () => {
        await vandrelBridge().screeningLists.remove(id);
        track('Screening List Deleted');
        // By default refetch does not reject, so a failed reading shows up as the error of the
        // query and not as a refused deletion.
        await refetch();
      }),
  };
}

async function readHistory() {
  const { screeningLists } = vandrelBridge();
  // If either call fails, the whole reading fails.
  const [lists, keepDays] = await Promise.all([screeningLists.list(), screeningLists.getRetention()]);
  return { lists, keepDays };
}
