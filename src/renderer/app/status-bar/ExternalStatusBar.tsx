/*
 * Renders the status line of an external connection and, when its light is 'failed', the dialog
 * that explains why. The connection passed in supplies the name, type and address, while the
 * provider's state decides the light, and with it the tone, the status word and whether the dialog
 * is mounted. The word opens the dialog, and the retry in it connects to the same instance again.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { externalLight } from '../../../shared/external-state.ts';
import { shownAddress } from '../../../shared/shown-address.ts';
import { statusMeta } from '../../components/status-meta.ts';
import { Button } from '../../components/ui/Button.tsx';
import type { ActiveConnection } from '../../connection/active-connection.ts';
import { useExternalConnection } from '../../connection/ExternalConnectionProvider.tsx';
import { externalErrorText } from '../../lib/external-error-text.ts';
import { FailureDialog } from './FailureDialogs.tsx';
import { StatusLine, StatusWord } from './StatusLine.tsx';

export function ExternalStatusBar({ connection }: { connection: Extract<ActiveConnection, { kind: 'external' }> }) {
  const { t } = useTranslation();
  const { state, connect } = useExternalConnection();
  const [isOpen, setIsOpen] = useState(false);
  const { instance, schema } = connection;
  const light = externalLight(state);
  const meta = statusMeta(light);

  const reconnect = () => {
    // `isOpen` outlives the dialog, which is mounted only while the light is 'failed'. Left true,
    // it would open the dialog unasked at the next failure.
    setIsOpen(false);
    // Without an instance there is no id to connect to; the retry button is disabled then as well.
    if (!instance) return;
    connect(instance.instanceId).catch((error) => console.error('[StatusBar] external reconnect failed', error));
  };

  return (
    <>
      <StatusLine
        meta={meta}
        name={instance?.name || t('external.chipLabel')}
        typeLabel={schema?.search.id ?? 'custom'}
        state={light === 'ready' ? null : <StatusWord meta={meta} onExplain={() => setIsOpen(true)} />}
        endpoint={instance ? shownAddress(instance.apiUrl) : null}
      />
      {light === 'failed' && (
        <FailureDialog
          open={isOpen}
          onOpenChange={setIsOpen}
          title={t('external.failedDialog.title')}
          message={externalErrorText(t, state.error?.code)}
          detail={state.error?.detail}
        >
          <Button variant="outline" onClick={() => setIsOpen(false)}>
            {t('ui.dialog.close')}
          </Button>
          <Button disabled={!instance} onClick={reconnect}>
            {t('external.tab.retry')}
          </Button>
        </FailureDialog>
      )}
    </>
  );
}
