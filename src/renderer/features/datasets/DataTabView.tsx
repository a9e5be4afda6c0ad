/*
 * Shows the datasets of the active profile for the use case of the tab: an overlap panel when
 * there is at least one dataset, and the list below it. Both sit in one Suspense boundary and get
 * the same datasets from a single hook. Opening a row first ends the preview state of this tab,
 * then opens a tab for the dataset.
 */
import { lazy, Suspense } from 'react';
import { useTranslation } from 'react-i18next';
import type { WorkspaceTab } from '../../../shared/ipc-contracts/workspace.ts';
import { PlaceholderBars } from '../../components/PlaceholderBars.tsx';
import { PageLayout } from '../../components/page/PageLayout.tsx';
import { useVandrel } from '../../connection/VandrelStoreProvider.tsx';
import { useWorkspaceOperations } from '../workspace/ExplorationWorkspaceProvider.tsx';
import { ImportedDatasetsList } from './ImportedDatasetsList.tsx';
import { useDatasets } from './use-datasets.ts';

/**
 * React's lazy needs a module with a default export, so the named one is put in its place.
 */
const DatasetsOverlapPanel = lazy(async () => ({
  default: (await import('./overlap/DatasetsOverlapPanel.tsx')).DatasetsOverlapPanel,
}));

/** The datasets of a local profile. */
export function DataTabView({ tab }: { tab: Extract<WorkspaceTab, { kind: 'data' }> }) {
  const { t } = useTranslation();
  const { activeProfile } = useVandrel();
  const { openBatchTab, updateTab } = useWorkspaceOperations();
  // Hooks must run in the same order on each render, so this one is called before the check for a
  // profile and takes an undefined id.
  const { datasets, isLoading } = useDatasets(activeProfile?.id, tab.useCaseId);
  if (!activeProfile) return null;
  return (
    <PageLayout
      header={{
        overline: t('exploration.datasets.kicker'),
        title: t('exploration.datasets.heading'),
        description: t('exploration.datasets.description'),
      }}
    >
      {isLoading ? (
        <PlaceholderBars />
      ) : (
        // The list waits for the code of what stands above it: it would move away under the pointer.
        <Suspense fallback={<PlaceholderBars />}>
          {datasets.length > 0 && (
            <DatasetsOverlapPanel profileId={activeProfile.id} useCaseId={tab.useCaseId} batches={datasets} />
          )}
          <ImportedDatasetsList
            profile={activeProfile}
            batches={datasets}
            onOpen={({ id, useCaseId, fileName }) => {
              if (tab.preview) updateTab(tab.id, { preview: false });
              openBatchTab(id, { useCaseId, fileName });
            }}
          />
        </Suspense>
      )}
    </PageLayout>
  );
}
