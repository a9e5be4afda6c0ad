/*
 * Leads a tab through an import in three steps, with the current step and its data kept in a store
 * outside the components, by tab id. Choosing a file stores the mapping step, confirming the
 * mapping hands file and columns to the import runner, and the running step draws whatever the run
 * has written to the store. Because the state isn't held by React, the view can be unmounted and
 * come back to the same step. An external instance gets its own texts, schema and closing panel,
 * and no use case for sample data.
 */
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import type { WorkspaceTab } from '../../../../shared/ipc-contracts/workspace.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { ExternalConnectionNotice } from '../../../components/ExternalConnectionNotice.tsx';
import { FileUpload } from '../../../components/FileUpload.tsx';
import type { HeaderAction } from '../../../components/page/header-action.ts';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import { StepTiles } from '../../../components/StepTiles.tsx';
import { Button } from '../../../components/ui/Button.tsx';
import { Panel } from '../../../components/ui/Panel.tsx';
import {
  type ActiveConnection,
  useActiveConnection,
  useConnectionSchemaConfig,
} from '../../../connection/active-connection.ts';
import { useStored } from '../../../lib/keyed-store.ts';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import { useWorkspaceOperations } from '../../workspace/ExplorationWorkspaceProvider.tsx';
import { useOpenAndShow } from '../../workspace/use-open-and-show.ts';
import './BatchImportTabView.css';
import { type ImportRun, importTabs } from './import-run.ts';
import { MappingConfirm } from './mapping-confirm/MappingConfirm.tsx';
import { ImportRunProgress } from './run-progress/ImportRunProgress.tsx';
import { useSampleDataMenu } from './sample-import/use-sample-data-menu.tsx';
import { useImportRunner } from './use-import-runner.ts';

type ImportTab = Extract<WorkspaceTab, { kind: 'batch-import' }>;

/**
 * In the order of the tiles: the index of the stored step marks the current one, so this list and
 * the tile names in ImportSteps must stay in line.
 */
const STEPS = ['upload', 'mapping', 'running'] as const;

/** Brings a file into what is connected: choose it, map its columns, watch it being resolved. */
export function BatchImportTabView({ tab }: { tab: ImportTab }) {
  // The steps are a component of their own so that their hooks run only once there is a config.
  // Without one, just the connection notice is drawn.
  const { t } = useTranslation();
  const config = useConnectionSchemaConfig();
  if (config) return <ImportSteps tab={tab} config={config} />;
  return (
    <PageLayout header={{ overline: t('exploration.batchImport.kicker'), title: t('exploration.batchImport.heading') }}>
      <ExternalConnectionNotice />
    </PageLayout>
  );
}

/**
 * Draws the step that the store has for this tab. Each change of step goes through importTabs,
 * which makes useStored draw again.
 */
function ImportSteps({ tab, config }: { tab: ImportTab; config: SchemaConfig }) {
  const { t } = useTranslation();
  const connection = useActiveConnection();
  const state = useStored(importTabs, tab.id);
  const { updateTab, isTabOpen, isTabLeft } = useWorkspaceOperations();
  const runImport = useImportRunner(tab.id);
  // Replaces the tab's state and doesn't stop a run. One that is still going finds another step or
  // another run id in the store, and its later changes are dropped.
  const startOver = () => importTabs.set(tab.id, { step: 'upload' });
  useEffect(
    () => () => {
      // Unmounting alone is no reason to drop the state, since a run goes on without its view. It
      // is forgotten only when the tab is neither open nor left.
      if (!isTabOpen(tab.id) && !isTabLeft(tab.id)) importTabs.forget(tab.id);
    },
    [tab.id, isTabOpen, isTabLeft],
  );

  const isExternal = connection.kind === 'external';
  const sampleData = useSampleDataMenu(isExternal ? undefined : tab.useCaseId);
  const startOverButton: HeaderAction = {
    kind: 'default',
    buttons: [{ label: t('exploration.batchImport.startOver'), onClick: startOver }],
  };
  // Starting over makes sense only after the first step, so until then its place goes to the
  // sample data. That may be undefined, in which case the header gets no action property at all.
  const action = state.step === 'upload' ? sampleData : startOverButton;
  return (
    <PageLayout
      header={{
        overline: t('exploration.batchImport.kicker'),
        title: t('exploration.batchImport.heading'),
        description: useLead(connection, config),
        ...(action && { action }),
      }}
    >
      <StepTiles
        current={STEPS.indexOf(state.step)}
        steps={['Upload', 'Mapping', 'Running'].map((step) => ({
          label: t(`exploration.batchImport.step${step}Label`),
          description: t(`exploration.batchImport.step${step}Meta`),
        }))}
      />
      <ExternalConnectionNotice />
      {state.step === 'upload' && (
        <FileUpload
          onFile={(file) => {
            // Stored without a mapping, so MappingConfirm begins with its own proposal. Once the
            // user changes something, the mapping is stored beside the file and survives a
            // remount.
            importTabs.set(tab.id, { step: 'mapping', file });
            updateTab(tab.id, { preview: false });
          }}
        />
      )}
      {state.step === 'mapping' && (
        <MappingConfirm
          fileHeader={state.file}
          config={(isExternal && connection.schema?.input) || config}
          external={isExternal}
          initialMapping={state.mapping}
          onMappingChange={(mapping) => importTabs.set(tab.id, { ...state, mapping })}
          onConfirm={(mapping) => runImport(state.file, mapping)}
          onBack={startOver}
        />
      )}
      {state.step === 'running' && <Running run={state.run} />}
      {state.step === 'running' && state.run.isSubmitted && (
        <Submitted tabId={tab.id} isCutOff={state.run.hasFailed} onAnother={startOver} />
      )}
    </PageLayout>
  );
}

/**
 * A hook, although it is called amid the header's properties: that call has to stay unconditional,
 * on each render of ImportSteps.
 */
function useLead(connection: ActiveConnection, config: SchemaConfig): string {
  const { t } = useTranslation();
  const { useCaseNoun } = useUsecaseText(config.id);
  const schema = useCaseNoun(config.label);
  if (connection.kind !== 'external') {
    return t('exploration.batchImport.description', { schema });
  }
  // An empty instance name falls back to the label of the config too, which is why this is not a
  // nullish check.
  return t('exploration.batchImport.externalDescription', { instance: connection.instance?.name || config.label });
}

/**
 * Turns the stored run into what the progress view takes. The run's id is the key, so another run
 * mounts a fresh view and inherits no local state from the one before.
 */
function Running({ run }: { run: ImportRun }) {
  const { id, progress, error, hasFailed, destination, unreadTimes } = run;
  const { phase, ...counts } = progress;
  // Saving is shown as part of finalizing, so the user sees one phase where the run has two.
  const isFinalizing = phase === 'finalizing' || phase === 'saving';
  return (
    <ImportRunProgress
      key={id}
      {...counts}
      phase={isFinalizing ? 'finalizing' : phase}
      error={error}
      hasFailed={hasFailed}
      destination={destination}
      unreadTimes={unreadTimes}
    />
  );
}

/**
 * Shown once the instance has accepted at least one record. A run that was cut off after 4 of 9
 * records gets here as well, with the hint for an incomplete import in place of the one for a
 * finished one.
 */
function Submitted({ tabId, isCutOff, onAnother }: { tabId: string; isCutOff: boolean; onAnother: () => void }) {
  const { t } = useTranslation();
  const openAndShow = useOpenAndShow();
  return (
    <Panel padding="compact">
      <div className="vr-import-submitted">
        <p>{t(`exploration.batchImport.${isCutOff ? 'externalCutOffHint' : 'externalDoneHint'}`)}</p>
        <Button variant="outline" size="sm" onClick={onAnother}>
          {t('exploration.batchImport.importAnother')}
        </Button>
        <Button
          size="sm"
          onClick={() =>
            openAndShow(({ openExploreTab, closeTabById }) => {
              // With the tab closed, the cleanup in ImportSteps can drop its stored state when the
              // view goes away.
              openExploreTab();
              closeTabById(tabId);
            })
          }
        >
          {t('exploration.batchImport.searchInstance')}
        </Button>
      </div>
    </Panel>
  );
}
