import { useCallback, useEffect, useState } from 'react';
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
import { vandrelBridge } from '../../lib/bridge.ts';
import { ipcErrorMessage } from '../../lib/ipc-error-message.ts';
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
  const history = useHistory();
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
          await history.remove(list);
          setToDelete(null);
        }}
      />
    </PageLayout>
  );
}

/** The lists of the connection, read again whenever the tab is shown. */
function useHistory() {
  const isActive = useWorkspaceTab()?.active ?? true;
  const [lists, setLists] = useState<readonly ScreeningList[] | null>(null);
  const [keepDays, setKeepDays] = useState<number | null>(null);
  const [error, setError] = useState<string | null>(null);

  const load = useCallback(async (isWanted: () => boolean = () => true) => {
    const { screeningLists } = vandrelBridge();
    try {
      const [found, days] = await Promise.all([screeningLists.list(), screeningLists.getRetention()]);
      if (!isWanted()) return;
      setLists(found);
      setKeepDays(days);
      setError(null);
    } catch (failure) {
      if (isWanted()) setError(ipcErrorMessage(failure));
    }
  }, []);
  useEffect(() => {
    if (!isActive) return;
    let isWanted = true;
    void load(() => isWanted);
    return () => {
      isWanted = false;
    };
  }, [isActive, load]);

  return {
    lists,
    keepDays,
    error,
    async togglePin(list: ScreeningList) {
      const permanent = !isPinned(list);
      track('Screening List Pinned', { permanent: permanent ? 'yes' : 'no' });
      try {
        const updated = await vandrelBridge().screeningLists.setPermanent(list.id, permanent);
        setLists((shown) => (shown ?? []).map((other) => (other.id === updated.id ? updated : other)));
      } catch (failure) {
        setError(ipcErrorMessage(failure));
      }
    },
    async remove({ id }: ScreeningList) {
      try {
        await vandrelBridge().screeningLists.remove(id);
        track('Screening List Deleted');
        await load();
      } catch (failure) {
        setError(ipcErrorMessage(failure));
      }
    },
  };
}

interface DeleteListDialogProps {
  /** Open while there is one. */
  list: ScreeningList | null;
  onClose: () => void;
  onDelete: (list: ScreeningList) => void;
}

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
