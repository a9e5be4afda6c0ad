/*
 * Decides from the connection, the job that lists the entities and the reading of their overlap
 * what the tab shows: a notice about the connection, the state of the job, a loading text or the
 * panel with diagram and table. The job is on only while the instance is the live connection and
 * once the tab has been in view. Its status goes to useSourceOverlap, whose list key and overlap
 * go on to the panel. The panel can also stand below the job's notice, as long as isListed holds
 * for the overlap.
 */
import { CircleAlert, RefreshCw, TriangleAlert } from 'lucide-react';
import { lazy, Suspense, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DatasetsStatus } from '../../../../shared/external-datasets.ts';
import { sourceQueryField } from '../../../../shared/external-schema/field-roles.ts';
import type { WorkspaceTab } from '../../../../shared/ipc-contracts/workspace.ts';
import { ExternalConnectionNotice } from '../../../components/ExternalConnectionNotice.tsx';
import { Menu } from '../../../components/menu/Menu.tsx';
import { PlaceholderBars } from '../../../components/PlaceholderBars.tsx';
import type { HeaderAction } from '../../../components/page/header-action.ts';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import { RetryButton } from '../../../components/ui/RetryButton.tsx';
import { ViewState } from '../../../components/ui/ViewState.tsx';
import { useActiveConnection } from '../../../connection/active-connection.ts';
import { useWorkspaceTab } from '../../../lib/workspace-tab.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useCountText } from '../../../providers/use-count-text.ts';
import { useDatasetsJob } from './use-datasets-job.ts';
import { isListed, useSourceOverlap } from './use-source-overlap.ts';

/**
 * The module is fetched when the panel is first drawn. React's lazy expects a default export, so
 * the named one is wrapped.
 */
const ExternalDatasetsOverlapPanel = lazy(async () => ({
  default: (await import('./ExternalDatasetsOverlapPanel.tsx')).ExternalDatasetsOverlapPanel,
}));

/** All entities of an external instance, and how its sources overlap in them. */
export function ExternalDatasetsTabView({
  tab: { instanceId },
}: {
  tab: Extract<WorkspaceTab, { kind: 'external-datasets' }>;
}) {
  const { t } = useTranslation();
  const connection = useActiveConnection();
  // The ids are compared because another external instance may be the active one while this tab is
  // open.
  const isLive = connection.kind === 'external' && connection.ready && connection.instance?.instanceId === instanceId;
  const config = isLive ? connection.config : null;
  // A query may take minutes, and costs: a tab that was only opened again with the program asks nothing.
  const isInView = useWorkspaceTab()?.active ?? true;
  // Once true it stays true, so the job isn't switched off when the tab goes to the back. It is
  // set while rendering, and the check of wasInView keeps that from repeating.
  const [wasInView, setWasInView] = useState(isInView);
  if (isInView && !wasInView) setWasInView(true);

  const sourceField = config && sourceQueryField(config);
  // The field is passed on since a change of it has to run the job again: the effect in
  // useDatasetsJob depends on it.
  const { status, refresh } = useDatasetsJob(instanceId, { isOn: isLive && wasInView, sourceField });
  const isReady = isLive && status?.phase === 'ready';
  const { listKey, overlap, isLoading, reload } = useSourceOverlap(instanceId, isLive ? status : undefined);
  const menu = useRefreshMenu(status?.resultTime, refresh);

  return (
    <PageLayout
      header={{
        overline: t('exploration.datasets.kicker'),
        title: t('external.datasets.heading'),
        description: t('external.datasets.description'),
        ...(isReady && { action: menu }),
      }}
    >
      {!isLive && <ExternalConnectionNotice instanceId={instanceId} />}
      {isLive && !isReady && <JobNotice status={status} onRetry={refresh} />}
      {isReady && isLoading && <ViewState kind="loading">{t('exploration.charts.overlap.loading')}</ViewState>}
      {config && !isLoading && (isReady || isListed(overlap)) && (
        <Suspense fallback={<PlaceholderBars />}>
          <ExternalDatasetsOverlapPanel
            listKey={listKey}
            instanceId={instanceId}
            config={config}
            overlap={overlap}
            onReload={reload}
          />
        </Suspense>
      )}
    </PageLayout>
  );
}

function useRefreshMenu(resultTime: string | null | undefined, onRefresh: () => void): HeaderAction {
  const { t } = useTranslation();
  const { formatDateTime } = useFormatters();
  // A time that can't be parsed gives NaN, for which no "as of" text is built.
  const at = Date.parse(resultTime ?? '');
  return {
    kind: 'menu',
    label: t('external.datasets.menuTrigger'),
    info: Number.isNaN(at)
      ? ''
      : t('external.datasets.asOf', { time: formatDateTime(at, { dateStyle: 'medium', timeStyle: 'short' }) }),
    menu: (
      <Menu
        items={[
          {
            label: t('external.datasets.refresh'),
            hint: t('external.datasets.refreshHint'),
            icon: RefreshCw,
            onSelect: onRefresh,
          },
        ]}
      />
    ),
  };
}

/** Why there is no new list, or not yet. */
function JobNotice({ status, onRetry }: { status: DatasetsStatus | undefined; onRetry: () => void }) {
  // onRetry is the job's refresh, which runs with force set to true, unlike the run that starts
  // when the tab comes into view.
  const { t } = useTranslation();
  const countText = useCountText();
  if (status?.phase === 'analytics-disabled') {
    return (
      <ViewState kind="empty" action={<RetryButton onClick={onRetry} />}>
        <TriangleAlert size={16} aria-hidden />
        {t('external.datasets.analyticsDisabled')}
      </ViewState>
    );
  }
  if (status?.phase === 'failed') {
    // A failure without an error or without a code reads as 'unknown'. Every code needs a text
    // under external.datasets.error.
    const { code = 'unknown', detail } = status.error ?? {};
    return (
      <ViewState kind="error" {...(detail && { detail })} action={<RetryButton onClick={onRetry} />}>
        <CircleAlert size={16} aria-hidden />
        {t(`external.datasets.error.${code}`)}
      </ViewState>
    );
  }
  // Also reached without a status, as before the job has told anything: that reads as preparing.
  // Only a download has rows to count, 0 until a number is told.
  return (
    <ViewState kind="loading">
      {status?.phase === 'downloading'
        ? countText('external.datasets.downloading', status.downloadedRows ?? 0)
        : t('external.datasets.preparing')}
    </ViewState>
  );
}
