/*
 * Tells why an external instance has no content to show: the tab belongs to another instance than
 * the connected one, the connection is still being made, or it failed and can be tried again.
 */
import { CircleAlert } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../../components/ui/Button.tsx';
import { ViewState } from '../../../components/ui/ViewState.tsx';
import { useExternalConnection } from '../../../connection/ExternalConnectionProvider.tsx';

/** What keeps a tab of an external instance from showing its content; nothing when nothing does. */
export function ExternalConnectionNotice({ instanceId }: { instanceId?: string }) {
  const { t } = useTranslation();
  const { state, connect } = useExternalConnection();
  const connectedId = state.instance?.instanceId;
  // Comes before the status, which speaks of the connected instance and not of this tab's. Without
  // an instanceId the check is skipped.
  if (instanceId !== undefined && instanceId !== connectedId) {
    return (
      <ViewState kind="empty">
        <CircleAlert aria-hidden />
        {t('external.tab.stale')}
      </ViewState>
    );
  }
  if (state.status === 'connecting') return <ViewState kind="loading">{t('external.tab.connecting')}</ViewState>;
  if (state.status !== 'failed') return null;

  const { code = 'unknown', detail } = state.error ?? {};
  // With neither id there is nothing to connect to, and the button is left out.
  const retryId = instanceId ?? connectedId;
  return (
    <ViewState
      kind="error"
      {...(detail && { detail })}
      action={
        retryId && (
          <Button variant="outline" size="sm" onClick={() => void connect(retryId)}>
            {t('external.tab.retry')}
          </Button>
        )
      }
    >
      <CircleAlert aria-hidden />
      {t([`external.error.${code}`, 'external.error.unknown'])}
    </ViewState>
  );
}
