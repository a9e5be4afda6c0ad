/*
 * Starts the sample import for the active profile when the tab is shown, and displays the run from
 * a shared store. The outer component waits until there are a profile and a use case config, so
 * the inner one can rely on both. The effect only asks for the run: its state lives in sampleRuns
 * under the profile id, where this view reads it and each progress report renders it anew.
 */
import { ArrowRight } from 'lucide-react';
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import type { Profile } from '../../../../../shared/ipc-contracts/profiles.ts';
import type { WorkspaceTab } from '../../../../../shared/ipc-contracts/workspace.ts';
import { getUseCaseConfig, type UseCaseConfig } from '../../../../../shared/use-cases.ts';
import { PageLayout } from '../../../../components/page/PageLayout.tsx';
import { Button } from '../../../../components/ui/Button.tsx';
import { Notice } from '../../../../components/ui/Notice.tsx';
import { Panel } from '../../../../components/ui/Panel.tsx';
import { useBulkWork } from '../../../../connection/use-bulk-work.ts';
import { useVandrel } from '../../../../connection/VandrelStoreProvider.tsx';
import { useStored } from '../../../../lib/keyed-store.ts';
import { useOpenAndShow } from '../../../workspace/use-open-and-show.ts';
import { SampleFileRow } from './SampleFileRow.tsx';
import './SampleImportTabView.css';
import { ensureSampleRun, isSampleRunDone, sampleRuns } from './sample-runs.ts';

/**
 * Narrows the union of tabs to the one kind that carries what this view needs.
 */
type SampleTab = Extract<WorkspaceTab, { kind: 'sample-import' }>;

/** Imports the program's sample files into the active profile, and shows how far it is. */
export function SampleImportTabView({ tab }: { tab: SampleTab }) {
  const { activeProfile } = useVandrel();
  const config = getUseCaseConfig(tab.useCaseId);
  // Renders nothing without an active profile or for a use case that has no config.
  return activeProfile && config ? <SampleImport tab={tab} profile={activeProfile} config={config} /> : null;
}

function SampleImport({ tab, profile, config }: { tab: SampleTab; profile: Profile; config: UseCaseConfig }) {
  const { t } = useTranslation();
  const bulkWork = useBulkWork();
  const openAndShow = useOpenAndShow();
  // Follows the profile: after a switch the view shows the other profile's run.
  const run = useStored(sampleRuns, profile.id);
  // False as long as no files are listed, so the button below can't be used before the run has
  // something to show.
  const isDone = isSampleRunDone(run);
  // May run again when a dependency changes or the tab is opened anew; ensureSampleRun returns
  // early if the run is under way or its files are listed. There is no cleanup, because leaving
  // the tab is not meant to stop the import.
  useEffect(() => {
    void ensureSampleRun({ profileId: profile.id, useCaseId: tab.useCaseId, config, bulkWork });
  }, [profile.id, tab.useCaseId, config, bulkWork]);

  // Opens the data tab and closes this one in a single callback. The run's state is in the store
  // and outlasts the tab.
  const viewDatasets = () =>
    openAndShow(({ openDataTab, closeTabById }) => {
      openDataTab();
      closeTabById(tab.id);
    });
  return (
    <PageLayout
      header={{
        overline: t('batch.sampleImport.overline'),
        title: t('batch.sampleImport.title'),
        description: t('batch.sampleImport.lead'),
      }}
    >
      {run.loadError && <Notice>{run.loadError}</Notice>}
      {run.files.length > 0 && (
        <Panel padding="none">
          <ul className="vr-sample-files">
            {run.files.map((file) => (
              <SampleFileRow key={file.absPath} file={file} />
            ))}
          </ul>
        </Panel>
      )}
      <div className="vr-sample-footer">
        <p>{t(`batch.sampleImport.${isDone ? 'footerDone' : 'footerRunning'}`)}</p>
        <Button size="sm" disabled={!isDone} onClick={viewDatasets}>
          {t('batch.sampleImport.viewDatasets')}
          <ArrowRight aria-hidden />
        </Button>
      </div>
    </PageLayout>
  );
}
