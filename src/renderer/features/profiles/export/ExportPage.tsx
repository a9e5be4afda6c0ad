/*
 * Finds out whether a subject can be exported and shows the matching view. Unless a reason against
 * it is known beforehand, the bridge is asked for a plan. An available plan leads to the options
 * form; otherwise there is a loading state, an error notice, a panel for connecting or the reason.
 * The status and instance of the connection are part of the query key, so connecting from the
 * panel fetches a new plan without any further call.
 */
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { CircleAlert } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { DataExportPlanReason } from '../../../../shared/data-export.ts';
import type { DataExportSubject } from '../../../../shared/ipc-contracts/export.ts';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import { Button } from '../../../components/ui/Button.tsx';
import { Notice } from '../../../components/ui/Notice.tsx';
import { Panel } from '../../../components/ui/Panel.tsx';
import { Spinner } from '../../../components/ui/Spinner.tsx';
import { ViewState } from '../../../components/ui/ViewState.tsx';
import { useExternalConnection } from '../../../connection/ExternalConnectionProvider.tsx';
import { useRefreshAfterEvents } from '../../../connection/refresh-after-events.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { ipcErrorMessage } from '../../../lib/ipc-error-message.ts';
import { ExportOptionsForm } from './ExportOptionsForm.tsx';
import './ExportPage.css';

export interface ExportInfo {
  subject: DataExportSubject;
  name: string;
  /** The instance to connect before anything can be read. */
  connectInstanceId?: string;
  /** Known without asking. */
  blocked?: DataExportPlanReason | undefined;
  /** Records are still coming. */
  isImporting?: boolean;
}

/**
 * Shared by the query and the refresh hook; the two must match for a refresh to reach the plan.
 */
const PLAN_KEY = 'export-plan';

/** To be opened anew for another subject. */
export function ExportPage({ info }: { info: ExportInfo }) {
  const { subject, name, connectInstanceId, blocked, isImporting } = info;
  const { t } = useTranslation();
  const { state } = useExternalConnection();
  // Imports go on meanwhile, and agents delete datasets.
  useRefreshAfterEvents(PLAN_KEY);
  // The previous plan stays as a placeholder while a new one loads, so a change of connection
  // doesn't unmount an open form and lose its input. The same placeholder would carry a plan over
  // to another subject, hence the need to open the page anew.
  const { data: plan, error } = useQuery({
    queryKey: [PLAN_KEY, subject, state.status, state.instance?.instanceId],
    queryFn: () => vandrelBridge().dataExport.plan(subject),
    enabled: !blocked,
    placeholderData: keepPreviousData,
    staleTime: 0,
    gcTime: 0,
    retry: false,
  });

  const header = {
    overline: t('profiles.export.overline'),
    title: t('profiles.export.title', { name }),
    description: t('profiles.export.lead'),
  };
  // An error takes precedence over the import notice. When a refresh fails, the plan fetched
  // before is still there, so the error can stand above a usable form.
  const notice = error ? (
    <Notice>{t('profiles.export.planError', { detail: ipcErrorMessage(error) })}</Notice>
  ) : (
    isImporting && <Notice>{t('profiles.export.importRunning')}</Notice>
  );
  if (!blocked && plan?.available) {
    return (
      <ExportOptionsForm subject={subject} name={name} recordCount={plan.recordCount} header={header} notice={notice} />
    );
  }
  // Undefined while the plan is pending and also after an error, which is why the loading state
  // below checks `error` as well. A reason without its own text gets the 'unknown' one, since `t`
  // takes the first key that exists.
  const reason = blocked ?? (plan?.available === false ? plan.reason : undefined);
  return (
    <PageLayout header={header}>
      {notice}
      {!reason && !error && <ViewState kind="loading">{t('app.loadingProfile')}</ViewState>}
      {reason === 'not-connected' && connectInstanceId ? (
        <ConnectPanel instanceId={connectInstanceId} name={name} />
      ) : (
        reason && (
          <Notice>
            <CircleAlert size={16} aria-hidden className="vr-export-notice-icon" />
            {t([`profiles.export.unavailable.${reason}`, 'profiles.export.unavailable.unknown'])}
          </Notice>
        )
      )}
    </PageLayout>
  );
}

/**
 * A failed attempt is just logged here; the button can be pressed again once the status leaves
 * 'connecting'.
 */
function ConnectPanel({ instanceId, name }: { instanceId: string; name: string }) {
  const { t } = useTranslation();
  const { state, connect } = useExternalConnection();
  // Reads the shared connection without comparing instances, so connecting to another one disables
  // the button, too.
  const isConnecting = state.status === 'connecting';
  return (
    <Panel>
      <div className="vr-export-connect">
        <p>{t('profiles.export.notConnected', { name })}</p>
        <Button
          disabled={isConnecting}
          onClick={() => connect(instanceId).catch((error) => console.error('[profiles] connecting failed', error))}
        >
          {isConnecting && <Spinner size={16} />}
          {isConnecting ? t('profiles.export.connecting') : t('profiles.export.connect', { name })}
        </Button>
      </div>
    </Panel>
  );
}
