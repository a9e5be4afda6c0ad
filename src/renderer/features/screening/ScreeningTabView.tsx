/*
 * Starts screenings, each in a batch search tab: an uploaded file opens one as a new search, and a
 * list from the history opens one with the chosen action. The history hook supplies the lists and
 * carries out pinning and removal. Deleting takes two steps, as the table only marks a list and
 * the dialog has to confirm it.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ScreeningList } from '../../../shared/screening-list.ts';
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
import { useWorkspaceOperations } from '../workspace/ExplorationWorkspaceProvider.tsx';
import { QueryFileUpload } from './QueryFileUpload.tsx';
import { ScreeningHistoryTable } from './ScreeningHistoryTable.tsx';
import { searchTabs } from './search-tabs.ts';
import { useScreeningHistory } from './use-screening-history.ts';

/** Where screenings begin, and where the earlier ones are. */
export function ScreeningTabView() {
  const { t } = useTranslation();
  const { openBatchSearchTab } = useWorkspaceOperations();
  const history = useScreeningHistory();
  // Holds the list from the click in the table until the dialog is cancelled or the removal is
  // done.
  const [toDelete, setToDelete] = useState<ScreeningList | null>(null);
  // The tab must be opened before its state can be set, since the id that comes back is the key in
  // searchTabs. The table counts as loading only while there are neither lists nor an error, so a
  // failed load ends in a notice and not in endless waiting.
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
          // Awaited, so the dialog stays open until the removal is over.
          await history.remove(list);
          setToDelete(null);
        }}
      />
    </PageLayout>
  );
}

interface DeleteListDialogProps {
  /** Open while there is one. */
  list: ScreeningList | null;
  onClose: () => void;
  onDelete: (list: ScreeningList) => void;
}

/**
 * Stays mounted with or without a list; the list alone opens and closes it.
 */
function DeleteListDialog({ list, onClose, onDelete }: DeleteListDialogProps) {
  const { t } = useTranslation();
  // Every request of the dialog to change its state ends in onClose, the same as the cancel
  // button. The body text and the delete button both check for a list, because the content may be
  // rendered without one.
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
