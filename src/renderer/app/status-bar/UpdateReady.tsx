/*
 * Offers a button that installs an update once it is downloaded and draws nothing in any other
 * state; the tooltip names the version if there is one.
 */
import { CircleArrowUp } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { useUpdates } from '../../providers/UpdatesProvider.tsx';

export function UpdateReady() {
  const { t } = useTranslation();
  const { state, install } = useUpdates();
  if (state.status !== 'downloaded') return null;
  const title = state.version && t('status.update.readyTitle', { version: state.version });
  return (
    <button type="button" className="vr-status-update" title={title} onClick={() => void install()}>
      <CircleArrowUp size={13} aria-hidden />
      {t('status.update.ready')}
    </button>
  );
}
