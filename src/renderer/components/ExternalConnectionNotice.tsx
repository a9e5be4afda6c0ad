/*
 * Picks the one message that stands in for a tab's content, from the shared connection state and
 * the instance the tab belongs to. The mismatch is tested before the status, so a tab of another
 * instance never shows that one's progress or error.
 */
import { CircleAlert } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { useExternalConnection } from '../connection/ExternalConnectionProvider.tsx';
import { externalErrorText } from '../lib/external-error-text.ts';
import { RetryButton } from './ui/RetryButton.tsx';
import { ViewState } from './ui/ViewState.tsx';

/** What keeps a tab of an external instance from showing its content; nothing when nothing does. */
export function ExternalConnectionNotice({ instanceId }: { instanceId?: string }) {
  const { t } = useTranslation();
  const { state, connect } = useExternalConnection();
  const connectedId = state.instance?.instanceId;
  // A tab without an id accepts whichever instance is connected; one with an id is stale also when
  // there is none.
  if (instanceId !== undefined && instanceId !== connectedId) {
    return (
      <ViewState kind="empty">
        <CircleAlert size={16} aria-hidden />
        {t('external.tab.stale')}
      </ViewState>
    );
  }
  if (state.status === 'connecting') return <ViewState kind="loading">{t('external.tab.connecting')}</ViewState>;
  if (state.status !== 'failed') return null;

  const { code, detail } = state.error ?? {};
  // With neither id there is nothing to connect to, and the button is left out.
  const retryId = instanceId ?? connectedId;
  return (
    <ViewState
      kind="error"
      {...(detail && { detail })}
      action={retryId && <RetryButton onClick={() => void connect(retryId)} />}
    >
      <CircleAlert size={16} aria-hidden />
      {externalErrorText(t, code)}
    </ViewState>
  );
}
