/*
 * Takes a file for a new screening and lists the earlier screenings of the connection, which can
 * be opened, pinned or deleted. A chosen file opens a search tab, whose id is the key under which
 * its first step is stored. The history hook joins the query with the changes made to it: pinning
 * patches the cached list, deleting reads it again, and a refused change becomes an error message
 * above the table. Deleting goes through a dialog first.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isPinned, type ScreeningList } from '../../../shared/screening-list.ts';
import { PageLayout } from '../../components/page/PageLayout.tsx';
import { Button } from '../../components/ui/Button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../components/ui/Dialog.tsx';
import { Notice } from '../../components/ui/Notice.tsx';
import { useConnectionStorageKey } from '../../connection/active-connection.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ipcErrorMessage } from '../../lib/ipc-error-message.ts';
import { EACH_VISIT } from '../../lib/query-options.ts';
import { track } from '../../lib/track.ts';
import { useWorkspaceTab } from '../../lib/workspace-tab.ts';
import { useWorkspaceOperations } from '../workspace/ExplorationWorkspaceProvider.tsx';
import { QueryFileUpload } from './QueryFileUpload.tsx';
import { ScreeningHistoryTable } from './ScreeningHistoryTable.tsx';
import { searchTabs } from './search-tabs.ts';

/** Where screenings begin, and where the earlier ones are. */
export function ScreeningTabView() {
  const { t } = useTranslation();
  const { openBatchSearchTab } = useWorkspaceOperations();
  // Its lists are null until they have been read. The table counts as loading only while there is
  // no error either, so a failed read doesn't leave it loading forever.
  const history = useHistory();
  // The list that the dialog asks about; null keeps the dialog closed.
  const [toDelete, setToDelete] = useState<ScreeningList | null>(null);
  return (
    <PageLayout
      header={{ overline: t('screening.kicker'), title: t('screening.heading'), description: t('screening.lead') }}
    >
      <QueryFileUpload
        onFile={(file) => searchTabs.set(openBatchSearchTab({ filePath: file.filePath }), { step: 'new', file })}
      />
      {history.error !== null && <Notice>{history.error}</Notice>}
      <ScreeningHistoryTable
        lists={history.lists}
        keepDays={history.keepDays}
        isLoading={history.lists === null && history.error === null}
        onOpen={({ id, name }, action) => openBatchSearchTab({ list: { id, name, action } })}
        onTogglePin={history.togglePin}
        onDelete={setToDelete}
      />
      <DeleteListDialog
        list={toDelete}
        onClose={() => setToDelete(null)}
        onDelete={async (list) => {
          // Doesn't reject when the deletion is refused, so the dialog closes in that case too and
          // the reason appears in the page's notice.
          await history.remove(list);
          setToDelete(null);
        }}
      />
    </PageLayout>
  );
}

/** The lists of the connection, read again whenever the tab is shown. */
function useHistory() {
  // Outside a workspace tab there is nothing to be hidden by, so the view counts as active.
  const isActive = useWorkspaceTab()?.active ?? true;
  const queryClient = useQueryClient();
  // The storage key keeps the cached lists of one connection apart from those of another.
  const queryKey = ['screening-lists', useConnectionStorageKey()];
  const { data, error, refetch } = useQuery({ queryKey, queryFn: readHistory, enabled: isActive, ...EACH_VISIT });
  // Why the last change failed. It takes precedence over a read error and stays until a change
  // succeeds.
  const [refusal, setRefusal] = useState<string | null>(null);
  // Runs a change and turns its failure into a message, so that callers can await it without a
  // catch of their own.
  const attempt = async (change: () => Promise<unknown>) => {
    try {
      await change();
      setRefusal(null);
    } catch (failure) {
      setRefusal(ipcErrorMessage(failure));
    }
  };

  return {
    lists: data?.lists ?? null,
    keepDays: data?.keepDays ?? null,
    error: refusal ?? (error && ipcErrorMessage(error)),
    togglePin: (list: ScreeningList) =>
      attempt(async () => {
        // The call gets the state to reach, not a request to flip it: a pinned list is sent false.
        const permanent = !isPinned(list);
        track('Screening List Pinned', { permanent: permanent ? 'yes' : 'no' });
        const updated = await vandrelBridge().screeningLists.setPermanent(list.id, permanent);
        // Puts the returned list in the place of the old one, which keeps the order and saves
        // another read. With nothing cached the updater returns undefined, and the cache stays as
        // it is.
        queryClient.setQueryData(
          queryKey,
          (shown: typeof data) =>
            shown && { ...shown, lists: shown.lists.map((other) => (other.id === updated.id ? updated : other)) },
        );
      }),
    remove: ({ id }: ScreeningList) =>
      attempt(async () => {
        // A refusal throws here, so neither the event nor the new read follows.
        await vandrelBridge().screeningLists.remove(id);
        track('Screening List Deleted');
        // Awaited, so the dialog closes after the table has been brought up to date. A failed read
        // doesn't throw here but shows up as the query's error.
        await refetch();
      }),
  };
}

/**
 * Both are asked for at the same time, and if either fails the whole read fails: lists are not
 * shown without their retention.
 */
async function readHistory() {
  const { screeningLists } = vandrelBridge();
  const [lists, keepDays] = await Promise.all([screeningLists.list(), screeningLists.getRetention()]);
  return { lists, keepDays };
}

interface DeleteListDialogProps {
  /** Open while there is one. */
  list: ScreeningList | null;
  onClose: () => void;
  /**
   * Called with the list on confirmation. The dialog doesn't close itself then: the parent does it
   * by passing null.
   */
  onDelete: (list: ScreeningList) => void;
}

/**
 * Opening is up to the parent, so any change that the dialog reports is a wish to close. The
 * delete button checks the list again because it is null once the dialog is closing.
 */
function DeleteListDialog({ list, onClose, onDelete }: DeleteListDialogProps) {
  const { t } = useTranslation();
  return (
    <Dialog open={list !== null} onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t('batchSearch.lists.deleteTitle')}</DialogTitle>
          {list && <DialogDescription>{t('batchSearch.lists.deleteBody', { name: list.name })}</DialogDescription>}
        </DialogHeader>
        <DialogFooter>
          <Button variant="outline" data-safe-choice onClick={onClose}>
            {t('batch.common.cancel')}
          </Button>
          <Button variant="destructive" onClick={() => list && onDelete(list)}>
            {t('batchSearch.lists.delete')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
