/*
 * Shows when an instance's rule and schema configurations were last synced, and offers a button to
 * sync them again. The times, the busy state and the error come from useConfigSync, and SyncTime
 * renders one configuration's time and version. While a sync runs the button is busy and disabled,
 * and a failed sync is reported below the times, which stay visible.
 */
import { RefreshCw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { SyncInfo } from '../../../../shared/config-sync.ts';
import { Card } from '../../../components/Card.tsx';
import { FailureLine } from '../../../components/FailureLine.tsx';
import { FieldList } from '../../../components/field-list/FieldList.tsx';
import '../../../components/status.css';
import { ipcErrorMessage } from '../../../lib/ipc-error-message.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useConfigSync } from './use-config-sync.ts';

/** How old the configuration is that the program has of an instance. */
export function ConfigurationCard({ instanceId }: { instanceId: string }) {
  const { t } = useTranslation();
  const { sync, isSyncing, error, resync } = useConfigSync(instanceId);
  // Works for keys directly under profiles.externalForm. The error line below calls t itself
  // because it has a detail to fill in.
  const text = (key: string) => t(`profiles.externalForm.${key}`);
  return (
    <Card
      title={text('configTitle')}
      description={text('configLead')}
      action={{
        kind: 'default',
        buttons: [
          {
            label: text(isSyncing ? 'resyncing' : 'resync'),
            icon: RefreshCw,
            busy: isSyncing,
            disabled: isSyncing,
            onClick: resync,
          },
        ],
      }}
    >
      <FieldList
        endsCard
        fields={[
          { key: 'rules', label: text('ruleConfig'), content: <SyncTime info={sync.rules} /> },
          { key: 'schema', label: text('schemaConfig'), content: <SyncTime info={sync.schema} /> },
        ]}
      />
      {error && <FailureLine>{t('profiles.externalForm.resyncError', { detail: ipcErrorMessage(error) })}</FailureLine>}
    </Card>
  );
}

/**
 * Without info the configuration counts as never synced. That can hold for one of the two while
 * the other has a time.
 */
function SyncTime({ info }: { info: SyncInfo | undefined }) {
  const { t } = useTranslation();
  const { formatDateTime } = useFormatters();
  if (!info) return <span className="vr-tone-muted">{t('profiles.externalForm.neverSynced')}</span>;
  const { syncedAt, version, versionKind } = info;
  const time = formatDateTime(syncedAt, { dateStyle: 'medium', timeStyle: 'medium' });
  // Every kind other than 'deployed' is worded as the latest version. The key is used only if
  // there is a version: null leaves the note out and keeps the time.
  const versionKey = versionKind === 'deployed' ? 'versionDeployed' : 'versionLatest';
  return (
    <>
      {t('profiles.externalForm.syncedAt', { time })}
      {version !== null && <p className="vr-field-note">{t(`profiles.externalForm.${versionKey}`, { version })}</p>}
    </>
  );
}
