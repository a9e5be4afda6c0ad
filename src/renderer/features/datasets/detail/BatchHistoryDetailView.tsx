/*
 * Loads one dataset and shows its figures, its failed rows and its records, with a menu from which
 * it can be deleted. The query tells three outcomes apart: undefined while nothing has been read,
 * null when the dataset is no longer listed, and otherwise the detail. Changes in the store cause
 * a refetch, except while the dialog for deletion holds an entry. That entry is kept in state of
 * its own, so the dialog goes on with the one that was chosen.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { BatchDetail } from '../../../../shared/batch-detail.ts';
import type { BatchHistoryEntry } from '../../../../shared/ipc-contracts/batches.ts';
import type { RuntimeState } from '../../../../shared/ipc-contracts/profiles.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import { StatTiles } from '../../../components/stat-tiles/StatTiles.tsx';
import { Notice } from '../../../components/ui/Notice.tsx';
import { ViewState } from '../../../components/ui/ViewState.tsx';
import { useQuietChanges } from '../../../connection/use-quiet-changes.ts';
import { useVandrel } from '../../../connection/VandrelStoreProvider.tsx';
import { isImporting } from '../../../datasets/run-batch-import.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { ipcErrorMessage } from '../../../lib/ipc-error-message.ts';
import { EACH_VISIT } from '../../../lib/query-options.ts';
import { datasetTitle } from '../file-title.ts';
import { UnreadTimesText } from '../UnreadTimesText.tsx';
import { BatchRecordsTable } from './BatchRecordsTable.tsx';
import { DeleteDatasetDialog } from './DeleteDatasetDialog.tsx';
import { FailedRows } from './FailedRows.tsx';
import { useBatchHistoryMenu } from './use-batch-history-menu.tsx';
import { useBatchStats } from './use-batch-stats.ts';

const REFRESH_PAUSE_MS = 300;

export interface BatchHistoryDetailViewProps {
  profileId: string;
  batchId: string;
  config: SchemaConfig;
  onDeleted: () => void;
}

/** What became of one import, and the records that are left of it. */
export function BatchHistoryDetailView({ profileId, batchId, config, onDeleted }: BatchHistoryDetailViewProps) {
  const { t } = useTranslation();
  const { runtimeState } = useVandrel();
  const {
    data: detail,
    error,
    isPending,
    refetch,
  } = useQuery({
    queryKey: ['dataset', profileId, batchId],
    // With a gcTime of 0 the detail leaves the cache once no view uses it. Structural sharing is
    // off, so a refetch is not compared deeply with the old records, and its result is a new
    // object each time.
    queryFn: () => readDetail(profileId, batchId),
    ...EACH_VISIT,
    gcTime: 0,
    structuralSharing: false,
  });
  const [toDelete, setToDelete] = useState<BatchHistoryEntry | null>(null);
  // Refetching rests while an entry is up for deletion: the records vanish bit by bit then, and a
  // read in between could replace this view, dialog included, with the one for a missing dataset.
  useQuietChanges(REFRESH_PAUSE_MS, refetch, { isOnHold: toDelete !== null });

  const entry = detail?.entry;
  // The menu and the tiles are hooks and must run before the early returns below, so they have to
  // cope with an entry that isn't there yet.
  const menu = useBatchHistoryMenu({
    uploadedAt: entry?.completedAt ?? 0,
    obstacle: obstacleOf(runtimeState, entry),
    onDelete: () => setToDelete(entry ?? null),
  });
  const tiles = useBatchStats(entry);

  // Null must be checked before the test for a falsy detail, which would otherwise take a deleted
  // dataset for one that is loading or has failed.
  if (detail === null) return <ViewState kind="empty">{t('batch.detail.notFound')}</ViewState>;
  if (!detail || !entry) {
    if (isPending) return <ViewState kind="loading">{t('batch.detail.loading')}</ViewState>;
    // Reached only when there is no data at all. If a later refetch fails, the detail read before
    // is still there and stays on screen.
    return <ViewState kind="error">{ipcErrorMessage(error) || t('batch.detail.loadError')}</ViewState>;
  }
  return (
    <PageLayout
      header={{
        overline: t('batch.detail.pageOverline'),
        title: t('batch.detail.pageTitle', { file: datasetTitle(entry) }),
        meta: [{ value: entry.kind === 'direct' ? t('batch.datasets.directSubmissions') : entry.fileName, mono: true }],
        action: menu,
      }}
    >
      <StatTiles tiles={tiles} />
      <FailedRows entry={entry} />
      {entry.unreadTimes && (
        <Notice>
          <UnreadTimesText {...entry.unreadTimes} />
        </Notice>
      )}
      <BatchRecordsTable detail={detail} config={config} />
      <DeleteDatasetDialog
        profileId={profileId}
        entry={toDelete}
        onClose={() => setToDelete(null)}
        onDeleted={onDeleted}
      />
    </PageLayout>
  );
}

/** Why the dataset can't be deleted now: the key of its text. */
function obstacleOf({ status }: RuntimeState, entry: BatchHistoryEntry | undefined): string | null {
  // The state of the runtime comes first: while it isn't ready, that is the reason given even if
  // the import is still running.
  if (status !== 'ready') return 'batch.datasets.backendRequired';
  return entry && isImporting(entry.id) ? 'batch.datasets.stillImporting' : null;
}

/** Null when the dataset is gone: an agent may have deleted it. */
async function readDetail(profileId: string, batchId: string): Promise<BatchDetail | null> {
  const { batches } = vandrelBridge();
  // The list is asked first, so that a deleted dataset gives null and not whatever loadDetail does
  // with an unknown id. A failure of either call rejects and becomes the error of the query.
  const entries = await batches.list(profileId);
  return entries.some(({ id }) => id === batchId) ? batches.loadDetail(profileId, batchId) : null;
}
