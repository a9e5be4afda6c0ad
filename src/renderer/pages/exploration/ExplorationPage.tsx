/*
 * Decides what the exploration route shows, from the connection down to the tabs. An external
 * connection goes straight to the workspace, while a local one must be ready and have its schema;
 * until it is ready, a notice tells its status or that no profile is active. Within the workspace,
 * open tabs come first, then a record named by the route's search, then the start page. The tab
 * strip and the panels share one `activate` action, so a tab is activated the same way from
 * either.
 */
import { Link, useSearch } from '@tanstack/react-router';
import { useTranslation } from 'react-i18next';
import { EdgePanel } from '../../components/EdgePanel.tsx';
import { PlaceholderBars } from '../../components/PlaceholderBars.tsx';
import { PageLayout } from '../../components/page/PageLayout.tsx';
import { Button } from '../../components/ui/Button.tsx';
import { ViewState } from '../../components/ui/ViewState.tsx';
import {
  type ActiveConnection,
  useActiveConnection,
  useConnectionSchemaConfig,
} from '../../connection/active-connection.ts';
import { useVandrel } from '../../connection/VandrelStoreProvider.tsx';
import { useAutoHideUI } from '../../providers/AutoHideUIProvider.tsx';
import './ExplorationPage.css';
import { useRouteEntity } from '../../features/exploration/use-route-entity.ts';
import { WorkspaceEmptyState } from '../../features/exploration/WorkspaceEmptyState.tsx';
import { useExplorationWorkspace } from '../../features/workspace/ExplorationWorkspaceProvider.tsx';
import { WorkspaceTabStrip } from '../../features/workspace/TabStrip/WorkspaceTabStrip.tsx';
import { useOpenAndShow } from '../../features/workspace/use-open-and-show.ts';
import { useTabActions } from '../../features/workspace/use-tab-actions.ts';
import { TabPanels } from './TabPanels.tsx';

/** The workspace's tabs, each with its panel; before the first tab, the start page of the search. */
export function ExplorationPage() {
  const connection = useActiveConnection();
  const schema = useConnectionSchemaConfig();
  if (connection.kind !== 'external' && !(connection.kind === 'local' && connection.ready)) {
    return <NotReady connection={connection} />;
  }
  // A local engine can be ready before its schema is there: nothing is drawn for that time. An
  // external connection doesn't wait for one.
  return connection.kind === 'external' || schema ? <Workspace /> : null;
}

/**
 * A status without an entry here reads as `statusWaiting`.
 */
const STATUS_TEXTS: Partial<Record<string, string>> = {
  idle: 'statusIdle',
  starting: 'statusStarting',
  stopping: 'statusStopping',
  failed: 'statusFailed',
};

function NotReady({ connection }: { connection: Exclude<ActiveConnection, { kind: 'external' }> }) {
  const { t } = useTranslation();
  const { activateProfile } = useVandrel();
  // A failed start is only logged here: the text and the retry button follow `runtime.status`, not
  // this promise.
  const start = (profileId: string) =>
    activateProfile(profileId).catch((error) => console.error('[exploration] could not start the engine', error));
  if (connection.kind === 'local') {
    const { runtime } = connection;
    // An engine that fails after it was ready reads as `statusStopped`; one that fails with
    // `wasReady` false gets `statusFailed` from the table. Both offer the retry.
    const hasStopped = runtime.status === 'failed' && runtime.wasReady;
    const text = hasStopped ? 'statusStopped' : (STATUS_TEXTS[runtime.status] ?? 'statusWaiting');
    const retry = runtime.status === 'failed' && (
      <Button variant="outline" size="sm" onClick={() => start(connection.profile.id)}>
        {t('status.portConflict.retry')}
      </Button>
    );
    return (
      <ViewState kind="empty" action={retry}>
        {t(`exploration.page.${text}`)}
      </ViewState>
    );
  }
  const manageProfiles = (
    <Button variant="outline" size="sm" asChild>
      <Link to="/profiles">{t('exploration.page.manageProfiles')}</Link>
    </Button>
  );
  return (
    <ViewState kind="empty" action={manageProfiles}>
      {t('exploration.page.noActiveProfile')}
    </ViewState>
  );
}

function Workspace() {
  const { tabs } = useExplorationWorkspace();
  const { enabled: hidesStrip } = useAutoHideUI();
  const actions = useTabActions();
  const record = useRouteEntity(useSearch({ from: '/exploration' }));
  // The route's record matters here only while no tab is open: with one tab or more, neither its
  // loading state nor its error replaces the panels.
  if (tabs.length === 0) return record ? <ResolvingRecord error={record.error} /> : <StartPage />;

  const strip = <WorkspaceTabStrip onActivate={actions.activate} onClose={actions.close} />;
  return (
    <div className="vr-workspace">
      {hidesStrip ? <EdgePanel edge="top">{strip}</EdgePanel> : strip}
      <TabPanels onActivate={actions.activate} />
    </div>
  );
}

/** The first search opens a tab. */
function StartPage() {
  const openAndShow = useOpenAndShow();
  return (
    <WorkspaceEmptyState
      onSearchChange={({ params, text, label }) => {
        // A change with neither filters nor text opens no tab. One of them is enough: empty
        // `params` with the text "a" open a search tab whose query is "a".
        if (Object.keys(params).length === 0 && text === '') return;
        openAndShow(({ openExploreTab }) => openExploreTab({ params, query: text, label }));
      }}
      onOpenRecent={(entityId) => openAndShow(({ openEntity }) => openEntity(entityId, 'recent'))}
    />
  );
}

function ResolvingRecord({ error }: { error: { message: string } | null }) {
  const { t } = useTranslation();
  return (
    <PageLayout
      header={{
        overline: t('exploration.page.kickerLoading'),
        title: t('exploration.page.resolving'),
        description: t('exploration.page.resolvingRecordToEntity'),
      }}
    >
      {error ? (
        <ViewState kind="error">{t('exploration.page.failedResolveRecord', { message: error.message })}</ViewState>
      ) : (
        <PlaceholderBars />
      )}
    </PageLayout>
  );
}
